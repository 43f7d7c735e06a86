/*
 * Turns pictures of receipts into text and values, and stores what people corrected for each
 * merchant. Both upload routes pass the bytes through `recognized` and `annotation`, and put the
 * pages into `state.pictures` with `kept`, whose paths go back to the client. The `/api` routes
 * identify a caller, while the extraction routes check a service token.
 */
import { caller, companyId } from '../access.ts'
import { invalid, message, need, notFound, ok } from '../answers.ts'
import type { Upload } from '../body.ts'
import type { Call, Requests } from '../call.ts'
import { annotation } from '../reading/annotation.ts'
import { extracted, fieldMap } from '../reading/extraction.ts'
import { dictionaries } from '../reading/language.ts'
import { recognized } from '../reading/recognition.ts'
import { checkServiceToken } from './service_tokens.ts'

/** Reads pictures of receipts: the API only their text, the extraction service also what it means. */
export const reading: Requests = {
  'POST /api/ocr/getText': async (call) => {
    caller(call)
    const { ticket, ...others } = call.uploads
    if (!ticket) throw invalid({ ticket: [message.required] })
    // Uploads besides `ticket` count as the pages. With `ticket`, `ticket_0` and `ticket_1`, the
    // numbered two are kept and `ticket` is just read; sent alone, it is itself the page.
    const pages = Object.values(others)
    const images = kept(call, pages.length > 0 ? pages : [ticket])
    return ok({ annotation: annotation(await recognized(ticket.bytes)), ...images[0], images })
  },

  'GET /api/ocr-language-dictionaries': (call) => {
    caller(call)
    const dictionary = dictionaries[call.query.language]
    if (!dictionary) throw notFound()
    return ok(dictionary)
  },

  /** What people have corrected on the receipts of a merchant; nothing for one that nobody has corrected yet. */
  'GET /api/ocr/iks/:cif/:version': (call) => {
    const company = companyId(call)
    const { cif, version } = call.params
    const known = call.state.receipt_templates.find(
      (one) => one.cif === cif && one.ocr_version === version && one.company_id === company,
    )
    return ok(known?.iks)
  },
  'POST /api/ocr/iks/upload': (call) => {
    const company_id = companyId(call)
    const { iks, cif, ocr_version } = call.fields
    need(call.fields, ['iks', 'cif', 'ocr_version'])
    // The version is not compared, so an upload replaces the merchant's template of whichever
    // version: one remains for each merchant and company.
    const others = call.state.receipt_templates.filter((one) => one.cif !== cif || one.company_id !== company_id)
    call.state.receipt_templates = [...others, { iks, cif, ocr_version, company_id }]
    return ok()
  },

  'GET /sandbox/extraction/:region/dextano/map/defaults': (call) => {
    checkServiceToken(call, 'reading')
    return fieldMap
  },
  'POST /sandbox/extraction/:region/dextano/engine/upload': async (call) => {
    checkServiceToken(call, 'reading')
    const { input, images = [], fields = [] } = call.fields
    const picture = fromDataUrl(input)
    const read = annotation(await recognized(picture.bytes))
    const pages = kept(call, images.length > 0 ? images.map(fromDataUrl) : [picture])
    const values = extracted(read.fullTextAnnotation?.text ?? '')
    // Only the part before the first dot counts: a field `a.b` asks for key `a`. Without fields,
    // no values go back.
    const wanted = Object.keys(values).filter((key) => fields.some((field: string) => field.split('.')[0] === key))
    return {
      ocr: [read],
      dextano: Object.fromEntries(wanted.map((key) => [key, values[key]])),
      resource: stored(pages[0]!.remote_uri),
      images: pages.map((page) => stored(page.remote_uri)),
    }
  },
}

function fromDataUrl(url: unknown): Upload {
  // `data:image/png;base64,AAAA` gives `image/png` and `AAAA`. A missing input becomes the text
  // "undefined", which doesn't match and is refused.
  const [, type, data] = String(url).match(/^data:([\w/]+);base64,(.+)$/s) ?? []
  if (!type || !data) throw invalid({ input: [message.wrong] })
  return { name: 'blob', type, bytes: Buffer.from(data, 'base64') }
}

/** The pictures stay: the expense that follows only names them. */
function kept({ state }: Call, pages: Upload[]) {
  // Each reading leaves one name with page 0, so counting those gives the next number: after
  // `read1-0.jpg` and `read2-0.jpg` come `read3-0.jpg`, `read3-1.jpg`. `picturesNamed` relies on
  // the `read` prefix.
  const turn = 1 + state.pictures.filter((one) => /^read\d+-0/.test(one.name)).length
  return pages.map(({ type, bytes }, page) => {
    const name = `read${turn}-${page}.jpg`
    state.pictures.push({ name, type, bytes })
    return { remote_path: `receipts/${name}`, remote_uri: `/api/pictures/${name}` }
  })
}

/** The extraction service says so in its paths; the phone takes it out for the short one. */
const stored = (uri: string) => uri.replace('/api/', '/api/storage/')
