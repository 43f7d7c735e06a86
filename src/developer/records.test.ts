import { expect, test } from 'vitest'
import { cellOf, filterItems, formatBytes, fuzzyMatch, pickColumns, sortItems } from './records'
import { hideSecrets, parseWithoutSecrets } from './secrets'

const record = (fields: string) => Object.fromEntries(fields.split(' ').map((name) => [name, 1]))

test.each<[string, unknown[], string]>([
  [
    'all preferred fields, and no others',
    [record('x category_id cif status_id status date amount concept name _id')],
    '_id name concept amount date status status_id cif category_id',
  ],
  ['six of the others', [record('a b c d e f g')], 'a b c d e f'],
  ['the preferred first, and others up to six', [record('a name b c _id d e f')], '_id name a b c d'],
  ['none of a list of plain values', ['a'], ''],
  ['none of an empty list', [], ''],
])('columns: %s', (_, items, expected) => {
  expect(pickColumns(items).join(' ')).toBe(expected)
})

test.each<[unknown[], boolean, unknown[]]>([
  [[10, null, 9, undefined], true, [9, 10, null, undefined]],
  [[10, null, 9], false, [10, 9, null]],
  [['item10', 'item2'], true, ['item2', 'item10']],
])('sorts %j, ascending: %s', (values, ascending, expected) => {
  const items = values.map((value) => ({ value }))
  expect(sortItems(items, 'value', ascending).map(({ value }) => value)).toEqual(expected)
  expect(items.map(({ value }) => value)).toEqual(values)
})

test.each([
  ['A-b-C', 'abc', true],
  ['abc', 'ba', false],
  ['abc', 'aa', false],
  ['anything', '', true],
])('"%s" is found by "%s": %s', (text, query, isFound) => {
  expect(fuzzyMatch(text, query)).toBe(isFound)
})

test('a search looks at plain values and lists of them, not into other records', () => {
  const items = [{ a: 12.5 }, { a: ['x', 'y'] }, { a: { b: 'x' } }, { a: null }]
  expect(filterItems(items, 'x,y')).toEqual([items[1]])
  expect(filterItems(items, '2.5')).toEqual([items[0]])
  expect(filterItems(items, 'null')).toEqual([])
})

test('cells are cut after 40 characters', () => {
  expect([undefined, { a: [1] }, 'x'.repeat(40), 'x'.repeat(41)].map(cellOf)).toEqual([
    '',
    '{"a":[1]}',
    'x'.repeat(40),
    `${'x'.repeat(40)}…`,
  ])
})

test('sizes', () => {
  expect([undefined, 0, 1023, 1024, 1024 ** 2].map(formatBytes)).toEqual(['—', '0 B', '1023 B', '1.0 KB', '1.0 MB'])
})

test('whole and broken files keep their secrets, and show what only sounds like one', () => {
  const file = { access_token: 'abc', secret_id: 'abc', card: { pin: 123, tokens: ['abc'] }, code: 'ES', shipping: 'x' }
  const text = JSON.stringify(file)
  expect(parseWithoutSecrets(text)).toEqual({
    access_token: '•••',
    secret_id: '•••',
    card: { pin: '•••', tokens: '•••' },
    code: 'ES',
    shipping: 'x',
  })
  expect(hideSecrets('{"shipping": "x", "password": "a \\"b\\" c", "pin": 123, "token": "ab')).toBe(
    '{"shipping": "x", "password": "•••", "pin": "•••", "token": "•••"',
  )
})
