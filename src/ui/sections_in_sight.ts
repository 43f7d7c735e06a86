/** Rows that fill every screen. */
const ENOUGH = 20

/** How many sections of a list its user sees at once, by the rows that each of them has; those further down can wait. */
export function sectionsInSight(rows: number[], enough = ENOUGH): number {
  let [shown, drawn] = [0, 0]
  while (drawn < enough && shown < rows.length) {
    drawn += rows[shown]!
    shown += 1
  }
  return shown
}
