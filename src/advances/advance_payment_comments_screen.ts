import { getAdvancePaymentById } from './advance_repository'

/** The way that an advance of one's own has gone. */
export const load = async (id: string) => ({ ...(await getAdvancePaymentById(id)), entity: 'advance_payments' })

export const template = () => 'report_comments'
