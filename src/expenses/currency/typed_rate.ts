const strong = /^(CHF|EUR|GBP|USD)$/i
/** For one of the strong ones, these are paid in thousands. */
const weak = /^(ARS|BIF|CDF|CLP|COP|GNF|IDR|IQD|KHR|KRW|LAK|LBP|MGA|MMK|MNT|MWK|NGN|PYG|RWF|TZS|UGX|UZS|VND)$/i

/** How many of a currency one of the company's makes: "1.472" won for a euro can only be thousands. */
export function rateAsMeant(typed: string, currency: string, companyCurrency: string): number {
  // A dollar has made 460.250 naira.
  const isTooLow = strong.test(companyCurrency) && weak.test(currency) && /^[1-9]\d?\.\d{3}$/.test(typed)
  return Number.parseFloat(isTooLow ? typed.replace('.', '') : typed) || 0
}
