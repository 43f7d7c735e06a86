import settings from '../../settings/sandbox.json' with { type: 'json' }
import { hostName } from '../access.ts'
import type { Call, Requests } from '../call.ts'
import { personBy } from '../state.ts'
import { validateAccount } from './accounts.ts'

/** Web pages that the app opens outside itself. */
export const pages: Requests = {
  'GET /sandbox/pages/sign-on': (call) => {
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
  'card-rates': ['Tarifas de la tarjeta', 'Sin cuota anual. Retirada de efectivo: 1,50 €.'],
  policy: ['Política de gastos', 'Comidas hasta 18 €, cenas hasta 30 €, hoteles hasta 110 € la noche.'],
}

/** A link of the app's own scheme, which a browser hands over as a parameter of the app's page. */
function backToApp(text: string, path: string): string {
  const link = `zelvantoapp://${path}`
  return `<p><a class="button" data-link="${escaped(link)}" href="/?link=${encodeURIComponent(link)}">${text}</a></p>`
}

/** A page that was opened beside the running app gives it the link and closes. */
const handOver = `
  addEventListener('click', (event) => {
    const link = event.target.dataset.link
    if (link === undefined || history.length > 1) return
    event.preventDefault()
    new BroadcastChannel('links').postMessage(link)
    close()
  })`

/** Back to the app with tokens, between two marks. */
function signedOn(call: Call, sub: number): string {
  const claims = { sub, host: hostName(call), session: `session-${sub}`, uid: `uid-${sub}` }
  const { access_token, refresh_token } = call.tokens.issue(claims, call.state.token_seconds)
  const credentials = Buffer.from(`t=${access_token}&r=${refresh_token}`).toString('base64')
  return `authSuccess?h=${settings.sso_separator}${credentials}${settings.sso_separator}`
}

const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

function page(title: string, body: string[]): Response {
  const markup = `<!doctype html>
<html lang="es"><meta charset="utf-8"><meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escaped(title)}</title>
<style>
  body { font: 16px/1.5 system-ui, sans-serif; color: #212241; max-width: 32rem; margin: 3rem auto; padding: 0 1.5rem }
  h1 { font-size: 1.5rem }
  a { color: inherit }
  .button { display: block; padding: .9rem; border-radius: .75rem; background: #64f870; text-align: center;
    text-decoration: none; font-weight: 600 }
</style>
<h1>${escaped(title)}</h1>
${body.join('\n')}
<script>${handOver}
</script>
</html>`
  return new Response(markup, { headers: { 'content-type': 'text/html; charset=utf-8' } })
}
