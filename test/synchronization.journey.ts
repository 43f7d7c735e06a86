/*
 * Puts expenses on one phone, disturbs the synchronization that should send them, and checks that
 * the service ends up with each of them once. As a rule a test records expenses, sets faults,
 * starts or synchronizes the app, lets an undisturbed run finish and then compares with
 * expectEachOnce. The phone and the sample expenses are set up once and shared, so what one test
 * leaves on the phone or in the service is there for the next. Faults outlast the step that set
 * them, so they have to be replaced before a part that must succeed.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Fault } from '../sandbox/faults.ts'
import type { State } from '../sandbox/state'
import type { Expense } from '../src/core/records/expense'
import { openPhone, type Phone } from './app'
import { expectEachOnce, synchronizationsEnd, synchronize } from './each_once'
import { goHome, homeShows, logIn, loginShows, tap } from './log_in'
import { comeToFront } from './messages'
import { openProfile } from './own_expenses'
import { together, type Waiting, waitingExpenses } from './waiting_expenses'
import { codeHere, hold } from './waits'

const lucia = 101

let phone: Phone
let known: Expense[]
let closed: Expense
beforeAll(async () => {
  phone = await openPhone()
  await goHome(phone, 'lucia')

  const { expenses, reports, report_statuses }: State = await phone.sandbox.state()
  const mine = expenses.filter(({ user_id, type_id }) => user_id === lucia && type_id === 0)
  // Takes the first report of the user with this status and the first of her expenses in it. The
  // sample data must hold both: the ! only quiets the compiler, and a missing one would surface
  // later as undefined in known or closed.
  const inReport = (status: number): Expense => {
    const report = reports.find(({ user_id, status_id }) => user_id === lucia && status_id === status)
    return mine.find(({ report_id }) => report_id === report?._id)!
  }
  const [refused, paid] = [3, 5]
  // What was refused can still be mended.
  known = [inReport(refused), ...mine.filter(({ report_id }) => !report_id)].slice(0, 8)
  closed = inReport(paid)
  await phone.inStore(
    async ({ files, keyValues }, [reports, statuses]) => {
      await files.writeJSONInFile('reports', reports)
      keyValues.setItem('report-statuses', JSON.stringify(statuses))
    },
    [reports, report_statuses] as const,
  )
})
afterAll(() => phone.close())

/** Puts expenses on the phone, as its forms do without a network. */
const record = ({ toSend, heldBack, dropped = [], pictures }: Waiting) =>
  phone.inStore(
    async ({ files }, [expenses, pictures]) => {
      // Pictures are stored before the list, so that no entry names a file that is not there yet.
      // Only name and size are handed over; the content is that many zero bytes.
      for (const { name, size } of pictures) await files.saveImageOnLocalFS(name, new Blob([new Uint8Array(size)]))
      await files.changeJSONInFile<Expense>('tickets', (list) => {
        // One that went up meanwhile has got another id.
        const before = expenses.map((expense) =>
          list.find(({ _id, name }) => _id === expense._id || name === expense.name),
        )
        // The id that the phone holds by now wins over the one in the test. An expense recorded as
        // A that came back from the service as B is found by its name and keeps B, so an edit
        // replaces it instead of adding a second one.
        const recorded = expenses.map((expense, index) => ({ ...expense, _id: before[index]?._id ?? expense._id }))
        // The entries just matched are left out by identity, since their new versions already
        // stand in front.
        return [...recorded, ...list.filter((expense) => !before.includes(expense))]
      })
    },
    [[...toSend, ...heldBack, ...dropped], pictures] as const,
  )

/** Every start synchronizes. */
const outOfDate = { path: '/api/me/lastSync', status: 200, body: { status: 'ok', data: { is_sync: false } } }
/**
 * Called with nothing it still leaves outOfDate in force, so it clears other troubles without
 * stopping the synchronization at the start.
 */
const faults = (...more: Fault[]) => phone.sandbox.faults([...more, outOfDate])

/** Lets so many requests of the next start through before the faults begin. */
async function startUnder(after: number, ...coming: Fault[]) {
  let count = 0
  let begun: Promise<void> | undefined
  await phone.context.unrouteAll()
  await phone.context.route(/\/(api|oauth)\//, async (route) => {
    count += 1
    // With after at 2, two requests go straight on and the third sets the faults. They are set
    // once, and every later request waits for the same promise, so none slips through before they
    // are in force.
    if (count > after) begun ??= phone.sandbox.faults(coming)
    await begun
    // It fails on a phone that has been switched off.
    await route.continue().catch(() => undefined)
  })
  return phone.restart()
}

/**
 * The routes go first: a handler left by startUnder would go on counting and could bring its
 * faults back in the middle of the quiet run.
 */
async function quietStart(): Promise<void> {
  await phone.context.unrouteAll()
  await faults()
  await homeShows(await phone.restart())
}

