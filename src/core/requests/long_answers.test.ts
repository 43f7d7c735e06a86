import { expect, test } from 'vitest'
import { readListBitByBit } from './long_answers'

const records = (like: object) => Array.from({ length: 3000 }, (_, id) => ({ _id: `e${id}`, name: 'Café €', ...like }))
const list = (like: object, more = {}) => JSON.stringify({ status: 'ok', data: records(like), ...more })

test.each<[string, string]>([
  ['simple records', list({ amount: 5 })],
  [
    'records that hold others like them',
    list({ alerts: [{ _id: 'a' }, { _id: 'b', parts: [{ _id: 'c' }, { _id: 'd' }] }] }),
  ],
  ['texts that look like the next record', list({ comments: 'she wrote {"a":{},{"_id":1},{"_id":"2"}]' })],
  ['more behind the list', list({}, { data_before: [{ _id: 'x' }, { _id: 'y' }], message: '}]' })],
  ['a list that lies elsewhere', JSON.stringify({ meta: { data: records({}) }, data: [] })],
  ['no list', JSON.stringify('"data":[{'.repeat(50_000))],
  ['a short list', '{"data":[{"_id":"e1"}]}'],
  ['nothing', ''],
  ['an answer that is cut short', list({ amount: 5 }).slice(0, -9)],
  ['a page', '<p>Log in</p>'.repeat(50_000)],
])('%s are read as they would be in one go', async (_what, text) => {
  const [data, rest] = await readListBitByBit(new Response(text))
  let whole: unknown
  try {
    whole = JSON.parse(text)
  } catch {
    expect(text.startsWith(rest.slice(0, 5))).toBe(true)
  }
  expect(data).toEqual(whole)
})
