const secret = /token|secret|passw|authori[sz]ation|api_?key|credential|(^|_)(pass|pin|otp|cvv|cvc)(_|$)/i
const hidden = '•••'

/** JSON without what lets somebody in or pay: the menu is there to be shown around, in pictures too. */
export const parseWithoutSecrets = (text: string): unknown =>
  JSON.parse(text, (name, value) => (value && secret.test(name) ? hidden : value))

const string = /"[^"\\]*(?:\\.[^"\\]*)*"?/.source
/** Every string, with the value that it names, if it does. */
const named = new RegExp(`(${string})(?:(\\s*:\\s*)(?:${string}|[^\\s",}\\]]+))?`, 'g')

/** The same for a text that is no whole JSON. */
export const hideSecrets = (text: string): string =>
  text.replace(named, (found, name: string, colon?: string) =>
    colon && secret.test(name.slice(1, -1)) ? `${name}${colon}"${hidden}"` : found,
  )
