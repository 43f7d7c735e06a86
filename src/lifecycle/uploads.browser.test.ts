import { expect, test } from 'vitest'
import { useAccount } from '../core/files/account'
import { keyValues } from '../core/storage'
import { inTurnToSend } from './uploads'

test('what somebody has left behind on a slow line holds up nobody, and nothing more of it begins', async () => {
  const order: string[] = []
  const send = (name: string, until?: Promise<unknown>) =>
    inTurnToSend(async () => {
      order.push(name)
      await until
    })
  let answer = (): void => undefined
  const slow = new Promise<void>((resolve) => {
    answer = resolve
  })
  keyValues.setItem('token', 'token')
  useAccount('https://api.test', 1, 'ana@company.test')
  const own = [send('first', slow), send('second')]
  await expect.poll(() => order).toEqual(['first'])
  useAccount('https://api.test', 2, 'eva@company.test')
  await send('of the next person')
  answer()
  const outcomes = await Promise.allSettled(own)
  expect(outcomes.map(({ status }) => status)).toEqual(['fulfilled', 'rejected'])
  expect(order).toEqual(['first', 'of the next person'])
})
