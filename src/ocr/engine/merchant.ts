import { amountsIn } from './amounts'
import type { FoundTaxId } from './identities'
import type { Row } from './rows'
import { says, type Vocabulary } from './vocabulary'

const company =
  /(?<![a-z])(?:s\.? ?l\.? ?u?|s\.? ?a\.? ?u?|s\.? ?coop|sarl|sasu?|eurl|gmbh|ag|kg|og|ltd|plc|llc|inc|ltda?|lda|s\.? ?r\.? ?l|s\.? ?p\.? ?a|snc|s\.? ?a\.? ?c|sa de cv|bv)\.?(?![a-z])/

const street =
  /(?<![a-z])(?:c\/|calle|avda?|avenida|plaza|pza|pl|paseo|ctra|carretera|autovia|poligono|pol|local|rua|rue|quai|avenue|boulevard|bd|place|via|viale|corso|piazza|lungarno|str|street|st|road|rd|lane|drive|blvd|jr|praca|estrada|km|placa|carrer|kalea)(?![a-z])|strasse|platz/
const isAddress = ({ plain }: Row) => /\d{4,5} [a-z]{3}/.test(plain) || (street.test(plain) && /\d|s\/n/.test(plain))

const notice =
  /capital|bienvenid|welcome|bienvenue|willkommen|benvenut|bem-vind|gracias|thank|original|duplicad|www\.|http|@|(?<![a-z])(?:copia|copy|tel|tfno|tlf|telefono|phone|fax|movil|pagina?)(?![a-z])|\d{6}/

/** Its name stands on top, where the letters are largest, or beside what kind of company it is. */
export function findNames(rows: Row[], words: Vocabulary, merchant: FoundTaxId | undefined): string[] {
  const items = rows.findIndex((row) => amountsIn(row).length > 0)
  const header = rows.slice(0, Math.min(items < 0 ? rows.length : items, 8))
  const usual = header.reduce((sum, { height }) => sum + height, 0) / (header.length || 1)
  return header
    .map((row, index) => ({ name: nameIn(row, words), row, index }))
    .filter(({ name, row }) => /\p{L}{3}/u.test(name) && !notice.test(row.plain) && !isAddress(row))
    .map(({ name, row, index }) => ({
      name,
      score:
        (company.test(row.plain) ? 0.7 : 0) +
        (row.height > usual * 1.3 ? 2 : 0) +
        (merchant && Math.abs(merchant.at - index) === 1 ? 0.2 : 0) -
        index,
    }))
    .sort((one, other) => other.score - one.score)
    .map(({ name }) => name)
}

/** Without what else stands in its line: the kind of document, the tax id. */
function nameIn({ text, plain }: Row, words: Vocabulary): string {
  const columns = text.split(/ {2,}/)
  const first = columns[0]!.trim()
  const isLabel = says({ text, plain: plain.slice(0, first.length), height: 1 }, words.number)
  return isLabel || /^\W*\d/.test(first) ? '' : first.replace(/^[^\p{L}\d]+|[^\p{L}\d.)]+$/gu, '')
}
