const number = /\d{1,3}(?:[.,]?\d{3})*[.,]\d{2}(?!\d)/g

const amountsIn = (line: string) =>
  [...line.matchAll(number)].map(([text]) => Number(`${text.slice(0, -3).replace(/[.,]/g, '')}.${text.slice(-2)}`))

/** Rates with their bases: one that is printed is proven by the tax beside it, or somewhere else on the receipt. */
function taxesIn(lines: string[]): { rate: number; base: number }[] {
  const text = lines.join('\n')
  const most = Math.max(...amountsIn(text))
  const rates = new Set(text.match(/\d{1,2}(?:[.,]\d+)?(?=\s?%)/g))
  return [...rates].flatMap((printed) => {
    const rate = Number(printed.replace(',', '.'))
    const baseIn = (part: string) => {
      const amounts = amountsIn(part)
      const isTax = (tax: number, base: number) =>
        tax > 0 && base + tax < most + 0.01 && Math.abs((base * rate) / 100 - tax) < 0.015
      return amounts.find((base) => amounts.some((tax) => isTax(tax, base))) ?? []
    }
    const [base] = [...lines.filter((line) => line.includes(printed)), text].flatMap(baseIn)
    return base === undefined ? [] : { rate, base }
  })
}

const found = (text: string, pattern: RegExp) => text.match(pattern)?.[1] ?? null

/** The fields of a receipt, as the extraction service finds them in its text. */
export function extracted(text: string): Record<string, unknown> {
  const lines = text.split('\n').filter((line) => line.trim())
  const total = lines.find((line) => /(?<!sub[- ]?)total|importe|montant/i.test(line) && amountsIn(line).length > 0)
  const taxes = taxesIn(lines)
  const [, day, month, year] = text.match(/(\d{2})[/.-](\d{2})[/.-](\d{4})/) ?? []
  const currency = found(text, /\b(EUR|GBP|USD|MXN|CHF)\b/)
  const cif = found(text, /\b([A-HJNP-SUVW]\d{7}[0-9A-J])\b/)
  return {
    amount: (total ? amountsIn(total) : amountsIn(text)).at(-1) ?? null,
    currency,
    date: year ? `${year}-${month}-${day}` : null,
    time: found(text, /\b(\d{2}:\d{2})\b/),
    business_name: lines[0]?.trim() ?? null,
    cif,
    country_code: cif ? 'ES' : ({ GBP: 'GB', USD: 'US', MXN: 'MX' }[currency ?? ''] ?? null),
    ticket_num: found(text, /(?:tique|ticket|factura|receipt|reçu)\D{0,6}(\d+)/i),
    taxes: taxes.map((line) => line.rate),
    bases: taxes.map((line) => line.base),
    payment_method: /tarjeta|card|carte/i.test(text) ? 'card' : /efectivo|cash|espèces/i.test(text) ? 'cash' : null,
    custom_fields: { order_number: found(text, /pedido\D{0,4}([\w-]+)/i) },
  }
}

/** Which fields the service offers, and how much each source counts. */
export const fieldMap = Object.fromEntries(
  // biome-ignore format: names fill the lines
  [
    'amount', 'currency', 'date', 'time', 'business_name', 'cif', 'country_code', 'ticket_num', 'taxes', 'bases',
    'payment_method', 'custom_fields.order_number',
  ].map((field) => [field, { field, weights: { dextano: 2, ocr: 1, qr: 3 } }]),
)