test('a start shows home while expenses go up behind it, and who logs out meanwhile finds each there once', async () => {
  const { toSend, pictures } = waitingExpenses(1007, [], closed)
  const waiting = { toSend: toSend.slice(-4), heldBack: [], pictures: pictures.slice(1) }
  await record(waiting)
  await phone.context.unrouteAll()
  const uploads = await hold(phone, { method: 'POST', path: '/api/expenses' }, outOfDate)
  await phone.restart()
  // Logging out before an upload is on its way would test nothing of what happens to one that is
  // cut off.
  await uploads.asked()
  await openProfile(phone)
  await tap(phone.page, 'Cerrar sesión')
  await tap(phone.page, 'Aceptar')
  await loginShows(phone.page)
  // Replaced only once the login page shows, so that the session has ended while the uploads were
  // still without an answer.
  await faults()
  await logIn(phone.page, 'lucia')
  await homeShows(phone.page)
  await expectEachOnce(phone, lucia, waiting)
})

const blows = ['the phone is switched off', 'the network goes', 'some answers are lost']
/** About as many as a synchronization sends. Without a factor in common with the blows, so that each falls everywhere. */
const requests = 35

/** The whole sweep: `SYNCHRONIZATIONS=105 npm test synchronization`. */
const count = Number(process.env.SYNCHRONIZATIONS ?? 3)

test.each(Array.from({ length: count }, (_, index) => index + 1))(
  'whatever cuts a synchronization short, each expense is there once (%i)',
  async (series) => {
    const recorded: Waiting[] = []
    // The turn picks the blow by its rest by 3, the side of the drop by its parity and the
    // starting point by its rest by 35. Series 1 has turns 2 and 3: answers lost before the
    // service after 16 requests, then the phone switched off after 24. Three series (turns 2 to 7)
    // meet all six pairs of blow and drop; 105 series make 210 turns, which is 6 × 35, so each
    // pair falls on each starting point once.
    for (const turn of [2 * series, 2 * series + 1]) {
      const waiting = waitingExpenses(turn, known, closed)
      recorded.push(waiting)
      await record(waiting)
      const what = blows[turn % blows.length]
      const drop = turn % 2 ? 'after' : 'before'
      await faults()
      // Lost answers stop after eight, so this start can recover by itself; the other two blows
      // last until the faults are replaced.
      const times = what === 'some answers are lost' ? 8 : undefined
      const page = await startUnder((turn * 8) % requests, { path: '*', drop, times })
      // Home may not show at all under these faults. The failure is swallowed here, because the
      // count at the end is what decides.
      const home = homeShows(page).catch(() => undefined)
      if (what === 'the phone is switched off') {
        // Home is in the race because a start that sends fewer requests than startUnder lets
        // through has none that fails, and the wait would run out.
        await Promise.race([page.waitForEvent('requestfailed'), home])
        await page.close()
      }
      await home
    }
    await quietStart()
    await expectEachOnce(phone, lucia, together(recorded))
  },
)

test('synchronizations asked for at the same time send nothing twice', async () => {
  // Numbers from 1001 up keep the names apart from those of the sweep, whose turns reach only 211
  // in its full length.
  const waiting = waitingExpenses(1001, known, closed)
  await record(waiting)
  await phone.context.unrouteAll()
  // Slow answers keep the first synchronization busy while the second window and the request by
  // hand come in.
  await faults({ path: '/api/expenses', delay: 300 })
  const page = await phone.restart()
  const other = await phone.context.newPage()
  await other.goto(phone.url)
  await synchronize(page)
  await Promise.all([homeShows(page), homeShows(other)])
  await synchronizationsEnd(phone)
  await other.close()
  await expectEachOnce(phone, lucia, waiting)
})

/** Runs in the page: a busy one hears late what another has stored. */
function hearLate(): void {
  // The browser's own setter is kept and still called, with a listener that passes every message
  // on two seconds late.
  const { set } = Object.getOwnPropertyDescriptor(BroadcastChannel.prototype, 'onmessage')!
  Object.defineProperty(BroadcastChannel.prototype, 'onmessage', {
    set(listen) {
      set!.call(this, (message: MessageEvent) => setTimeout(() => listen(message), 2000))
    },
  })
}

test('two windows that come to the front at once send nothing twice, however late they hear of each other', async () => {
  await phone.context.unrouteAll()
  await phone.sandbox.faults([])
  const pages = [await phone.restart(), await phone.context.newPage()]
  for (const page of pages) {
    // An init script takes effect from the next navigation on, so the page has to be loaded again
    // after it.
    await page.addInitScript(hearLate)
    await page.goto(phone.url)
    await homeShows(page)
    await codeHere(page)
  }
  const waiting = waitingExpenses(1004, known, closed)
  await record(waiting)
  // Longer than the two seconds of hearLate: what was announced while recording has arrived by
  // now, and only the news of the synchronizations themselves comes late.
  await phone.page.waitForTimeout(3000)
  await Promise.all(pages.map(comeToFront))
  await synchronizationsEnd(phone)
  await pages[1]!.close()
  await expectEachOnce(phone, lucia, waiting)
})

