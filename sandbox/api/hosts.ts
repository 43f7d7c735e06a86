import settings from '../../settings/sandbox.json' with { type: 'json' }
import { hostName } from '../access.ts'
import { ok } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { type Person, personBy } from '../state.ts'

const clients = {
  es: Object.values(settings.environments),
  fr: [{ client_id: '21', client_secret: 'sandbox-secret-21' }],
}
const home = settings.environments[settings.mode as keyof typeof settings.environments]

/** Which service serves an account, and how people log in there. */
export const hosts: Requests = {
  'POST /api/getAuthProvider': (call) => {
    const user = personBy(call.state, call.fields.identifier)
    // A known user's host wins over the country that is sent; for an unknown one, anything but FR
    // leads to `es`.
    const host = user?.host ?? (call.fields.country === 'FR' ? 'fr' : 'es')
    if (host === 'fr') call.state.french_host = otherName(hostName(call))
    const origin = `http://${host === 'fr' ? call.host.replace(hostName(call), otherName(hostName(call))) : call.host}`
    const client = host === 'fr' ? clients.fr[0]! : home
    const descriptor = {
      host_identifier: host.toUpperCase(),
      native_login: true,
      api_url: origin,
      gestor_url: `${origin}/sandbox/pages`,
      client_id: masked(client.client_id),
      secret_id: masked(client.client_secret),
      zc_doc_type: host.toUpperCase(),
      country: host,
      registered: user !== undefined,
    }
    // The sign-on fields come last because they must replace native_login and the masked client.
    return user?.login === 'sign-on' ? { ...descriptor, ...signOn(user, origin) } : descriptor
  },

  'GET /api/register/countries': () => ok(['es', 'fr', 'gb', 'it', 'mx', 'pt'].map((code) => ({ code }))),
}

/** The client comes unmasked here. */
const signOn = (user: Person, origin: string) => ({
  native_login: false,
  client_id: home.client_id,
  secret_id: home.client_secret,
  sso_sp_login_endpoint: `${origin}/sandbox/pages/sign-on?user=${encodeURIComponent(user.email)}`,
  sso_sp_logout_endpoint: `${origin}/sandbox/pages/sign-off`,
  use_session: true,
  use_uid: true,
})

/** Whose client a token request names; nothing for an unknown one, or one that has come to the wrong host. */
export function hostOfClient(call: Call): Person['host'] | undefined {
  const { client_id, client_secret } = call.fields
  const knows = (host: Person['host']) =>
    clients[host].some((client) => client.client_id === String(client_id) && client.client_secret === client_secret)
  // `es` is accepted under either name, `fr` only under the noted one. Before any name is noted,
  // the current one is taken, so the comparison holds.
  if (knows('es')) return 'es'
  const reached = (call.state.french_host ?? hostName(call)) === hostName(call)
  return knows('fr') && reached ? 'fr' : undefined
}

const otherName = (name: string) => (name === 'localhost' ? '127.0.0.1' : 'localhost')

const base64 = (text: string) => Buffer.from(text).toString('base64')

/** The app takes the mask out again, and two characters from the end. */
function masked(value: string): string {
  // The mask goes in after the third character. For `21`, the text `21..` becomes `MjEuLg==`, so
  // the result is `MjE`, the encoded mask and `uLg==`.
  const text = base64(`${value}..`)
  return text.slice(0, 3) + base64(settings.client_mask) + text.slice(3)
}
