// `npm run webkit`: somebody logs in, saves an expense and opens the app again, in the engine of iPhones.
import assert from 'node:assert/strict'
import { spawn, spawnSync } from 'node:child_process'
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as pause } from 'node:timers/promises'
import { installPackages, root } from './install.mjs'

installPackages()
const { build, preview } = await import('vite')

const isHere = (program) => spawnSync('which', [program]).status === 0
if (!isHere('WebKitWebDriver') || !isHere('Xvfb')) {
  const install = 'apt-get update && apt-get install -y --no-install-recommends webkit2gtk-driver xvfb'
  if (spawnSync('sh', ['-c', install], { stdio: 'inherit' }).status !== 0) {
    console.error('This needs the packages webkit2gtk-driver and xvfb.')
    process.exit(1)
  }
}

const outDir = join(root, '.cache/webkit')
await build({ root, logLevel: 'error', build: { outDir, emptyOutDir: true, sourcemap: false } })
const server = await preview({ root, logLevel: 'error', build: { outDir }, preview: { port: 0, strictPort: false } })
const app = `http://localhost:${server.httpServer.address().port}`

const port = 4477
const screen = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '800x1000x24'], {
  stdio: ['ignore', 'pipe', 'ignore'],
})
const display = await new Promise((resolve) => screen.stdout.once('data', resolve))
const env = { ...process.env, DISPLAY: `:${String(display).trim()}` }
const driver = spawn('WebKitWebDriver', [`--port=${port}`], { env, stdio: 'ignore' })

async function ask(method, path, body) {
  const request = { method, body: body && JSON.stringify(body) }
  const { value } = await (await fetch(`http://127.0.0.1:${port}/session${path}`, request)).json()
  if (value?.error) throw new Error(`${path}: ${value.message}`)
  return value
}

async function until(what, look) {
  for (const end = Date.now() + 30_000; ; await pause(200)) {
    const found = await look().catch(() => undefined)
    if (found) return found
    if (Date.now() > end) throw new Error(`Nothing has come of this: ${what}`)
  }
}

let session
const inPage = (script, ...args) => ask('POST', `/${session}/execute/sync`, { script, args })
const open = (url) => ask('POST', `/${session}/url`, { url })

/** Runs in the page: the first of the elements that can be seen. */
const find = `const found = [...document.querySelectorAll(arguments[0])].find((one) =>
  one.getClientRects().length > 0 && getComputedStyle(one).visibility === 'visible')`
const shown = (selector) => until(selector, () => inPage(`${find}; return found`, selector))

async function tap(selector) {
  await shown(selector)
  // Each screen, sheet and dialog comes with a movement.
  await pause(700)
  await inPage(`${find}; found.click()`, selector)
}

async function type(selector, text) {
  const [element] = Object.values(await shown(selector))
  await ask('POST', `/${session}/element/${element}/value`, { text })
}

const name = 'Peaje de prueba'
const listed = () => inPage('return document.querySelector("#list_of_tickets").innerText.includes(arguments[0])', name)

try {
  const started = await until('a session', () => ask('POST', '', { capabilities: {} }))
  session = started.sessionId
  await open(app)
  await inPage('window.thrown = []; addEventListener("error", ({ message }) => thrown.push(message))')
  await type('#username', 'lucia@brisaluz.example')
  await tap('.js-on-login-pressed')
  await type('#password', 'Zelvanto-1')
  await tap('.js-on-login-pressed')
  await tap('.js-close-welcome-msg')

  await tap('.add-button')
  await tap('.js-select-category')
  await tap('.js-ticket-type')
  await type('.current [name="name"]', name)
  await type('.current [name="amount"]', '12,5')
  await tap('.current [data-ruta="saveTicket"]')
  await tap('.save-ticket-no-check-taxes')
  await until('a saved expense', listed)
  assert.deepEqual(await inPage('return thrown'), [])

  await open('about:blank')
  await open(app)
  await until('the expense after a restart', listed)
  const { expenses, crash_reports } = await (await fetch(`${app}/sandbox/state`)).json()
  const amounts = expenses.filter((one) => one.name === name).map(({ amount }) => Number(amount))
  assert.deepEqual({ amounts, crash_reports }, { amounts: [12.5], crash_reports: [] })
  console.log(`It works in WebKit ${started.capabilities.browserVersion}.`)
} catch (error) {
  if (session) {
    const picture = join(root, '.cache/webkit.png')
    writeFileSync(picture, Buffer.from(await ask('GET', `/${session}/screenshot`), 'base64'))
    console.error(`What it showed: ${picture}`)
  }
  console.error(error)
  process.exitCode = 1
} finally {
  if (session) await ask('DELETE', `/${session}`)
  driver.kill()
  screen.kill()
  await server.close()
}
