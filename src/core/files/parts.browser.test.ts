import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { openFiles } from '../../../test/pages'
import { namesIn, read, readAll, write } from '../../platform/database'
import { isPart } from '../../platform/divided_files'
import { Store } from '../store'
import { accountFolder, useAccount } from './account'
import { fileSockets } from './damaged_files'
import { file_manager } from './file_manager'

interface Record {
  _id: string
  date: string
  comment?: string
}

/** Newest first, as they are stored. */
const records = (count: number): Record[] =>
  Array.from({ length: count }, (_, index) => ({ _id: `e${index}`, date: String(200_000 - index) }))

const file = () => `${accountFolder()}/tickets.json`
const parts = async () => (await namesIn('files')).filter((name) => name.startsWith(file()) && isPart(name))
const contentOf = (list: unknown) => ({ bytes: new TextEncoder().encode(JSON.stringify(list)) })

/** As after a start: nothing has been read yet. */
function readAnew(): Promise<Record[]> {
  Store.clear()
  return file_manager.readJSONFromFile<Record[]>('tickets')
}

const changeOne = (id: string, comment: string) =>
  file_manager.changeJSONInFile<Record>('tickets', (list) =>
    list.map((one) => (one._id === id ? { ...one, comment } : one)),
  )

let user = 0
const replaceDamaged = vi.fn()

beforeAll(async () => {
  await file_manager.initialize()
  fileSockets.replaceDamagedFile.plug(replaceDamaged)
})
const becomeSomebodyNew = () => useAccount('https://parts.test', `${Date.now()}.${user++}`)
beforeEach(() => {
  vi.restoreAllMocks()
  replaceDamaged.mockClear()
  becomeSomebodyNew()
})

test('a change to one of thousands writes few, and reads none of the others again', async () => {
  await file_manager.writeJSONInFile('tickets', records(5000))
  await file_manager.readJSONFromFile('tickets')
  const [encrypt, decrypt] = [vi.spyOn(crypto.subtle, 'encrypt'), vi.spyOn(crypto.subtle, 'decrypt')]
  await changeOne('e2500', 'lunch')
  expect((await file_manager.readJSONFromFile<Record[]>('tickets'))[2500]).toHaveProperty('comment', 'lunch')
  const whole = JSON.stringify(records(5000)).length
  for (const { mock } of [encrypt, decrypt]) {
    const bytes = mock.calls.reduce((sum, [, , data]) => sum + data.byteLength, 0)
    expect(bytes).toBeLessThan(whole / 10)
  }
})

test('a list that is downloaded again without news is not written', async () => {
  for (const count of [0, 3, 1000]) {
    await file_manager.writeJSONInFile('tickets', records(count))
    const put = vi.spyOn(IDBObjectStore.prototype, 'put')
    await file_manager.writeJSONInFile('tickets', records(count))
    expect(put).not.toHaveBeenCalled()
    await file_manager.writeJSONInFile('tickets', [...records(count), { _id: 'new', date: '0' }])
    expect(put).toHaveBeenCalled()
    put.mockRestore()
  }
})

test('whatever is added, changed, moved and removed, the list is what its changes make of it', async () => {
  let expected = records(900)
  await file_manager.writeJSONInFile('tickets', expected, null)
  let seed = 7
  const random = (below: number) => {
    seed = (seed * 48_271) % 2_147_483_647
    return seed % below
  }
  for (let round = 0; round < 120; round++) {
    const [at, count] = [random(expected.length + 1), random(5) ? 1 : random(400)]
    const added = Array.from({ length: count }, (_, index) => ({ _id: `r${round}.${index}`, date: '1' }))
    const change = [
      (list: Record[]) => list.toSpliced(at, 0, ...added),
      (list: Record[]) => list.toSpliced(at, count),
      (list: Record[]) => list.map((one, index) => (index === at ? { ...one, comment: `${round}` } : one)),
      (list: Record[]) => [...list.slice(at), ...list.slice(0, at)],
    ][random(4)]!
    expected = change(expected)
    await file_manager.changeJSONInFile('tickets', change, null)
    if (round % 10 === 0) expect(await readAnew()).toEqual(expected)
  }
  expect(await readAnew()).toEqual(expected)
  expect((await parts()).length).toBeLessThan(2 + expected.length / 50)
})

test('who is given a list can take records out of it, and nobody else misses them; the records are for all', async () => {
  for (const count of [3, 1000]) {
    await file_manager.writeJSONInFile('tickets', records(count))
    const list = await file_manager.readJSONFromFile<Record[]>('tickets')
    expect(() => Object.assign(list[0]!, { comment: 'for nobody' })).toThrow(TypeError)
    list.length = 0
    expect(await file_manager.readJSONFromFile('tickets')).toEqual(records(count))
  }
})

