import { orderBy, uniqBy } from 'lodash-es'
import { ocr } from '../core/receipt_reading'
import type { FormTaxLine, ReadTaxes, TaxLine, TaxModel, TaxRate } from '../core/records/tax_model'
import { expenseModel } from '../core/state_models'
import { baseOf, getSum, isValid } from '../ui/values/taxes'
import { isOtherCountry } from './tax_models'

const knownBases = () => expenseModel.getData('taxesCache') ?? {}

/** 21 and "21.00" are one rate. */
const keyOf = ({ p }: TaxLine) => String(Number(p))
const hasBase = ({ b }: Pick<TaxLine, 'b'>) => Number(b) !== 0

export function updateTaxesCache(lines: TaxLine[]): void {
  const bases = Object.fromEntries(lines.map((line) => [keyOf(line), line.b]))
  expenseModel.setData({ ...knownBases(), ...bases }, 'taxesCache')
}

/** Whether a base was read or typed. Until then the base of a single line follows the amount. */
export const areBasesKnown = (): boolean => Object.values(knownBases()).some((b = 0) => hasBase({ b }))

const withKnownBase = (line: FormTaxLine): FormTaxLine =>
  hasBase(line) ? line : { ...line, b: Number(knownBases()[keyOf(line)]) ? knownBases()[keyOf(line)]! : 0 }

/**
 * One line for each rate, the highest first, with the bases that are known. `kept` are lines that stay whatever the rates
 * are.
 */
export function getTaxesArrayConfig(
  rates: TaxRate[],
  amount: unknown,
  previous: FormTaxLine[],
  kept: TaxLine[] = [],
): FormTaxLine[] {
  const isRate = ({ p }: TaxLine, { rate }: TaxRate) => Number(p) === Number(rate)
  const added = rates.filter((rate) => !kept.some((line) => isRate(line, rate)))
  const count = kept.length + added.length
  const isSingle = count === 1
  updateTaxesCache(previous.filter(({ isComputed }) => !isComputed || count > 1))
  const lines: FormTaxLine[] = [
    ...kept.map(({ p, b }) => ({ p, b, isOutdated: !rates.some((rate) => isRate({ p, b }, rate)) })),
    ...added.map(({ rate }) => withKnownBase({ p: rate, b: 0 })),
  ]
  const taxes =
    isSingle && !areBasesKnown()
      ? lines.map((line) => ({ ...line, b: baseOf(amount, line.p), isComputed: true }))
      : orderBy(lines, ({ p }) => Number(p), 'desc')
  expenseModel.setData(taxes, 'taxes')
  return taxes
}

export function adaptTaxesFromOcrToAppFormat({ taxes, bases }: ReadTaxes): TaxLine[] {
  return (taxes ?? []).flatMap((p, index) => {
    const b = bases?.[index]
    return p == null || b == null ? [] : [{ p, b }]
  })
}

/**
 * Adds the bases of a receipt that has just been read, once a form, where the user has entered none. Lines that make up
 * the amount already lack nothing, and what a merchant abroad has charged is no tax of this model.
 */
export function handleOcrTaxes(lines: TaxLine[], amount: unknown, model: TaxModel): TaxLine[] {
  const isOver = expenseModel.getData('taxesParsedFromOcr') || expenseModel.getData('current_expense_from_json')?.ocr
  // What the extraction service has found is in the form already.
  const { local_path, extracted_data, business_info, ocr_taxes } = ocr.getData()
  if (isOver || !local_path || extracted_data) return lines
  if (isOtherCountry(business_info?.country, model)) return lines
  expenseModel.setData(true, 'taxesParsedFromOcr')
  if (lines.some(hasBase) && isValid(getSum(lines), Number(amount))) return lines
  const read = adaptTaxesFromOcrToAppFormat(ocr_taxes ?? {})
  updateTaxesCache(uniqBy(read, keyOf).filter((line) => !Number(knownBases()[keyOf(line)])))
  return lines.map(withKnownBase)
}
