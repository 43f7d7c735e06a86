import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { failed } from '../../test/failed'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import { apiProvider } from '../core/requests/api_provider'
import { changeSession } from '../core/session_at_work'
import { inTurnToSend } from '../lifecycle/uploads'
import { isSigned } from './signing'
import { noteUnsigned, signReceipt, signWaiting } from './unsigned_receipts'

vi.spyOn(console, 'error').mockReturnValue()
const send = vi.spyOn(apiProvider, 'sendRequest')
const [SIGN, APPEND] = ['/api/sign/signPicture', '/api/sign/concatImage']

/** The service; `failAt` throws what goes wrong with a request, before it has any effect. */
let documents: string[]
let asked: string[]
let failAt: (path: string) => void
send.mockImplementation(async (_method, path, _headers, data) => {
  asked.push(path)
  failAt(path)
  if (path.includes('isPictureSigned')) {
    if (!documents.includes(path.slice(path.lastIndexOf('/') + 1))) throw failed(404)
  } else if (path === SIGN) {
    const { Document } = (data as { jsonDataSource: { Document: { FullName: string; isEndOfFile: boolean } } })
      .jsonDataSource
    if (Document.isEndOfFile) documents.push(Document.FullName)
    return { IdDocument: Document.FullName }
  } else {
    const { Id, isEndOfFile } = (data as { document: { Id: string; isEndOfFile: boolean } }).document
    if (isEndOfFile) documents.push(Id)
  }
  return {}
})

let names: string[]
beforeAll(() => file_manager.initialize())
beforeEach(async () => {
  documents = []
  asked = []
  failAt = () => undefined
  const receipt = `zelvanto_11_1_${Date.now()}`
  names = [0, 1, 2].map((page) => `${receipt}_${page}.jpg`)
  for (const name of names) await file_manager.saveImageOnLocalFS(name, new Blob([name], { type: 'image/jpeg' }))
  await file_manager.writeJSONInFile('unsigned-receipts', [])
})

/** As an upload does. */
async function upload(): Promise<void> {
  await noteUnsigned([urls()])
  await signReceipt(urls())
}

const waiting = () => readList('unsigned-receipts')
const urls = () => names.map((name) => `file:///${name}`)
const document = () => names[0]!.replace('.jpg', '.pdf')

test.each([
  ['the line is dead', '', failed(0)],
  ['the token has expired', '', false],
  ['the line dies between two pages', APPEND, failed(0)],
  ['its session ends', SIGN, undefined],
])(
  'a receipt that can not be signed because %s is signed later, and only then counts as signed',
  async (_what, where, failure) => {
    failAt = (path) => {
      if (!path.includes(where)) return
      if (failure === undefined) changeSession()
      throw failure
    }
    await upload()
    expect([await waiting(), documents, isSigned(urls()[0])]).toEqual([[expect.anything()], [], false])
    failAt = () => undefined
    await signWaiting()
    expect([await waiting(), documents, isSigned(urls()[0])]).toEqual([[], [document()], true])
  },
)

test('what is signed, refused for good or no longer on the phone is asked for no more', async () => {
  documents = [document()]
  await upload()
  expect([await waiting(), asked.length]).toEqual([[], 1])
  documents = []
  failAt = (path) => {
    if (path === SIGN) throw failed(422)
  }
  await upload()
  expect(await waiting()).toEqual([])
  failAt = () => undefined
  await file_manager.deleteLocalImage(names[1]!)
  await upload()
  expect([await waiting(), documents]).toEqual([[], []])
})

test('an expense that goes up has the line for itself', async () => {
  let isSent = false
  failAt = () => {
    if (!isSent) throw new Error('Too early')
  }
  const { end } = await inTurnToSend(async () => {
    const signing = upload()
    await new Promise((resolve) => setTimeout(resolve, 100))
    isSent = true
    return { end: signing }
  })
  await end
  expect(documents).toEqual([document()])
})
