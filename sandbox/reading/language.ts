/** What receipts of a language say. */
const signs: Record<string, RegExp> = {
  es: /\b(iva|nif|tique|importe|efectivo|tarjeta|gracias|fecha)\b/gi,
  en: /\b(vat|receipt|cash|card|change|thank|date|tax)\b/gi,
  fr: /\b(tva|ttc|reçu|espèces|carte|merci|facture)\b/gi,
  pt: /\b(contribuinte|recibo|numerário|cartão|obrigado|fatura)\b/gi,
  it: /\b(scontrino|contanti|carta|grazie|partita)\b/gi,
  de: /\b(mwst|beleg|rechnung|bar|karte|danke|summe)\b/gi,
}

/** The language that a text is most likely in. */
export function languageOf(text: string): string {
  // The patterns are global, so `match` returns every hit and its length is the count; without a
  // hit it returns null, counted as 0.
  const counts = Object.entries(signs).map(([code, sign]) => [code, text.match(sign)?.length ?? 0] as const)
  // Only a higher count replaces the best so far, so a tie goes to the language listed earlier,
  // and a text without any sign is `es`. "IVA cash card" counts 1 for `es` and 2 for `en`, which
  // gives `en`.
  return counts.reduce((best, one) => (one[1] > best[1] ? one : best))[0]
}

/** What the phone's own reading looks for in a language. */
export const dictionaries: Record<string, object> = {
  es: dictionary('total,importe,a pagar', 'fecha', 'iva', 'tique,ticket,factura', 'efectivo', 'tarjeta'),
  GB: dictionary('total,amount due', 'date', 'vat,tax', 'receipt,invoice', 'cash', 'card'),
  fr: dictionary('total,montant,à payer', 'date', 'tva', 'reçu,ticket,facture', 'espèces', 'carte'),
  pt: dictionary('total,a pagar', 'data', 'iva', 'recibo,fatura', 'numerário', 'cartão'),
  it: dictionary('totale,importo', 'data', 'iva', 'scontrino,fattura', 'contanti', 'carta'),
  de: dictionary('summe,gesamt,betrag', 'datum', 'mwst,ust', 'beleg,rechnung', 'bar', 'karte'),
}

/**
 * The parameter names become the keys of the result, so renaming one changes what is handed out.
 * Lists are split at commas alone: `total,a pagar` gives two entries, the second with its blank.
 */
function dictionary(total: string, date: string, tax: string, number: string, cash: string, card: string) {
  const lists = { total, date, tax, number, cash, card }
  return Object.fromEntries(Object.entries(lists).map(([key, words]) => [key, words.split(',')]))
}
