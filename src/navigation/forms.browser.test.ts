import { beforeAll, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { drawPage } from '../../test/page'
import { currentPage } from '../ui/page'
import '../vistas/partials/one_button_feedback.hbs'
import { initialize } from './events'
import { readForm, showFormProblem } from './forms'
import '.'

beforeAll(initialize)

function show(markup: string): HTMLElement {
  drawPage()
  const form = document.createElement('form')
  form.innerHTML = markup
  currentPage().replaceChildren(form)
  return form
}

const hidden = (name: string, value: string, more = '') =>
  `<div class="field"><input type="hidden" name="${name}" value='${value}' ${more}></div>`

test('a form becomes a record', () => {
  const form = show(`
    <input name="name" value="  Hotel "><input value="without a name"><select name="12.kind" disabled></select>
    ${hidden('custom_fields.7', '[{"id":1}]', 'class="js-json-field"')}${hidden('broken', '[{', 'class="js-json-field"')}
    ${hidden('billable', 'false', 'class="js-custom-checkbox-value"')}${hidden('report_id', '')}${hidden('travel_id', '')}`)
  const record = { name: 'Hotel', 12: { kind: '' }, custom_fields: { 7: [{ id: 1 }] }, broken: '', billable: false }
  expect(readForm(form)).toEqual({ record: { ...record, report_id: '', travel_id: '' } })
  expect(readForm(form, ['broken', 'report_id'])).toEqual({ record: { ...record, report_id: '' } })
})

test.each([
  ['[1]', 'data-min="2"', 'lang-fill-min-fields'],
  ['[1,2]', 'data-max="1"', 'lang-fill-max-fields'],
  ['[]', '', 'lang-fill-mandatory-fields'],
  ['', '', 'lang-fill-mandatory-fields'],
  ['[1]', 'data-min="1" data-max="1"', undefined],
])('a mandatory list of %s with %s: %s', (value, bounds, problem) => {
  const form = show(hidden('people', value, `class="js-json-field mandatory" ${bounds}`))
  expect(readForm(form).problem).toBe(problem)
  expect(form.querySelector('.error-rectangle') !== null).toBe(problem !== undefined)
})

test('whoever is told what is missing gets there, and the mark goes with the first letter', async () => {
  const form = show('<input value="900"><input name="name" class="mandatory"><input name="city" class="mandatory">')
  const { problem } = readForm(form)
  const [amount, name, city] = form.querySelectorAll('input')
  // It is a lot, but may be saved.
  amount?.classList.add('empty')
  await showFormProblem(problem!)
  document.querySelector<HTMLElement>('.mensaje button')?.click()
  await expect.poll(() => document.activeElement).toBe(name)
  await userEvent.keyboard('A')
  expect([name?.ariaInvalid, city?.ariaInvalid]).toEqual([null, 'true'])
})
