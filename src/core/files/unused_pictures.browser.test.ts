import { beforeAll, beforeEach, expect, test } from 'vitest'
import { namesIn, write } from '../../platform/database'
import { saveJSONInLocalStorage } from '../storage'
import { useAccount } from './account'
import { file_manager } from './file_manager'
import { deleteUnusedPictures } from './unused_pictures'

const bytes = new Uint8Array([1])
const picture = (time: number | string) => `zelvanto_11_101_${time}.jpg`
const pictures = async () => (await namesIn('files')).filter((name) => name.startsWith('zelvanto_'))

/** From an earlier running of the app: this page has not touched them. */
const leave = (...names: string[]) =>
  write(
    'files',
    names.map((name) => [name, { bytes, type: 'image/jpeg' }]),
  )

beforeAll(() => file_manager.initialize())
// The tests before have left theirs.
beforeEach(async () => {
  await write(
    'files',
    (await namesIn('files')).map((name) => [name, undefined]),
  )
  saveJSONInLocalStorage(null, 'delegatee_data')
})

test('a photo stays as long as any list of anybody on the phone names it', async () => {
  const kept = [1, '2_0', '2_1', 3, 4, 5].map(picture)
  await leave(...kept, picture(6), picture('7_0'), 'zelvanto_11_101_8.pdf')
  useAccount('https://api.test', 1, 'lucia@test')
  await file_manager.writeJSONInFile('tickets', [
    { _id: 'a', local_path: `file:///${picture(1)}` },
    // Its other page has gone from the record; the receipt is still the same.
    { _id: 'b', images: [{ local_path: `file:///${picture('2_0')}` }], unsync: true },
  ])
  await file_manager.writeJSONInFile('sent-expenses', [{ _id: 'c', expense: { ocr: { local_path: picture(3) } } }])
  saveJSONInLocalStorage({ delegation_company: 11, delegator_id: 9 }, 'delegatee_data')
  await file_manager.writeJSONInFile('tickets', [{ _id: 'd', local_path: picture(4) }])
  saveJSONInLocalStorage(null, 'delegatee_data')
  useAccount('https://other.test', 2, 'marcos@test')
  await file_manager.writeJSONInFile('tickets', [{ _id: 'e', local_path: picture(5) }])
  await deleteUnusedPictures()
  expect(await pictures()).toEqual([...kept, 'zelvanto_11_101_8.pdf'].sort())
})

test('a photo stays that this page has taken or shown, and one that another page holds', async () => {
  await file_manager.saveImageOnLocalFS(picture(10), new Blob([bytes]))
  await leave(picture(11), picture(12), picture(13))
  await file_manager.readFile(picture(11))
  // Another page is another client of the same locks.
  const other = document.body.appendChild(document.createElement('iframe'))
  const holds = new Promise<void>((held) => {
    other.contentWindow!.navigator.locks.request(`held ${picture(12)}`, { mode: 'shared' }, () => {
      held()
      return new Promise(() => undefined)
    })
  })
  await holds
  await deleteUnusedPictures()
  expect(await pictures()).toEqual([10, 11, 12].map(picture))
  other.remove()
  await expect
    .poll(async () => {
      await deleteUnusedPictures()
      return pictures()
    })
    .toEqual([10, 11].map(picture))
})

test.each([
  ['has been set aside', 'account/tickets.json.damaged.1', { bytes }],
  ['can not be read', 'account/tickets.json', undefined],
])('all photos stay when a list %s', async (_what, name, content) => {
  await leave(picture(20))
  if (content) await write('files', [[name, content]])
  else await writeUnreadable(name)
  await deleteUnusedPictures()
  expect(await pictures()).toEqual([picture(20)])
})

/** Sealed with a key that the phone has lost. */
async function writeUnreadable(name: string): Promise<void> {
  const request = indexedDB.open('app')
  await new Promise((resolve) => {
    request.onsuccess = resolve
  })
  const change = request.result.transaction('files', 'readwrite')
  change.objectStore('files').put({ iv: new Uint8Array(12), bytes: new Uint8Array(40) }, name)
  await new Promise((resolve) => {
    change.oncomplete = resolve
  })
  request.result.close()
}
