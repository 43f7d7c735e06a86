import { beforeAll, expect, test } from 'vitest'
import { drawPage, loadTemplates } from '../../test/page'
import type { Comparison } from '../core/records/reconciliation'
import { saveJSONInLocalStorage } from '../core/storage'
import { currentPage } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import '.'
import { getMatchesDataTable } from './matches_table'

beforeAll(loadTemplates)

test('the table sets each field of movements and expenses side by side, whatever their texts hold', () => {
  const texts = { 'lang-movement-initial': 'M', 'lang-expense-initial': 'E' }
  saveJSONInLocalStorage(
    Object.entries(texts).map(([key, value]) => ({ key, value })),
    'dictionary',
  )
  const entry = (diff: number, movements: unknown[], expenses: unknown[]) => ({
    diff,
    errors: [],
    insideTolerance: false,
    movements,
    expenses,
  })
  const inDollars = { original_amount: 100, original_currency_code: 'USD' }
  const comparison = {
    movements: [
      { description: '<b>Hotel</b>', currency_code: 'EUR', currency_conversion: inDollars },
      { currency_code: 'USD', currency_conversion: inDollars },
    ],
    expenses: [{ currency: 'MXN', rate_amount: '1999.5' }],
    diffs: {
      amount: entry(12.345, [91.5, 0], [-4.1]),
      date: entry(0, ['2024-03-07 10:00:00', '2024-03-07'], [null]),
      card_id: entry(1, ['<img src=x> 4821', 402], [null]),
    },
  } as unknown as Comparison
  drawPage()
  loadPartialTemplate('expenses_movements_matches_table', currentPage(), { matches: getMatchesDataTable(comparison) })
  const rows = [...currentPage().querySelectorAll('tbody tr')].map((row) =>
    [...row.children].map((cell) => cell.textContent?.trim().replace(/\s+/g, ' ')),
  )
  expect(rows).toEqual([
    ['M#0: <b>Hotel</b>', '91,50 € 100,00 USD', '07 Mar', '<img src=x> 4821'],
    ['M#1', '0,00 €', '07 Mar', '402'],
    ['E#0', '-4,10 € 1999,50 MXN', '', ''],
  ])
  expect([...currentPage().querySelectorAll('tfoot td')].map((cell) => cell.className)).toEqual([
    '',
    'error',
    'success',
    'error',
  ])
})
