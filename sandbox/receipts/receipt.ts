/*
 * Draws the receipt or card slip of an expense as a black and white PNG. `printed` and `slip` lay
 * the expense out as lines of text for a fixed number of columns, and `paper` then asks, for each
 * dot of the picture, which letter it falls in and whether `inked` finds ink there.
 */
import type { Expense } from '../../src/core/records/expense.ts'
import { glyphs } from './glyphs.ts'
import { png } from './png.ts'

const columns = 34
const dot = 2
const [letterWidth, lineHeight, margin] = [10 * dot, 22 * dot, 30]

/** The receipt of an expense, as a till would have printed it; its second page is the card's slip. */
export const receipt = (expense: Expense, page = 0) => paper(page === 0 ? printed(expense) : slip(expense))

/** A picture of printed lines. */
export function paper(lines: string[]): Buffer {
  const height = 2 * margin + lines.length * lineHeight
  return png(2 * margin + columns * letterWidth, height, ['#FFFFFF', '#000000'], (x, y) => {
    const [left, top] = [x - margin, y - margin]
    const letter =
      left < 0 || top < 0 ? undefined : lines[Math.floor(top / lineHeight)]?.[Math.floor(left / letterWidth)]
    // The margins, the room after a line's last letter and empty lines have no letter, and stay
    // white.
    if (letter === undefined) return 0
    return inked(letter, Math.floor((left % letterWidth) / dot), Math.floor((top % lineHeight) / dot)) ? 1 : 0
  })
}

function inked(letter: string, x: number, y: number): boolean {
  // A glyph holds two base-32 digits for each row, which make 10 bits with the leftmost dot
  // highest. A row `g0` is 512, so only x = 0 is inked.
  const row = glyphs.get(letter)?.slice(y * 2, y * 2 + 2)
  return row ? ((Number.parseInt(row, 32) >> (9 - x)) & 1) === 1 : false
}

/** What tills say, by country. */
const spanish = {
  id: 'NIF',
  number: 'Tique',
  item: 'Consumo',
  tax: 'IVA',
  base: 'base',
  card: 'Pagado con tarjeta',
  cash: 'Pagado en efectivo',
  thanks: 'Gracias por su visita',
}
const english = {
  id: 'VAT no.',
  number: 'Receipt',
  item: 'Goods',
  tax: 'VAT',
  base: 'of',
  card: 'Paid by card',
  cash: 'Paid in cash',
  thanks: 'Thank you for your visit',
}
const french = {
  id: 'TVA',
  number: 'Facture',
  item: 'Consommation',
  tax: 'TVA',
  base: 'sur',
  card: 'Payé par carte',
  cash: 'Payé en espèces',
  thanks: 'Merci de votre visite',
}
/**
 * A country that is not listed here, or none at all, gets the Spanish words.
 */
const sayings: Record<string, typeof spanish> = { GB: english, US: english, FR: french }

function printed(expense: Expense) {
  const { name, cif, date, ticket_num, amount, currency, rate_amount, taxes = [], payment_method } = expense
  const says = sayings[expense.country_code ?? ''] ?? spanish
  const total = Number(rate_amount ?? amount)
  const rule = '-'.repeat(columns)
  // `2026-03-02 08:10:00` is printed as 02/03/2026 and 08:10; a missing date leaves both texts
  // empty.
  const [day = '', time = ''] = (date ?? '').split(' ')
  return [
    ...wrapped((name ?? '').toUpperCase()).map(centred),
    centred(cif ? `${says.id} ${cif}` : ''),
    '',
    ends(day.split('-').reverse().join('/'), time.slice(0, 5)),
    `${says.number} ${ticket_num ?? ''}`,
    rule,
    ends(`1 ${says.item}`, money(total)),
    rule,
    ends(`TOTAL ${currency ?? 'EUR'}`, money(total)),
    '',
    ...taxes.map(({ p, b }) => ends(`${says.tax} ${p}%  ${says.base} ${money(Number(b))}`, money(total - Number(b)))),
    payment_method === 'tarjeta' ? says.card : says.cash,
    '',
    centred(says.thanks),
  ]
}

const slip = ({ name, date, ticket_num, amount, currency, rate_amount }: Expense) => [
  ...wrapped((name ?? '').toUpperCase()).map(centred),
  centred('COPIA PARA EL CLIENTE'),
  '',
  ends('Tarjeta', '**** **** **** 4821'),
  ends('Fecha', (date ?? '').slice(0, 16)),
  ends('Autorización', ticket_num ?? ''),
  ends(`IMPORTE ${currency ?? 'EUR'}`, money(Number(rate_amount ?? amount))),
]

const money = (value: number) => value.toFixed(2).replace('.', ',')
/**
 * `TOTAL EUR` with `12,50` is padded to 29 letters, so that both together fill the 34 columns.
 */
const ends = (left: string, right: string) => left.padEnd(columns - right.length) + right
const centred = (text: string) => text.padStart(Math.floor((columns + text.length) / 2))

/**
 * Takes up to 34 letters at a time, ending at a blank or the end of the text. An empty name
 * matches nothing, and the empty list then adds no line.
 */
const wrapped = (text: string) => text.match(new RegExp(`.{1,${columns}}(?:\\s|$)`, 'g')) ?? []
