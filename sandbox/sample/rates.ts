/** Units of each currency for one euro. */
// biome-ignore format: codes fill the lines
export const perEuro: Record<string, number> = {
  EUR: 1, AED: 3.98, ARS: 1092, AUD: 1.64, BGN: 1.956, BRL: 5.92, CAD: 1.48, CHF: 0.96, CLP: 1014, CNY: 7.79, COP: 4318,
  CZK: 25.1, DKK: 7.46, EGP: 52.6, GBP: 0.855, HKD: 8.44, HUF: 392.4, IDR: 17180, ILS: 4.01, INR: 90.6, ISK: 149.8,
  JPY: 163.2, KRW: 1472, MAD: 10.84, MXN: 18.35, MYR: 4.84, NOK: 11.62, NZD: 1.81, PEN: 4.02, PHP: 62.1, PLN: 4.31,
  RON: 4.97, SAR: 4.06, SEK: 11.31, SGD: 1.45, THB: 37.4, TND: 3.37, TRY: 35.1, TWD: 34.6, USD: 1.084, UYU: 43.2, ZAR: 19.9,
}

/** How many units of one currency made one of another on a day; NaN for an unknown one. */
export const rateBetween = (from: string, to: string, day: string): number =>
  Number((rateOn(day, from) / rateOn(day, to)).toFixed(6))

/** A rate moves a little from day to day, and is the same whenever it is asked for. */
function rateOn(day: string, code: string): number {
  const days = Date.parse(day) / 86_400_000
  const wave = code === 'EUR' ? 0 : Math.sin(days / 9 + code.charCodeAt(0)) * 0.012
  return (perEuro[code] ?? Number.NaN) * (1 + wave)
}

export function currencies() {
  const names = new Intl.DisplayNames('en', { type: 'currency' })
  return Object.keys(perEuro).map((code) => ({ code, symbol: symbolOf(code), name: names.of(code) ?? code }))
}

const symbolOf = (code: string) =>
  new Intl.NumberFormat('en', { style: 'currency', currency: code, currencyDisplay: 'narrowSymbol' })
    .formatToParts(1)
    .find((part) => part.type === 'currency')?.value ?? code
