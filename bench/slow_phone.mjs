import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { chromium } from 'playwright-core'
import { build, preview } from 'vite'

const root = join(import.meta.dirname, '..')
const served = join(root, '.cache/bench')
const slowdown = 4
const patience = 30_000

/** The app as it ships, and beside it our own pages: the app's page with another script in place of its own. */
async function buildPages() {
  await build({ root, logLevel: 'error', build: { outDir: served, emptyOutDir: true, sourcemap: false } })
  const page = readFileSync(join(served, 'index.html'), 'utf8')
  const [script, path] = page.match(/<script type="module".*? src="(.*?)"><\/script>/)
  // What the app's script needs is nothing for ours.
  const withoutApp = page.replace(/<link rel="modulepreload".*?>/, '')
  const empty = page.replace(/<body>.*<\/body>/s, '<body></body>')
  const pages = {
    changes: withoutApp,
    frame: withoutApp,
    home: withoutApp,
    reports: withoutApp,
    start: empty.replace(script, `<link rel="modulepreload" href="${path}" />${script}`),
  }
  for (const [name, html] of Object.entries(pages)) {
    await build({
      root,
      logLevel: 'error',
      build: {
        outDir: join(served, 'bench'),
        emptyOutDir: false,
        sourcemap: false,
        copyPublicDir: false,
        rolldownOptions: {
          input: join(root, `bench/${name}.ts`),
          output: { entryFileNames: '[name].js', codeSplitting: true },
        },
      },
    })
    const own = `<base href="/" /><script type="module" src="/bench/${name}.js"></script>`
    writeFileSync(join(served, `bench/${name}.html`), html.replace(script, own))
  }
}

/** Runs in the page: tells when it has painted an element. Asking the page would keep it busy. */
function watchFor(selector) {
  new MutationObserver((_, observer) => {
    if (!document.querySelector(selector)) return
    observer.disconnect()
    requestAnimationFrame(() => setTimeout(() => console.debug('painted', performance.now())))
  }).observe(document, { childList: true, subtree: true })
}

/** Runs in the page: adds up what its long tasks have beyond 50 ms. */
function noteLongTasks() {
  window.blocked = 0
  window.longTasks?.disconnect()
  window.longTasks = new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) window.blocked += duration - 50
  })
  window.longTasks.observe({ type: 'longtask' })
}

/** The bytes of scripts and styles that a page had asked for when it was painted, compressed. */
async function bytesOf(page, paintedAt) {
  const resources = await page.evaluate(() =>
    performance.getEntriesByType('resource').map(({ name, startTime }) => [new URL(name).pathname, startTime]),
  )
  const paths = resources.filter(([path, time]) => time < paintedAt && /\.(js|css)$/.test(path)).map(([path]) => path)
  return [...new Set(paths)].reduce((sum, path) => sum + gzipSync(readFileSync(join(served, path))).length, 0)
}

/** A phone with the app on it, its processor slowed down, and the service. */
export async function openSlowPhone(executablePath) {
  await buildPages()
  const server = await preview({
    root,
    logLevel: 'error',
    build: { outDir: served },
    preview: { port: 0, strictPort: false },
  })
  const url = `http://localhost:${server.httpServer.address().port}`

  // A profile on the disk: without one the browser keeps its databases in memory.
  const profile = mkdtempSync(join(tmpdir(), 'bench-'))
  const context = await chromium.launchPersistentContext(profile, {
    executablePath,
    // To look into a page means to run texts as scripts there.
    bypassCSP: true,
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    isMobile: true,
    hasTouch: true,
    // With the developer tools at work, the first error object in a script has all of it parsed again. Nobody's phone
    // does that, and the app's script is long.
    args: ['--js-flags=--no-enable-lazy-source-positions'],
    locale: 'es-ES',
  })

  let loaded = 0

  return {
    /** Of scripts and styles, for the first screen of the app that needed most of them. */
    loadedBytes: () => loaded,

    /** Everything begins anew: nobody has used the phone yet, and the service has this sample company. */
    async renew(sample) {
      const [first, ...pages] = context.pages()
      for (const page of pages) await page.close()
      const devtools = await context.newCDPSession(first)
      await devtools.send('Storage.clearDataForOrigin', { origin: url, storageTypes: 'all' })
      const headers = { 'content-type': 'application/json' }
      await fetch(`${url}/sandbox/reset`, { method: 'POST', headers, body: JSON.stringify(sample) })
    },

    /** What goes wrong with the service's answers from now on: see sandbox/README.md. */
    async fail(faults) {
      const headers = { 'content-type': 'application/json' }
      await fetch(`${url}/sandbox/faults`, { method: 'PUT', headers, body: JSON.stringify(faults) })
    },

    /** Opens a page and waits until it has painted an element. `known` is what it finds as `window.known`. */
    async open(path, selector, known) {
      const page = await context.newPage()
      const devtools = await context.newCDPSession(page)
      await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
      await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
      await page.addInitScript(watchFor, selector)
      await page.addInitScript((value) => Object.assign(window, { known: value }), known)
      const painted = page.waitForEvent('console', {
        predicate: (message) => message.text().startsWith('painted'),
        timeout: patience,
      })
      const [message] = await Promise.all([painted, page.goto(url + path)]).catch(() => {
        throw new Error(`${path} shows no "${selector}"`)
      })
      const worked = async () => {
        const { metrics } = await devtools.send('Performance.getMetrics')
        return metrics.find(({ name }) => name === 'TaskDuration').value * 1000
      }
      const paintedAt = Number(message.text().split(' ')[1])
      if (path === '/') loaded = Math.max(loaded, await bytesOf(page, paintedAt))
      return {
        page,
        paintedAt,
        /** How long the main thread works while something goes on; waiting doesn't count. */
        async mainThread(work) {
          const before = await worked()
          await work()
          return (await worked()) - before
        },
        /** How long a tap would wait for the main thread meanwhile, beyond the 50 ms that nobody notices, all in all. */
        async blocked(work) {
          await page.evaluate(noteLongTasks)
          await work()
          return page.evaluate('blocked')
        },
      }
    },
    async close() {
      await context.close()
      await server.close()
      rmSync(profile, { recursive: true })
    },
  }
}
