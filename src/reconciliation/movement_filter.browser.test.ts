import { beforeAll, expect, test, vi } from 'vitest'
import { drawPage, loadTemplates } from '../../test/page'
import { addToController } from '../core/registry'
import { dayjs } from '../ui/dates'
import { part } from '../ui/page'
import { fillPanel } from './movement_filter_panel'
import '.'
import '../navigation'
import { initialize } from '../navigation/events'

const openList = vi.fn(async () => true)

beforeAll(async () => {
  await loadTemplates()
  addToController({ conciliationMovements: openList })
  drawPage()
  initialize()
})

test('a filter takes amounts with a comma, and one that ends today goes on with the days', async () => {
  await fillPanel({ filter: {} })
  const panel = part('.page-in-page')
  const field = (name: string) => panel.querySelector<HTMLInputElement>(`[name="${name}"]`)!
  const today = dayjs().format('YYYY-MM-DD')
  expect(field('date_to').value).toBe(today)
  field('amount_from').value = '12,5'
  field('amount_to').value = '1.234,50'
  panel.querySelector<HTMLElement>('.js-action-button')!.click()
  const date_from = dayjs().subtract(1, 'year').format('YYYY-MM-DD')
  const filter = { date_from, amount_from: 12.5, amount_to: 1234.5 }
  await vi.waitFor(() => expect(openList).toHaveBeenCalledWith(undefined, { filter }))
})
