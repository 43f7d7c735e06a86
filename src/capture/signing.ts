import { activeEnvironment, apiPath } from '../core/config/global'
import { apiProvider } from '../core/requests/api_provider'
import { dayjs } from '../ui/dates'

const textOf = (picture: string): string => picture.slice(picture.indexOf(',') + 1)

/** As nobody waits for it, a page may take as long as one that is read. */
const send = <T>(uri: 'sign_url' | 'image_concat_url', data: unknown): Promise<T> =>
  apiProvider.sendRequest('POST', apiPath(uri), undefined, data, activeEnvironment().ocr_timeout)

/** Begins a document with its first page, and gives its id. */
async function startSignPicture(page: string, name: string, isOnlyPage: boolean): Promise<string> {
  const Document = {
    Id: null,
    Base64Data: textOf(page),
    Content: null,
    FullName: name,
    WidthResolution: 0,
    HeightResolution: 0,
    isEndOfFile: isOnlyPage,
    ErrorCode: 0,
    ErrorMessage: null,
  }
  const DocType = `${activeEnvironment().zc_doc_type ?? ''}${dayjs().year()}`
  const jsonDataSource = { Device: { Type: 0, Id: '123456' }, Document, DocType, Pares: [] }
  const { IdDocument } = await send<{ IdDocument: string }>('sign_url', { jsonDataSource })
  return IdDocument
}

const concatPicture = (page: string, Id: string, isEndOfFile: boolean): Promise<unknown> =>
  send('image_concat_url', { document: { Id, Base64Data: textOf(page), isEndOfFile } })

async function sign([first, ...others]: readonly string[], name: string): Promise<void> {
  if (!first) return
  const id = await startSignPicture(first, name, others.length === 0)
  for (const [index, page] of others.entries()) await concatPicture(page, id, index === others.length - 1)
  signed.add(name)
}

/** The documents that the service has, as far as this page has heard, by name. */
const signed = new Set<string>()
export const noteSigned = (name: string): unknown => signed.add(name)

/** Those that are on their way. */
const underWay = new Map<string, Promise<void>>()

/** Has the pages of a receipt, data URLs, signed as one document. While it is on its way it isn't begun again. */
export function signImages(pages: readonly string[], name: string): Promise<void> {
  const signing = underWay.get(name) ?? sign(pages, name).finally(() => underWay.delete(name))
  underWay.set(name, signing)
  return signing
}

export const nameOf = (picture: string): string => picture.slice(picture.lastIndexOf('/') + 1)

/** The document of a receipt has the name of its first picture. */
export const documentOf = (picture: string): string => `${nameOf(picture).split('.')[0]}.pdf`

/** Whether the picture of an expense is known to be signed. */
export const isSigned = (picture?: string | null): boolean => Boolean(picture && signed.has(documentOf(picture)))
