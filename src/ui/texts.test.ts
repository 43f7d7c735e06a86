import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

const folder = new URL('../../public/lang/', import.meta.url)
const read = (file: string) => JSON.parse(readFileSync(new URL(file, folder), 'utf8'))

const languages: { code: string }[] = read('available_lang.json')

// What a translation must keep: placeholders, markup, and blanks at the ends, where a text is joined to the next.
const fixedParts = (value: string) => (value.match(/\{\w+\}|%[a-z]+%?|<[^>]+>|^\s|\s$/g) ?? []).sort()

const outline = (code: string) =>
  read(`lang_${code}.json`)
    .map(({ key, value }: { key: string; value: string }) => [key, ...fixedParts(value)].join(' '))
    .sort()

test('the list names exactly the languages that have a file', () => {
  const files = languages.map(({ code }) => `lang_${code}.json`)
  expect(readdirSync(folder).sort()).toEqual(['available_lang.json', ...files].sort())
})

test('the type of the keys names those that have a text: `npm run format` writes it', () => {
  const typed = readFileSync(new URL('../core/text_keys.ts', import.meta.url), 'utf8').matchAll(/'(.+)'/g)
  expect([...typed].map(([, key]) => key)).toEqual(read('lang_en.json').map(({ key }: { key: string }) => key))
})

const translations = languages.filter(({ code }) => code !== 'en')

test.each(translations)('$code has the keys, placeholders and markup of English', ({ code }) => {
  expect(outline(code)).toEqual(outline('en'))
})
