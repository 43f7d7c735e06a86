import { beforeAll, expect, test } from 'vitest'
import { drawPage, loadTemplates } from '../../test/page'
import '.'
import type { Alert } from '../core/records/alert'
import { expenseModel } from '../core/state_models'
import { saveJSONInLocalStorage } from '../core/storage'
import { isPageInPageShowing } from '../navigation/panels'
import { currentPage } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import { showAlertsDetailEventHandler } from './alert_details'

const rule = { id: 91, company_id: 11, active: true, alert_type: { name: 'limit', description: 'about' } }
const alert = { active: true, alert_types_company_id: 91, created_at: '2024-03-05 14:30:00', deleted_at: null }
const alerts = [
  {
    ...alert,
    level_id: '2',
    extra_data: { message: { es: '%amount% de %threshold%<i>' }, amount: '120.50', threshold: 0 },
  },
  { ...alert, level_id: 3, alert_level: { id: 3, color: 'red' }, description: 'no key <b>' },
  { ...alert, level_id: 3, alert_level: { id: 3, color: 'orange' }, description: 'key' },
  { ...alert, level_id: 9, deleted_at: '2024-03-06 10:00:00' },
]

beforeAll(async () => {
  drawPage()
  await loadTemplates()
  const company = { id: 11, license: { features: [{ id: 23 }] } }
  saveJSONInLocalStorage({ id: 1, active_company: 11, companies: [company] }, 'current_user')
  saveJSONInLocalStorage([{ ...rule, alert_level: { id: 2, color: 'green' } }], 'alert_types_company')
  const texts = { limit: 'Above the limit', about: 'Too much', key: 'The <b>text</b>' }
  saveJSONInLocalStorage(
    Object.entries(texts).map(([key, value]) => ({ key, value })),
    'dictionary',
  )
})

const badge = () => currentPage().querySelector<HTMLElement>('.alert-badge')

test('the badge counts the live alerts in the colour of the worst, and lists them', async () => {
  loadPartialTemplate('alert_badge', currentPage(), { alerts: [alerts[3]] })
  expect(badge()).toBeNull()
  loadPartialTemplate('alert_badge', currentPage(), { alerts })
  expect(badge()?.textContent?.trim()).toMatch(/^3/)
  expect(badge()?.style.getPropertyValue('--level')).toBe('orange')

  expenseModel.setData(alerts as Alert[], 'alerts')
  await showAlertsDetailEventHandler(badge()!)
  const shown = [...document.querySelectorAll<HTMLElement>('.alert-details')]
  expect(shown.map((one) => one.querySelector('h3')?.style.getPropertyValue('--level'))).toEqual([
    'green',
    'red',
    'orange',
  ])
  expect(shown[0]?.querySelector('h3')?.textContent).toBe('Above the limit')
  expect(shown.map((one) => one.querySelectorAll('p')[1]?.textContent)).toEqual([
    '120,50 de <i>',
    'no key <b>',
    'The text',
  ])
  await showAlertsDetailEventHandler(badge()!)
  expect(isPageInPageShowing()).toBe(false)
})
