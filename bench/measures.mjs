/*
 * Lists what is measured, each entry with a label, a limit and a function that runs one side,
 * "app" or "bare", and resolves to its figure. Pages and logins are costly, so their setup waits
 * behind once until a measure first asks for it, and later rounds share it. The setups for reports
 * and for changes each renew the phone's data, so the entries that use the home pages have to run
 * before them, and the reports before the changes.
 */
import { openChanges } from './changes.mjs'
import { leaveReport, leaveSummary, openHome, openReport, openReports, openSummary, search } from './logged_in.mjs'

const firstScreen = '.data-contenido.current > *'

/**
 * Keeps the promise and not its result, so calls that come while the page is still opening share
 * that one opening. A failed opening is kept too, and later calls fail with it.
 */
const once = (open) => {
  let opened
  return () => {
    opened ??= open()
    return opened
  }
}

/**
 * Takes the promise of an opened page and closes the page, so the next round is a fresh start.
 */
async function timeToPaint(opened) {
  const { page, paintedAt } = await opened
  await page.close()
  return paintedAt
}

/** Answers come after a second, after three, and never. */
const badLines = [{ delay: 1000 }, { delay: 3000 }, { hold: true }]

/**
 * What is measured, how many times the bare work's time the app may take, and how long one round takes in ms. The
 * login comes first: whoever is logged in never sees it again.
 */
export function measuresOn(phone) {
  const finished = once(async () => {
    const { page, paintedAt } = await phone.open('/', firstScreen)
    const known = await page.evaluate((end) => {
      // Files asked for after the first paint are left out: with a paint at 800 ms, one that
      // started at 790 is listed and one at 810 is not.
      const loaded = performance.getEntriesByType('resource').filter(({ startTime }) => startTime < end)
      return { markup: document.body.innerHTML, files: loaded.map(({ name }) => name) }
    }, paintedAt)
    await page.close()
    return known
  })
  const login = async (side) => {
    // Awaited for both sides, so the app's extra start that collects the markup lies outside the
    // start that is timed.
    const known = await finished()
    return timeToPaint(
      side === 'app' ? phone.open('/', firstScreen) : phone.open('/bench/start.html', firstScreen, known),
    )
  }

  const frame = once(() => phone.open('/bench/frame.html', '.row'))
  // evaluate passes a single argument to the page, so the work and the side travel as one array.
  const inFrame = (work) => async (side) =>
    (await frame()).page.evaluate(([work, side]) => window.time(work, side), [work, side])

  const home = once(() => openHome(phone))
  /** One start on each bad line, beside one where the service answers at once. */
  const lines = async (side) => {
    const { open } = await home()
    // Here "bare" is the app as well, on a line without delays.
    if (side === 'bare') return timeToPaint(open('app'))
    let time = 0
    for (const line of badLines) {
      await phone.fail([{ path: '/api/*', ...line }])
      time += await timeToPaint(open('app'))
    }
    // Takes the bad line away again, or the measures that follow would run on it.
    await phone.fail([])
    // The mean of the three starts: 900, 1000 and 1100 ms give 1000.
    return time / badLines.length
  }

  const months = once(async () => {
    const { open, chooseMonth } = await home()
    const pages = { app: (await open('app')).page, bare: (await open('bare')).page }
    await pages.app.waitForSelector('.months [aria-current]')
    // Even rounds give 2, the month before the newest, and odd ones 1, so each round in a row has
    // a month to change to. Without Math.abs, round -1 would give 3, since -1 % 2 is -1.
    return (side, round) => chooseMonth(pages[side], 2 - (Math.abs(round) % 2))
  })

  const forms = once(async () => {
    const { open, openForm, leaveForm } = await home()
    const sides = { app: await open('app'), bare: await open('bare') }
    return async (side) => {
      // The way back is not part of the time, but the next round needs the list of expenses again.
      const time = await openForm(sides[side])
      await leaveForm(sides[side])
      return time
    }
  })

  // openFirstForm closes its page, so each round opens another one. The figure picks "time" or
  // "work" from the same kind of run.
  const firstForm = (figure) => async (side) => {
    const { open, openFirstForm } = await home()
    return (await openFirstForm(await open(side)))[figure]
  }

  /** Beside the app's own change of month. */
  const searches = once(async () => {
    const { open, chooseMonth } = await home()
    // Two pages of the app, so that a search never disturbs the list whose months take turns.
    const [results, list] = [(await open('app')).page, (await open('app')).page]
    await list.waitForSelector('.months [aria-current]')
    return (side, round) => (side === 'app' ? search(results) : chooseMonth(list, 2 - (Math.abs(round) % 2)))
  })

  const reports = once(() => openReports(phone))
  // Leaving comes after the time is taken. For the summary, openSummary first opens the report if
  // it isn't there, and the figure it returns covers the last step alone.
  const inReports = (open, leave) => async (side) => {
    const opened = (await reports())[side]
    const time = await open(opened)
    await leave(opened)
    return time
  }

  const changes = once(() => openChanges(phone))
  // The name is looked up when a round runs, so building the list opens nothing.
  const change = (name) => async (side) => (await changes())[name](side)

  // A limit of 1.2 lets the app take 120 ms where the bare side takes 100.
  return [
    ['Start to the login, beside its finished markup', 1.2, login],
    ['5,000 expenses read and written', 1.2, inFrame('files')],
    ['A screen of 200 rows', 1.3, inFrame('rows')],
    ['A screen with 500 texts', 1.3, inFrame('texts')],
    [
      'Change of screen, work of the main thread',
      1.2,
      async (side) => (await frame()).mainThread(() => inFrame('change')(side)),
    ],
    ["Start to the newest month's rows", 1.3, async (side) => timeToPaint((await home()).open(side))],
    ['The same on bad lines, beside a good one', 1.2, lines],
    ['First expense after a start, until it rests', 2, firstForm('time')],
    ['First expense after a start, work of the main thread', 2.5, firstForm('work')],
    ['Opening an expense, work of the main thread', 1.2, async (side) => (await forms())(side)],
    ['Change of month', 1.1, async (side, round) => (await months())(side, round)],
    ['Search among 5,000, beside a change of month', 1.1, async (side, round) => (await searches())(side, round)],
    // Last: their companies take the place of the others'.
    ['A report with 300 expenses, work of the main thread', 1.2, inReports(openReport, leaveReport)],
    ['Its summary, work of the main thread', 1.2, inReports(openSummary, leaveSummary)],
    ['Saving a comment among 20,000, work of the main thread', 10, change('save')],
    ['Synchronization of 20,000 without news', 2, change('synchronization')],
    ['The same, how long taps wait', 1.2, change('taps')],
    ['Three waiting photos among 20,000', 5, change('photos')],
  ]
}
