import type { TaxLine } from '../core/records/tax_model'
import { settingsRepository } from '../core/settings'
import { getLocalizedString } from '../ui/localization'
import { shortAmount } from '../ui/values/amounts'
import { fillDecimals } from '../ui/values/numbers'
import { getSum, isValid, mustAddUp } from '../ui/values/taxes'

/** "100 + (100 x 21%) + 8,50 + (8,50 x 5,2%)" */
export const getBreakdownText = (lines: TaxLine[]): string =>
  lines
    .filter(({ b }) => Number(b) !== 0)
    .map(({ p, b }) => `${shortAmount(b)} + (${shortAmount(b)} x ${fillDecimals(p, 0, ',')}%)`)
    .join(' + ')

/** Whether the company shows no taxes on expenses of this type. */
function areTaxesHidden(typeId: number | null): boolean {
  const hidden = settingsRepository.getSettings<{ hideAll?: boolean; entities?: number[] } | null>('hide_taxes')
  return hidden?.hideAll === true || (hidden?.entities?.some((id) => Number(id) === typeId) ?? false)
}

interface TaxProblem {
  /** For the user, in lines of their own. */
  text: string
  /** Whether the expense may be saved all the same. */
  mayContinue: boolean
}

/** What is wrong with the taxes as the user has entered them, if anything. */
export function findTaxProblem(
  { type_id, amount, tax_model_id }: { type_id: number | null; amount: number; tax_model_id?: number | string | null },
  lines: TaxLine[],
  areMandatory: boolean,
  currency?: string,
): TaxProblem | undefined {
  const hasModel = typeof tax_model_id === 'number'
  if (!hasModel || lines.length === 0 || areTaxesHidden(type_id) || !mustAddUp()) return undefined
  const sum = getSum(lines)
  if (isValid(sum, amount, currency)) return undefined
  const areMissing = amount !== 0 && sum === 0
  const mayContinue = !(areMissing && areMandatory)
  const problem = areMissing
    ? [getLocalizedString('lang-no-tax')]
    : [getLocalizedString('lang-tax-error1'), `${getBreakdownText(lines)} = ${shortAmount(sum)}`]
  const question = mayContinue ? [getLocalizedString('lang-save-expense-confirmation')] : []
  return { text: [...problem, ...question].join('\n'), mayContinue }
}
