/*
 * Answers requests for standalone HTML pages, each built by `page` from a title and a list of HTML
 * pieces. The sign-on page looks up the person named in the query; if that person signs in this
 * way, `signedOn` issues tokens and packs them into the link back to the app. Names without an
 * entry of their own fall to the `:name` route, which takes its words from `texts`.
 */
import settings from '../../settings/sandbox.json' with { type: 'json' }
import { hostName } from '../access.ts'
import type { Call, Requests } from '../call.ts'
import { backToApp, escaped, page } from '../page.ts'
import { personBy } from '../state.ts'
import { validateAccount } from './accounts.ts'

/** Web pages that the app opens outside itself. */
export const pages: Requests = {
  'GET /sandbox/pages/sign-on': (call) => {
    // The first link appears just for a person whose login is `sign-on`; otherwise an empty string
    // takes its place and the failing link remains. Tokens are issued while the page is built,
    // before anybody follows the link.
    const user = personBy(call.state, call.query.user)
    return page('Acceso corporativo', [
      '<p>Proveedor de identidad de Brisaluz Ingeniería</p>',
      user?.login === 'sign-on' ? backToApp('Entrar', signedOn(call, user.id)) : '',
      backToApp('Entrar con una cuenta que no existe', 'authError?reason=notfound'),
    ])
  },
  'GET /sandbox/pages/sign-off': () => page('Sesión cerrada', [backToApp('Volver a la aplicación', '')]),
  'GET /sandbox/pages/authorize': () => page('Autorización', ['<p>El banco pide que confirme el acceso.</p>']),
  'GET /sandbox/pages/validate': (call) =>
    page('Cuenta validada', [
      validateAccount(call) ? '<p>Ya puede entrar en la aplicación.</p>' : '<p>No conocemos esa dirección.</p>',
    ]),
  'GET /sandbox/pages/:name': ({ params }) => {
    // A name that `texts` lacks still gets a page, which quotes the name. That name comes from the
    // URL, hence `escaped`.
    const [title, text] = texts[params.name ?? ''] ?? ['Página de prueba', `Aquí estaría «${params.name}».`]
    return page(title, [`<p>${escaped(text)}</p>`])
  },
}

const texts: Record<string, [title: string, text: string]> = {
  'recover-password': ['Recuperar la contraseña', 'Le hemos enviado un correo con los pasos a seguir.'],
  'terms-es': ['Condiciones de uso', 'Estas condiciones son un texto de muestra.'],
  'terms-fr': ["Conditions d'utilisation", 'Ces conditions sont un texte de démonstration.'],
  'privacy-es': ['Política de privacidad', 'Esta política es un texto de muestra.'],
  'privacy-fr': ['Politique de confidentialité', 'Cette politique est un texte de démonstration.'],
  'card-terms': ['Condiciones de la tarjeta', 'La tarjeta es personal y sólo sirve para gastos de la empresa.'],
  'card-rates': ['Tarifas de la tarjeta', 'Sin cuota anual. Retirada de efectivo: 1,50 €.'],
  policy: ['Política de gastos', 'Comidas hasta 18 €, cenas hasta 30 €, hoteles hasta 110 € la noche.'],
}

/** Back to the app with tokens, between two marks. */
function signedOn(call: Call, sub: number): string {
  const claims = { sub, host: hostName(call), session: `session-${sub}`, uid: `uid-${sub}` }
  const { access_token, refresh_token } = call.tokens.issue(claims, call.state.token_seconds)
  // Both tokens are encoded as one text, `t=A&r=B` for tokens A and B, so `t` and `r` are no query
  // parameters of the link itself.
  const credentials = Buffer.from(`t=${access_token}&r=${refresh_token}`).toString('base64')
  return `authSuccess?h=${settings.sso_separator}${credentials}${settings.sso_separator}`
}
