import { omit, sortBy } from 'lodash-es'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { Random } from '../sandbox/sample/random'
import type { State } from '../sandbox/state'
import type { Expense } from '../src/core/records/expense'
import { openPhone, type Phone } from './app'
import { homeShows, logIn, loginShows } from './log_in'
import { type Waiting, waitingExpenses } from './waiting_expenses'

const lucia = 101

let phone: Phone
let known: Expense[]
let closed: Expense
beforeAll(async () => {
  phone = await openPhone({ deviceScaleFactor: 1 })
  await loginShows(await phone.renew())
  await logIn(phone.page, 'lucia')
  await homeShows(phone.page)

  const { expenses, reports, report_statuses }: State = await phone.sandbox.state()
  const mine = expenses.filter(({ user_id, type_id }) => user_id === lucia && type_id === 0)
  const paid = reports.find(({ user_id, status_id }) => user_id === lucia && status_id === 5)
  known = mine.filter(({ report_id }) => !report_id).slice(0, 4)
  closed = mine.find(({ report_id }) => report_id === paid?._id)!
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
      for (const { name, size } of pictures) await files.saveImageOnLocalFS(name, new Blob([new Uint8Array(size)]))
      await files.changeJSONInFile<Expense>('tickets', (list) => {
        // One that went up meanwhile has got another id.
        const before = expenses.map((expense) =>
          list.find(({ _id, name }) => _id === expense._id || name === expense.name),
        )
        const recorded = expenses.map((expense, index) => ({ ...expense, _id: before[index]?._id ?? expense._id }))
        return [...recorded, ...list.filter((expense) => !before.includes(expense))]
      })
    },
    [[...toSend, ...heldBack, ...dropped], pictures] as const,
  )

/** Starts the app on a phone that has not been synchronized for long. */
async function start() {
  await phone.inStore(async ({ keyValues, saved }) => {
    keyValues.removeItem('last_sync_at')
    await saved()
  }, undefined)
  return phone.restart()
}

const blows = ['the phone is switched off', 'the network goes', 'some answers are lost'] as const

interface Blow {
  what: (typeof blows)[number]
  /** How many requests come through before it. */
  after: number
  /** Whether those after it still reach the service. */
  reaches: boolean
}

const anyRequest = /\/(api|oauth)\//

async function startUnder({ what, after, reaches }: Blow): Promise<void> {
  const drop = reaches ? 'after' : 'before'
  const times = what === 'some answers are lost' ? 3 : undefined
  let count = 0
  await phone.context.route(anyRequest, async (route) => {
    count += 1
    if (count === after + 1) await phone.sandbox.faults([{ path: '*', drop, times }])
    // It fails on a phone that has been switched off.
    await route.continue().catch(() => undefined)
  })
  const page = await start()
  const home = homeShows(page)
  if (what === 'the phone is switched off') {
    await Promise.race([page.waitForEvent('requestfailed'), home])
    await Promise.all([page.close(), home.catch(() => undefined)])
  } else {
    await home
  }
  await phone.context.unroute(anyRequest)
  await phone.sandbox.faults([])
}

const byName = (expenses: Expense[]) => sortBy(expenses, 'name')
const ids = (expenses: Expense[]) => expenses.map(({ _id }) => _id).sort()
/** What the service does not set itself. */
const content = (expense: Expense) => omit(expense, ['_id', 'status_id', 'unsync', 'alerts', 'images'])

async function expectEachOnce({ toSend, heldBack, pictures }: Waiting): Promise<void> {
  const onPhone = await phone.inStore(({ files }) => files.readJSONFromFile<Expense[]>('tickets'), undefined)
  const state: State = await phone.sandbox.state()
  const onServer = state.expenses.filter(({ user_id }) => user_id === lucia)
  const [series] = toSend[0]!.name!.split(' ')
  const ofSeries = (list: Expense[]) => byName(list.filter(({ name }) => name?.startsWith(`${series} `)))

  const stored = ofSeries(onServer)
  expect(stored).toMatchObject(byName(toSend).map(content))
  expect(ids(onPhone.filter(({ unsync }) => !unsync))).toEqual(ids(onServer))
  expect(ofSeries(onPhone)).toMatchObject(byName([...toSend, ...heldBack]).map(content))
  expect(ofSeries(onPhone.filter(({ unsync }) => unsync))).toEqual(heldBack)
  const sizes = stored.flatMap(({ _id }) => state.pictures.filter(({ name }) => name.startsWith(`${_id}-`)))
  expect(sizes).toMatchObject(pictures.map(({ size }) => ({ size })))
}