test.each([
  ['arrives late', {}],
  ['is lost', { drop: 'after' }],
] as const)(
  'what is changed and added during a synchronization goes up with the next one, when an answer %s',
  async (how, fault) => {
    // A number for each case, so that the second does not find the expenses of the first by name.
    const { toSend } = waitingExpenses(how === 'is lost' ? 1002 : 1003, [], closed)
    const [first, second] = toSend as [Expense, Expense]
    await record({ toSend: [first], heldBack: [], pictures: [] })
    await phone.context.unrouteAll()
    const download: Fault = { method: 'GET', path: '/api/expenses', hold: true }
    const upload = await hold(phone, { method: 'POST', path: '/api/expenses', ...fault }, download, outOfDate)
    await synchronize(phone.page)
    await upload.asked()
    // Changed while its first version is on its way: the answer to that upload must not pass for
    // an answer to the new amount.
    const edited = { ...first, amount: 77 }
    await record({ toSend: [edited], heldBack: [], pictures: [] })
    // The new faults no longer hold the upload, so the synchronization goes on to fetch the list
    // and stops there. The second expense is then recorded between the question and its answer,
    // where a list written back whole would wipe it out.
    const list = await hold(phone, download, outOfDate)
    await list.asked()
    await record({ toSend: [second], heldBack: [], pictures: [] })
    await list.letGo(outOfDate)
    await homeShows(phone.page)

    await quietStart()
    await expectEachOnce(phone, lucia, { toSend: [edited, second], heldBack: [], pictures: [] })
  },
)

test('a lost answer is found again also when the token has expired since', async () => {
  await quietStart()
  const { toSend } = waitingExpenses(1006, [], closed)
  const waiting = { toSend: toSend.slice(0, 1), heldBack: [], pictures: [] }
  await record(waiting)
  // The first round stores the expense at the service and loses the answer. In the second, the
  // first request meets a 401, so the token has to be renewed before the phone can find out that
  // the expense is there already.
  for (const fault of [
    { path: '/api/expenses', drop: 'after' },
    { path: '/api/*', status: 401, times: 1 },
  ] as const) {
    await faults(fault)
    await synchronize(phone.page)
    await synchronizationsEnd(phone)
  }
  await expectEachOnce(phone, lucia, waiting)
})

test('a session that ends on the way leaves everything to the next one of the same person', async () => {
  const waiting = waitingExpenses(1004, known, closed)
  await record(waiting)
  const end = [
    { path: '/api/*', status: 401 },
    { path: '/oauth/token', status: 401, body: { message: 'The refresh token is invalid.' } },
  ]
  // Some answers come when somebody else is at work.
  const late = { method: 'POST', path: '/api/expenses', hold: true }
  // With times at 0 it catches no further upload, but as the fault stays in the list, the three
  // already held remain unanswered until faults() drops it.
  const noMore = { ...late, times: 0 }
  await faults({ ...late, times: 3 })
  await loginShows(await startUnder(12, noMore, ...end))
  await phone.context.unrouteAll()
  await faults(noMore)
  await logIn(phone.page, 'pau')
  await homeShows(phone.page)
  await faults()
  // A request without a status has had no answer yet. Waiting for the last of them makes sure that
  // the late answers reached the phone during the other person's session.
  const unanswered = async () => (await phone.sandbox.requests()).filter(({ status }) => status === undefined)
  await expect.poll(unanswered).toEqual([])
  await phone.sandbox.faults(end)
  await loginShows(await phone.restart())
  const { expenses }: State = await phone.sandbox.state()
  // The names begin with the number given to waitingExpenses, so this finds any of hers that went
  // up under another user.
  expect(expenses.filter(({ name, user_id }) => name?.startsWith('1004 ') && user_id !== lucia)).toEqual([])

  await faults()
  await logIn(phone.page, 'lucia')
  await homeShows(phone.page)
  await expectEachOnce(phone, lucia, waiting)
})

test('whoever is thrown out of a synchronization and logs in again at once stays in', async () => {
  await quietStart()
  const { toSend } = waitingExpenses(1005, [], closed)
  const waiting = { toSend: toSend.slice(0, 2), heldBack: [], pictures: [] }
  await record(waiting)
  // Each fault is used up by one request: a slow upload, a refused one and a refused renewal that
  // ends the session. What remains of the old synchronization must not end the session that begins
  // right after.
  await faults(
    { method: 'POST', path: '/api/expenses', delay: 6000, times: 1 },
    { method: 'POST', path: '/api/expenses', status: 401, times: 1 },
    { path: '/oauth/token', status: 401, times: 1 },
  )
  await synchronize(phone.page)
  await loginShows(phone.page)
  await logIn(phone.page, 'lucia')
  await homeShows(phone.page)
  await expectEachOnce(phone, lucia, waiting)
})
