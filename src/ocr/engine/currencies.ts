import type { Row } from './rows'
import { isTotal } from './total'
import { vocabulary } from './vocabulary'

const codes = Intl.supportedValuesOf('currency').map((code) => code.toLowerCase())
const besideFigure = /(?<![a-z])[a-z]{3}(?= *\d)|(?<=\d *)[a-z]{3}(?![a-z])/g

/** Of a slip that names its total in several currencies, what it says in one. */
export function inCurrency(rows: Row[], currency: string): Row[] {
  const own = currency.toLowerCase()
  const currenciesOf = ({ plain }: Row) =>
    (plain.replace('€', 'eur').replace('£', 'gbp').match(besideFigure) ?? []).filter((code) => codes.includes(code))
  const isOwnTotal = (row: Row) => isTotal(row, vocabulary) && currenciesOf(row).join() === own
  const isOther = (row: Row) => currenciesOf(row).length > 0 && !currenciesOf(row).includes(own)
  return rows.some(isOwnTotal) ? rows.filter((row) => !isOther(row)) : rows
}
