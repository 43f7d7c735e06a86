import { expect, test } from 'vitest'
import { drawPage, loadTemplates } from '../../test/page'
import { startSession } from '../../test/session'
import { file_manager } from '../core/files/file_manager'
import type { AdvancePayment } from '../core/records/advance_payment'
import type { Report } from '../core/records/report'
import { saveJSONInLocalStorage } from '../core/storage'
import { initialize } from '../navigation/events'
import { readForm } from '../navigation/forms'
import { currentPage } from '../ui/page'
import { renderTemplate } from '../ui/templates'
import { advanceField } from './advance_field'
import '../navigation'
import '../session'
import '../fields'
import '.'

const advance = (id: number, name: string, ...reports: string[]) => ({
  _id: `a${id}`,
  id,
  name,
  reports: reports.map((_id) => ({ _id })),
})

test('a report joins an advance that no other has, and can leave it', async () => {
  await loadTemplates()
  initialize()
  startSession()
  drawPage()
  saveJSONInLocalStorage({ id: 1, active_company: 11, companies: [{ id: 11 }] }, 'current_user')
  await file_manager.initialize()
  const advances = [
    advance(1, 'b'),
    advance(2, 'taken', 'other'),
    advance(3, 'own', 'r1'),
    advance(4, 'A'),
    advance(5, 'a'),
  ]
  await file_manager.writeJSONInFile('advance_payments', advances, null)
  const selected_advance_payment = advances[2] as unknown as AdvancePayment
  const report: Partial<Report> = { _id: 'r1', advance_payment_id: 3 }
  const field = { ...advanceField({ report, selected_advance_payment }), name: 'advance_payment_id' }
  currentPage().innerHTML = `<div data-form="report_data">
    ${renderTemplate('choice_field', { ...field, ruta: 'selectAdvancePayment', prompt: 'lang-select' })}</div>`

  const offer = async () => {
    currentPage().querySelector<HTMLElement>('.field-choice')!.click()
    const offered = () => [...document.querySelectorAll<HTMLElement>('[data-page-in-page] [role="option"]')]
    await expect.poll(offered).not.toHaveLength(0)
    return offered()
  }
  const chosen = () => readForm(currentPage()).record.advance_payment_id
  const rows = await offer()
  expect(rows.map((row) => [row.textContent.trim(), row.ariaChecked])).toEqual([
    ['A', 'false'],
    ['a', 'false'],
    ['b', 'false'],
    ['own', 'true'],
  ])
  rows[3]!.click()
  await expect.poll(chosen).toBe('')
  ;(await offer())[1]!.click()
  await expect.poll(chosen).toBe('5')

  const several = { key: 'report_ids', multiple: true }
  saveJSONInLocalStorage([{ id: 5, fields: {}, entity_company_fields: [{ fields: [several] }] }], 'entities')
  expect(await offer()).toHaveLength(5)
})
