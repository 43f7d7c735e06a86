import { controller } from '../core/registry'
import { getDepartmentAndCompanyFromDeeplinkingUrl, showContentUnavailableModal } from '../navigation/links'
import { showMyTeamOption } from './menu'

/** Opens what somebody has sent in, in the company and department that the link names. */
const opens = (screen: 'myTeamReportDetail' | 'myTeamAdvancePaymentDetail') => (url: string) => {
  // One's own.
  if (url.includes('my')) return
  if (!showMyTeamOption()) return showContentUnavailableModal()
  const { company, department } = getDepartmentAndCompanyFromDeeplinkingUrl(url)
  void controller[screen]('slide:right', url.split('/').at(-1)!, company, department)
}
export const openReport = opens('myTeamReportDetail')
export const openAdvance = opens('myTeamAdvancePaymentDetail')
