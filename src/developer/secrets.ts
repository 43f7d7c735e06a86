const secret = /token|secret|passw|authori[sz]ation|api_?key|credential|(^|_)(pass|pin|otp|cvv|cvc)(_|$)/i
const hidden = '•••'

/** JSON without what lets somebody in or pay: the menu is there to be shown around, in pictures too. */
export const parseWithoutSecrets = (text: string): unknown =>
  JSON.parse(text, (name, value) => (value && secret.test(name) ? hidden : value))

/** The same for a text that is no whole JSON. */
export const hideSecrets = (text: string): string =>
  text.replace(/("(?:[^"\\]|\\.)*"\s*:\s*)(?:"(?:[^"\\]|\\.)*"?|[^\s",}\]]+)/g, (pair, name: string) =>
    secret.test(name.slice(1, name.lastIndexOf('"'))) ? `${name}"${hidden}"` : pair,
  )
