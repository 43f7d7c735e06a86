import type { Expense } from '../src/core/records/expense'

/** What somebody has recorded without a network, as the app keeps it. */
export interface Waiting {
  /** They go up at the next synchronization. */
  toSend: Expense[]
  /** Made on the phone for a report that has been closed since: they stay there. */
  heldBack: Expense[]
  /** Changes to expenses of such a report: the server's records take their place. */
  dropped?: Expense[]
  pictures: { name: string; size: number }[]
}

const base = {
  user_id: 101,
  company_id: 11,
  department_id: 21,
  type_id: 0,
  status_id: 0,
  category_id: 4,
  currency: 'EUR',
  alerts: [],
  unsync: true,
}

/**
 * Some twenty expenses of all kinds: two alike, one with a picture, one with three, some that the server knows. Their
 * names begin with the series, which tells them from those of other times.
 */
export function waitingExpenses(series: number, known: Expense[], closed: Expense): Waiting {
  const rule = { alert_types_company_id: 91, alert_types_id: 2, company_id: 11, level_id: 1 }
  const start = Date.UTC(2020, 0, series, 8)
  const time = (minute: number) => new Date(start + minute * 60_000).toISOString().slice(0, 19).replace('T', ' ')
  const name = (what: string) => `${series} ${what}`
  const made = (what: string, index: number, fields: Partial<Expense> = {}): Expense => ({
    ...base,
    _id: `localId_${start + index}`,
    name: name(what),
    date: time(index),
    amount: index + series / 100,
    ...fields,
  })
  const changed = (expense: Expense, index: number): Expense => ({
    ...expense,
    name: name(`changed ${index}`),
    amount: 100 + index + series / 100,
    unsync: true,
  })

  const single = `${series}.jpg`
  const added = `${series}-added.jpg`
  const pages = [0, 1, 2].map((page) => `${series}_${page}.jpg`)
  const stored = (file: string) => `file:///${file}`
  return {
    toSend: [
      ...[1, 2, 3, 4, 5, 6].map((index) => made(`receipt ${index}`, index)),
      made('coffee', 7, { amount: 1.5 }),
      made('another coffee', 8, { amount: 1.5, date: time(7) }),
      made('invoice', 9, { type_id: 1, cif: 'B46718235', taxes: [{ p: 21, b: 8.26 }] }),
      made('drive', 10, { type_id: 2, category_id: 0, distance: 12.5, unit_price: 0.26 }),
      made('drive back', 11, { type_id: 2, category_id: 0, distance: 12.5, unit_price: 0.26 }),
      made('allowance', 12, { type_id: 4, category_id: 202 }),
      made('picture', 13, { local_path: stored(single), alerts: [{ ...rule, id: `localId_${series}`, active: true }] }),
      made('pictures', 14, {
        local_path: stored(pages[0]!),
        images: pages.map((page) => ({ local_path: stored(page) })),
      }),
      ...known
        .filter((_, index) => index % 2 === series % 2)
        .map(changed)
        .map((expense, index) =>
          index > 0 ? expense : { ...expense, local_path: stored(added), images: null, remote_path: null },
        ),
    ],
    heldBack: [made('too late', 15, { report_id: closed.report_id })],
    dropped: [changed(closed, known.length)],
    pictures: [added, single, ...pages].map((name, index) => ({ name, size: 1000 + 10 * series + index })),
  }
}

export const together = (recorded: Waiting[]): Waiting => ({
  toSend: recorded.flatMap(({ toSend }) => toSend),
  heldBack: recorded.flatMap(({ heldBack }) => heldBack),
  pictures: recorded.flatMap(({ pictures }) => pictures),
})
