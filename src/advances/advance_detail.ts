import { features } from '../core/features'
import type { AdvancePayment, AdvancePaymentLine } from '../core/records/advance_payment'
import type { Report } from '../core/records/report'
import type { ReportAction } from '../core/records/workflow'
import { modules } from '../core/registry'
import { getAdvancePaymentBalance, getAdvancePaymentLinesTotalAmount } from './advance_repository'
import { canEditAdvancePayment } from './rights'

/** An advance with what belongs to it, the user's own or that of somebody whom they review. */
interface AdvanceInDetail {
  advancePayment: Partial<AdvancePayment>
  lines: AdvancePaymentLine[]
  /** What the user can do with it now. */
  actions: ReportAction[]
  /** The user's own reports, if the company sets advances against them. */
  reports?: Report[]
  isMyTeam?: boolean
  /** What shows the history. */
  commentsRoute?: string
}

/** What "advance_payment_detail" is drawn from. */
export async function getAdvancePaymentDetailData(detail: AdvanceInDetail) {
  const { advancePayment, lines, reports, isMyTeam = false } = detail
  const currency = modules.companyRepository.getCompanyCurrencyCode(advancePayment.company_id)
  const availableBalance = reports && !isMyTeam ? await balanceOf(lines, advancePayment.id, reports) : undefined
  return {
    commentsRoute: 'advance_payment_comments',
    ...detail,
    lineRoute: isMyTeam ? 'get_advance_payment_from_api' : 'edit_advance_payment_line',
    deleteClass: isMyTeam ? undefined : 'js-delete-advance-payment-line',
    lines: lines.map((line) => ({
      line,
      icon: iconOf(line),
      ...amountOf(line, currency),
      canDelete: canEditAdvancePayment(advancePayment.status_id, isMyTeam),
    })),
    currency,
    totalAmount: getAdvancePaymentLinesTotalAmount(lines),
    hasBalance: availableBalance !== undefined,
    availableBalance,
    isOverspent: Number(availableBalance) < 0,
  }
}

export type AdvanceDetailData = Awaited<ReturnType<typeof getAdvancePaymentDetailData>>

/** What is left of the advance. Nothing when the expenses can't be read: only the total is shown then. */
const balanceOf = (lines: AdvancePaymentLine[], advanceId: number | undefined, reports: Report[]) =>
  getAdvancePaymentBalance(lines, advanceId, reports).catch(() => undefined)

function iconOf({ payment_method_id, payment_method }: AdvancePaymentLine): string {
  const { getPaymentMethodById, getPaymentMethodByName } = modules.paymentMethodController
  const method = getPaymentMethodById(payment_method_id) ?? getPaymentMethodByName(payment_method)
  return method?.icon ?? 'icon-help'
}

/** A converted amount stands above the one that was handed over, if the company works with several currencies. */
function amountOf(line: AdvancePaymentLine, companyCurrency: string) {
  const { amount, rate_amount } = line
  const currency = line.currency || companyCurrency
  const showsBoth = features.hasFeature(features.FEATURE_MULTI_CURRENCY)
  const isConverted = rate_amount || (showsBoth && 'rate' in line && 'rate_amount' in line)
  if (!isConverted) return { amount, currency }
  const foreign = showsBoth && rate_amount ? { amount: rate_amount, currency } : undefined
  return { amount, currency: companyCurrency, foreign }
}
