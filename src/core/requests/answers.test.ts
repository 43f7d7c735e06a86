import { expect, test } from 'vitest'
import { dataOf, failureOf } from './answers'
import { RequestFailure } from './http'

const request = { method: 'GET', url: 'https://api.test/api/me' }
const refusal = { status: 'error', data: { message: 'No' } }
const answered = { status: 422, statusText: '', headers: {}, url: request.url, data: refusal }

test.each([
  ['a refusal', new RequestFailure(request, answered), 422, refusal],
  ['no answer', new RequestFailure(request), 0, undefined],
  ['an answer that says no', refusal, 200, refusal],
  ['the end of a delegated session', 'delegatedLogout', undefined, undefined],
  ['a refusal already dealt with', false, undefined, undefined],
  ["a mistake of the app's own", new TypeError('x is undefined'), undefined, undefined],
])('%s is told by its status', (_, error, status, answer) => {
  const failure = failureOf(error)
  expect([failure.status, failure.answer]).toEqual([status, answer])
})

test('an answer without success has no data', () => {
  expect(dataOf({ status: 'ok', data: [1] })).toEqual([1])
  expect(() => dataOf(refusal)).toThrow()
})