test('a change that the phone has no room for changes nothing', async () => {
  await file_manager.writeJSONInFile('tickets', records(1000))
  const { put } = IDBObjectStore.prototype
  for (const failing of [1, 2, 3]) {
    let writes = 0
    const disk = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (
      this: IDBObjectStore,
      ...record
    ) {
      writes += 1
      if (writes === failing) throw new DOMException('The disk is full', 'QuotaExceededError')
      return put.apply(this, record)
    })
    const change = (list: Record[]) => list.map((one, index) => (index % 600 === 0 ? { ...one, comment: 'new' } : one))
    await expect(file_manager.changeJSONInFile('tickets', change)).rejects.toThrow('full')
    disk.mockRestore()
    expect(await readAnew()).toEqual(records(1000))
  }
})

test('two pages that change the same long list lose nothing', async () => {
  await file_manager.writeJSONInFile('tickets', records(1000))
  const other = await openFiles()
  const ids = Array.from({ length: 40 }, (_, index) => `e${index * 25}`)
  const add = (_id: string, index: number) =>
    (index % 2 ? file_manager : other.files).changeJSONInFile<Record>('tickets', (list) => [
      ...list.map((one) => (one._id === _id ? { ...one, comment: _id } : one)),
      { _id: `new ${_id}`, date: '0' },
    ])
  await Promise.all(ids.map(add))
  for (const { readJSONFromFile } of [file_manager, other.files]) {
    const list = await readJSONFromFile<Record[]>('tickets')
    expect(list).toHaveLength(1040)
    expect(list.filter(({ comment }) => comment).map(({ _id }) => _id)).toEqual(ids)
  }
  other.kill()
})

test('the list of an older version is taken over, also by an app that is killed meanwhile', async () => {
  const old = records(3000)
  for (let run = 0; run < 12; run++) {
    becomeSomebodyNew()
    await write('files', [[file(), contentOf(old)]])
    const other = await openFiles()
    const added = { _id: `${run}`, date: '0' }
    other.files.changeJSONInFile('tickets', (list) => [...list, added])
    await new Promise((resolve) => setTimeout(resolve, run * 4))
    other.kill()
    const list = await readAnew()
    expect(list).toEqual(list.length === 3000 ? old : [...old, added])
    expect((await parts()).length > 0).toBe(list.length > 3000)
    await changeOne('e5', `${run}`)
    expect((await readAnew()).filter(({ comment }) => comment)).toHaveLength(1)
  }
})

test('an older version takes a list in parts for none, and what it writes in its place counts', async () => {
  await file_manager.writeJSONInFile('tickets', records(1000))
  // A damaged file it would set aside.
  await expect(read('files', file())).rejects.toThrow(TypeError)
  await write('files', [[file(), contentOf(records(600))]])
  expect(await file_manager.readJSONFromFile('tickets')).toEqual(records(600))
  await file_manager.changeJSONInFile('tickets', (list) => list.slice(0, 10))
  expect(await parts()).toEqual([])
  expect(await readAnew()).toEqual(records(10))
})

test.each<[string, (name: string) => Promise<unknown>]>([
  ['broken', (name) => write('files', [[name, { bytes: new TextEncoder().encode('[{"_id"') }]])],
  ['lost', (name) => write('files', [[name, undefined]])],
])('a part that is %s takes only its own records with it, whichever it is', async (_what, damage) => {
  await file_manager.writeJSONInFile('tickets', records(1000))
  const before = await parts()
  expect(before.length).toBeGreaterThan(3)
  let left = 1000
  for (const [index, name] of before.entries()) {
    await damage(name)
    const list = await readAnew()
    expect(replaceDamaged).toHaveBeenCalledTimes(index + 1)
    expect(list.length).toBeLessThan(left)
    expect(left - list.length).toBeLessThanOrEqual(250)
    left = list.length
    // Nobody hears of it twice.
    expect(await readAnew()).toEqual(list)
    expect(replaceDamaged).toHaveBeenCalledTimes(index + 1)
  }
  expect(left).toBe(0)
  const kept = (await readAll('files')).filter(([name]) => name.startsWith(`${file()}.damaged.`))
  expect(kept).toHaveLength(_what === 'lost' ? 0 : before.length)
  await file_manager.writeJSONInFile('tickets', records(1000))
  expect(await readAnew()).toEqual(records(1000))
})
