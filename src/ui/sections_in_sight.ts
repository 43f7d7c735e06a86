/** No row of a list is lower than this, in px. */
const lowestRow = 60

/** The window's own height would have the browser lay out the page. */
const rowsOfScreen = () => Math.ceil(screen.height / lowestRow)

/** How many sections of a list its user sees at once, by the rows that each of them has; those further down can wait. */
export function sectionsInSight(rows: number[], enough = rowsOfScreen()): number {
  let [shown, drawn] = [0, 0]
  while (drawn < enough && shown < rows.length) {
    drawn += rows[shown]!
    shown += 1
  }
  return shown
}
