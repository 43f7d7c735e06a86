import { expect, test } from 'vitest'
import { unmask } from './host_mask'

const mask = 'eighteen-long-mask'
const masked = (clear: string, at: number) => {
  const text = btoa(`${clear}42`)
  return text.slice(0, at) + btoa(mask) + text.slice(at)
}

test.each([
  ['in front', masked('client-7', 0), 'client-7'],
  ['inside', masked('client-7', 5), 'client-7'],
  ['not at all', btoa('client-742'), 'client-7'],
])('a client id with the mask %s', (_, value, clear) => {
  expect(unmask(value, mask)).toBe(clear)
})
