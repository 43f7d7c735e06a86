/** What an expense, or the line of an advance, says of its exchange, beside its currency. */
export const rateFields = ['rate', 'rate_amount', 'rate_source', 'rate_datetime'] as const

/** One changes with the others: the record may have got another rate since its form was opened. */
export const exchangeFields = ['amount', 'currency', ...rateFields] as const
