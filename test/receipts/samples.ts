import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { OcrEngineResult } from '../../src/ocr/engine/engine'

export interface Sample {
  title: string
  /** By field, each reading that is right; an empty text where the receipt has none. */
  expected: Record<string, string[]>
  text: string
}

/** The receipts of this folder's text files, as they are printed, each with what a person reads on it. */
export function samples(): Sample[] {
  const files = readdirSync(import.meta.dirname).filter((name) => name.endsWith('.txt'))
  return files.flatMap((name) =>
    readFileSync(join(import.meta.dirname, name), 'utf8')
      .split(/^=== /m)
      .slice(1)
      .map(toSample),
  )
}

function toSample(entry: string): Sample {
  const [head = '', text = ''] = entry.split(/^---\n/m)
  const [title = '', ...lines] = head.trim().split('\n')
  const fields = lines.map((line) => {
    const [, name = '', value = ''] = line.match(/^(\w+): ?(.*)$/) ?? []
    return [name, value.split(/ ?\| ?/)] as const
  })
  return { title, expected: Object.fromEntries(fields), text: text.trimEnd() }
}

/** What was read, written as the samples write it. */
export const fieldsOf = (read: OcrEngineResult): Record<string, string> => ({
  name: read.business_name[0] ?? '',
  cif: (read.cif.find(({ info }) => info?.valid) ?? read.cif[0])?.value ?? '',
  number: read.ticket_num[0] ?? '',
  date: read.date[0]?.split('/').reverse().join('-') ?? '',
  time: read.hour[0] ?? '',
  amount: read.amount[0]?.toFixed(2) ?? '',
  taxes: read.taxes
    .map((rate, index) => ({ rate, base: read.bases[index]! }))
    .sort((one, other) => one.rate - other.rate)
    .map(({ rate, base }) => `${rate} on ${base.toFixed(2)}`)
    .join(', '),
})

const letters = (text: string) =>
  text
    .normalize('NFD')
    .replace(/[^\p{L}\d]/gu, '')
    .toLowerCase()

/** Of a name only the letters count. */
export const isRight = (field: string, read: string, expected: string[]): boolean =>
  expected.some((value) => (field === 'name' ? letters(value) === letters(read) : value === read))
