// `npm run bench`: how long the app takes on a slow phone, beside the same work done bare. An argument chooses measures.
import { findChromium, installPackages } from './install.mjs'

installPackages()
const { loadedBytes, openSlowPhone } = await import('../bench/slow_phone.mjs')
const { openHome } = await import('../bench/logged_in.mjs')

const phone = await openSlowPhone(findChromium())
/** Of scripts and styles, for the first screen that needs most of them. */
let loaded = 0

async function timeToPaint(opened) {
  const { page, paintedAt } = await opened
  if (page.url().endsWith('/')) loaded = Math.max(loaded, await loadedBytes({ page, paintedAt }))
  await page.close()
  return paintedAt
}

const once = (open) => {
  let opened
  return () => {
    opened ??= open()
    return opened
  }
}
const frame = once(() => phone.open('/bench/frame.html', '.row'))
const home = once(() => openHome(phone))
const months = once(async () => {
  const { open, chooseMonth } = await home()
  const pages = { app: (await open('app')).page, bare: (await open('bare')).page }
  await pages.app.waitForSelector('.months .swiper-slide-active')
  return (side, round) => chooseMonth(pages[side], 2 - (Math.abs(round) % 2))
})

const inFrame = (name) => async (side) =>
  (await frame()).page.evaluate(([name, side]) => window.time(name, side), [name, side])

const firstScreen = '.data-contenido.current > *'
/** The app's start; for the bare side, that of a page which loads the same and shows the markup. */
const startTo = (markup) => async (side) =>
  timeToPaint(
    side === 'app' ? phone.open('/', firstScreen) : phone.open('/bench/start.html', firstScreen, await markup()),
  )
const login = once(async () => {
  const { page } = await phone.open('/', firstScreen)
  const screen = await page.evaluate(() => document.body.innerHTML)
  await page.close()
  return { screen }
})
const nothing = () => ({ screen: '<p class="data-contenido current"><i></i></p>' })

/** What is measured, how many times the bare work's time the app may take, and the time of one round in ms. */
const measures = [
  ['Start to the login, beside an empty page', 1.3, startTo(nothing)],
  ['Start to the login, beside its markup', 1.3, startTo(login)],
  ['5,000 expenses read and written', 1.2, inFrame('files')],
  ['A screen of 200 rows', 1.3, inFrame('rows')],
  ['A screen with 500 texts', 1.3, inFrame('texts')],
  [
    'Change of screen, work of the main thread',
    1.5,
    async (side) => (await frame()).mainThread(() => inFrame('change')(side)),
  ],
  ["Start to the newest month's rows", 1.5, async (side) => timeToPaint((await home()).open(side))],
  ['Change of month', 1.3, async (side, round) => (await months())(side, round)],
]

const median = (times) => times.toSorted((one, other) => one - other)[Math.floor(times.length / 2)]

/** App, bare, app, bare ... for a while; the first rounds only warm up. */
async function compare(run) {
  const times = { app: [], bare: [] }
  const end = Date.now() + 15_000
  for (let round = -2; round < 9 || Date.now() < end; round += 1)
    for (const side of ['app', 'bare']) {
      const time = await run(side, round)
      if (round >= 0) times[side].push(time)
    }
  return { bare: median(times.bare), app: median(times.app) }
}

const print = (title, ...cells) => console.log(title.padEnd(44), ...cells.map((cell) => String(cell).padStart(8)))

print('', 'bare', 'app', 'ratio', 'reach')
for (const [title, reach, run] of measures.filter(([title]) => title.includes(process.argv[2] ?? '')))
  try {
    const { bare, app } = await compare(run)
    const ratio = app / bare
    print(title, `${bare.toFixed()} ms`, `${app.toFixed()} ms`, ratio.toFixed(2), reach, ratio > reach ? 'missed' : '')
  } catch (error) {
    print(title, `can't be measured: ${error.message.split('\n')[0]}`)
  }
if (loaded > 0)
  print(
    'Scripts and styles before the first screen',
    '',
    `${(loaded / 1000).toFixed()} KB`,
    '',
    '130 KB',
    loaded > 130_000 ? 'missed' : '',
  )
await phone.close()
