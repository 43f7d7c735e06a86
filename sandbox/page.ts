/** A link of the app's own scheme, which a browser hands over as a parameter of the app's page. */
export function backToApp(text: string, path: string, look = 'button'): string {
  const link = `zelvantoapp://${path}`
  return `<p><a class="${look}" data-link="${escaped(link)}" href="/?link=${encodeURIComponent(link)}">${text}</a></p>`
}

/**
 * A page that was opened beside the running app gives it the link and closes. The next of several pages takes the place of
 * the one before, so that nobody goes back to it.
 */
const handOver = `
  const goOn = (event, address) => {
    if (event.target.dataset.next === undefined || !address) return
    event.preventDefault()
    location.replace(address)
  }
  addEventListener('submit', (event) => goOn(event, event.target.action))
  addEventListener('click', (event) => {
    goOn(event, event.target.href)
    const link = event.target.dataset.link
    if (link === undefined || history.length > 1) return
    event.preventDefault()
    new BroadcastChannel('links').postMessage(link)
    close()
  })`

export const escaped = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`)

/** A plain page of somebody outside the app. */
export function page(title: string, body: string[]): Response {
  const markup = `<!doctype html>
<html lang="es"><meta charset="utf-8"><meta name="referrer" content="origin"><meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escaped(title)}</title>
<style>
  body { font: 16px/1.5 system-ui, sans-serif; color: #212241; max-width: 32rem; margin: 3rem auto; padding: 0 1.5rem }
  h1 { font-size: 1.5rem }
  a { color: inherit }
  .button { display: block; width: 100%; box-sizing: border-box; padding: .9rem; border: 0; border-radius: .75rem;
    background: #64f870; color: inherit; font: inherit; font-weight: 600; text-align: center; text-decoration: none }
  .quiet { display: block; text-align: center }
  input { display: block; width: 100%; box-sizing: border-box; margin-top: .5rem; padding: .75rem;
    border: 1px solid #8a8ba0; border-radius: .75rem; font: inherit; font-size: 1.5rem; letter-spacing: .5rem }
  @media (max-height: 320px) { body { margin: 1rem auto } }
</style>
<h1>${escaped(title)}</h1>
${body.join('\n')}
<script>${handOver}
</script>
</html>`
  return new Response(markup, { headers: { 'content-type': 'text/html; charset=utf-8' } })
}
