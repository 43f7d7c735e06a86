/**
 * The sample company lives by the calendar: at the beginning of a month it has hardly an expense in it. So all tests begin
 * at the same time of the same day.
 */
const beginning = Date.UTC(2027, 0, 1, 10)

/** The machine's own time, which no change of `Date` moves. */
const machineTime = performance.timeOrigin + performance.now()

/** For all processes of a run, which inherit it from the first. */
process.env.TESTS_BEHIND ??= String(Math.round(machineTime - beginning))
export const behind = Number(process.env.TESTS_BEHIND)

/** Also runs in the pages, which have a clock of their own. */
export function turnBack(milliseconds: number): void {
  const before = Date
  const now = () => before.now() - milliseconds
  globalThis.Date = new Proxy(before, {
    construct: (date, given: []) => (given.length > 0 ? new date(...given) : new date(now())),
    apply: (date) => new date(now()).toString(),
    get: (date, name) => (name === 'now' ? now : Reflect.get(date, name)),
  })
}

// A process that runs several files has turned it back already.
if (Math.abs(Date.now() - machineTime) < Math.abs(behind) / 2) turnBack(behind)
