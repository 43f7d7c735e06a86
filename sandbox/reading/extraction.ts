const number = /\d{1,3}(?:[.,]?\d{3})*[.,]\d{2}(?!\d)/g

const amountsIn = (line: string) =>
  [...line.matchAll(number)].map(([text]) => Number(`${text.slice(0, -3).replace(/[.,]/g, '')}.${text.slice(-2)}`))

const found = (text: string, pattern: RegExp) => text.match(pattern)?.[1] ?? null

/** The fields of a receipt, as the extraction service finds them in its text. */
export function extracted(text: string): Record<string, unknown> {
  const lines = text.split('\n').filter((line) => line.trim())
  const total = lines.find((line) => /total|importe|montant/i.test(line) && amountsIn(line).length > 0)
  const taxes = lines.flatMap((line) => {
    const rate = found(line, /(\d{1,2}(?:[.,]\d)?)\s?%/)
    const base = amountsIn(line.replace(/^.*%/, ''))[0]
    return rate && base !== undefined ? { rate: Number(rate.replace(',', '.')), base } : []
  })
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
