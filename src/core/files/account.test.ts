import { beforeEach, expect, test } from 'vitest'
import { keyValues } from '../storage'
import { accountFolder, useAccount } from './account'

const ana = ['https://api.test', 7, 'ana@company.test'] as const

const folderOf = (...account: Parameters<typeof useAccount>) => {
  useAccount(...account)
  return accountFolder()
}

beforeEach(() => {
  for (const key of keyValues.keys()) keyValues.removeItem(key)
})

test.each<[string, Parameters<typeof useAccount>, isHers: boolean]>([
  ['the same account under a new address', ['https://api.test', 7, 'ana.lopez@company.test'], true],
  ['an account that has moved to another host', ['https://new.test', 7, 'Ana@company.test'], true],
  ['somebody else on the same host', ['https://api.test', 8, 'eva@company.test'], false],
  ['whoever has got her address on the same host', ['https://api.test', 8, 'ana@company.test'], false],
  ['somebody with her number on another host', ['https://new.test', 7, 'eva@company.test'], false],
  ['somebody on another host whose address nobody knows', ['https://new.test', 7, ''], false],
])('%s: the files of the first one are theirs, or not', (_, account, isHers) => {
  const hers = folderOf(...ana)
  expect(folderOf(...account) === hers).toBe(isHers)
})

test('an address that has passed to a colleague no longer leads to the files of who had it before', () => {
  const hers = folderOf(...ana)
  const colleagues = folderOf('https://api.test', 8, 'ana@company.test')
  expect(folderOf('https://new.test', 8, 'ana@company.test')).toBe(colleagues)
  expect(folderOf(...ana)).toBe(hers)
})

test('who gets the number of an account that has moved gets a folder of their own', () => {
  const hers = folderOf(...ana)
  useAccount('https://new.test', 7, 'ana@company.test')
  expect(folderOf('https://api.test', 7, 'eva@company.test')).not.toBe(hers)
})
