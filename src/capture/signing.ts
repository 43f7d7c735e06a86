import { activeEnvironment, apiPath } from '../core/config/global'
import { logError } from '../core/logging'
import { apiProvider } from '../core/requests/api_provider'
import { dayjs } from '../ui/dates'

const textOf = (picture: string): string => picture.slice(picture.indexOf(',') + 1)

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
  const { IdDocument } = await apiProvider.sendRequest<{ IdDocument: string }>('POST', apiPath('sign_url'), undefined, {
    jsonDataSource,
  })
  return IdDocument
}

const concatPicture = (page: string, Id: string, isEndOfFile: boolean): Promise<unknown> =>
  apiProvider.sendRequest('POST', apiPath('image_concat_url'), undefined, {
    document: { Id, Base64Data: textOf(page), isEndOfFile },
  })

async function sign([first, ...others]: readonly string[], name: string): Promise<void> {
  if (!first) return
  const id = await startSignPicture(first, name, others.length === 0)
  for (const [index, page] of others.entries()) await concatPicture(page, id, index === others.length - 1)
}

/** The documents that are on their way, by name. */
const underWay = new Map<string, Promise<void>>()

/**
 * Has the pages of a receipt, data URLs, signed as one document. Nobody waits for it: what fails is signed with a later
 * save. While a document is on its way it isn't begun again.
 */
export function signImages(pages: readonly string[], name: string): Promise<void> {
  const signing =
    underWay.get(name) ??
    sign(pages, name)
      .catch((error) => logError(error, 'SIGNING_PICTURE_ERROR'))
      .finally(() => underWay.delete(name))
  underWay.set(name, signing)
  return signing
}
