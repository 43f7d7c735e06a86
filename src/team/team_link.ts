import { controller } from '../core/registry'
import { getDepartmentAndCompanyFromDeeplinkingUrl, showContentUnavailableModal } from '../navigation/links'
import { showMyTeamOption } from './menu'

/** Opens what somebody has sent in, in the company and department that the link names. */
const opens = (screen: 'myTeamReportDetail' | 'myTeamAdvancePaymentDetail') => (url: string) => {
  // It leads to a record of the user's own, which another feature opens.
  if (url.includes('my')) return
  if (!showMyTeamOption()) return showContentUnavailableModal()
  const { company, department } = getDepartmentAndCompanyFromDeeplinkingUrl(url)
  void controller[screen]('slide:right', url.split('/').at(-1)!, company, department)
}
export const openReport = opens('myTeamReportDetail')
export const openAdvance = opens('myTeamAdvancePaymentDetail')