/** More of them find rarer faults: `SYNCHRONIZATIONS=200 npm test synchronization`. */
const count = Number(process.env.SYNCHRONIZATIONS ?? 5)

test.each(Array.from({ length: count }, (_, index) => index + 1))(
  'whatever cuts a synchronization short, each expense is there once (%i)',
  async (series) => {
    const random = new Random(series)
    const waiting = waitingExpenses(series, known, closed)
    await record(waiting)
    for (let blow = 0; blow < 2; blow += 1)
      await startUnder({ what: random.pick(blows), after: random.whole(0, 32), reaches: random.chance(0.5) })
    await homeShows(await start())
    await expectEachOnce(waiting)
  },
)

test('synchronizations asked for at the same time send nothing twice', async () => {
  const waiting = waitingExpenses(1001, known, closed)
  await record(waiting)
  await phone.sandbox.faults([{ path: '/api/expenses', delay: 300 }])
  await start()
  const other = await phone.context.newPage()
  await other.goto(phone.url)
  await phone.page.evaluate(() => {
    const button = document.createElement('button')
    button.dataset.ruta = 'synchronize'
    document.querySelector('.app')?.append(button)
    button.click()
  })
  await Promise.all([homeShows(phone.page), homeShows(other)])
  await phone.inStore(() => navigator.locks.request('synchronization', async () => {}), undefined)
  await expectEachOnce(waiting)
  await other.close()
})

const asked = (method: string) =>
  phone.context.waitForEvent('request', {
    predicate: (request) => request.method() === method && request.url().includes('/api/expenses'),
  })

test.each([
  ['arrives late', {}],
  ['is lost', { drop: 'after' }],
] as const)(
  'what is changed and added during a synchronization goes up with the next one, when an answer %s',
  async (how, fault) => {
    const { toSend } = waitingExpenses(how === 'is lost' ? 1002 : 1003, [], closed)
    const [first, second] = toSend as [Expense, Expense]
    await record({ toSend: [first], heldBack: [], pictures: [] })
    await phone.sandbox.faults([
      { method: 'POST', path: '/api/expenses', delay: 1500, ...fault },
      { method: 'GET', path: '/api/expenses', delay: 1500 },
    ])
    const [upload, download] = [asked('POST'), asked('GET')]
    await start()
    await upload
    const edited = { ...first, amount: 77 }
    await record({ toSend: [edited], heldBack: [], pictures: [] })
    await download
    await record({ toSend: [second], heldBack: [], pictures: [] })
    await homeShows(phone.page)

    await phone.sandbox.faults([])
    await homeShows(await start())
    await expectEachOnce({ toSend: [edited, second], heldBack: [], pictures: [] })
  },
)

test('a session that ends on the way leaves everything to the same person’s next one', async () => {
  const waiting = waitingExpenses(1004, known, closed)
  await record(waiting)
  const refusal = { message: 'The refresh token is invalid.' }
  const end = [
    { path: '/api/*', status: 401 },
    { path: '/oauth/token', status: 401, body: refusal },
  ]
  let count = 0
  await phone.context.route(anyRequest, async (route) => {
    count += 1
    if (count === 12) await phone.sandbox.faults(end)
    await route.continue()
  })
  await loginShows(await start())
  await phone.context.unroute(anyRequest)
  await phone.sandbox.faults([])

  await logIn(phone.page, 'pau')
  await homeShows(phone.page)
  await phone.sandbox.faults(end)
  await loginShows(await phone.restart())
  await phone.sandbox.faults([])
  const { expenses }: State = await phone.sandbox.state()
  expect(expenses.filter(({ name, user_id }) => name?.startsWith('1004 ') && user_id !== lucia)).toEqual([])

  await logIn(phone.page, 'lucia')
  await homeShows(phone.page)
  await expectEachOnce(waiting)
})
