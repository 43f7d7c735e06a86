import { beforeAll, expect, test } from 'vitest'
import { drawPage } from '../../../test/page'
import { features } from '../../core/features'
import { saveJSONInLocalStorage } from '../../core/storage'
import { markField } from '../../navigation/forms'
import { currentPage } from '../../ui/page'
import { evaluateAmountWarning } from './amount_warning'

beforeAll(() => {
  drawPage()
  const texts = { 'lang-total-amount': 'Total', 'lang-amount': 'Amount', 'lang-amount-rate': 'In euros' }
  saveJSONInLocalStorage(
    Object.entries(texts).map(([key, value]) => ({ key, value })),
    'dictionary',
  )
  const license = { features: [{ id: features.FEATURE_MULTI_CURRENCY }] }
  saveJSONInLocalStorage({ id: 1, active_company: 11, companies: [{ id: 11, license }] }, 'current_user')
})

const draw = (amount: string, limit: string, isForeign: boolean) => {
  const warning = `data-max-warning="${limit}" data-max-warning-msg="Over ####, ####"`
  currentPage().innerHTML = `<input name="type_id" value="0">
    <label for="${isForeign ? 'rate_amount' : 'amount'}"></label>
    <input id="${isForeign ? 'rate_amount' : 'amount'}" class="mandatory" value="${amount}" ${warning}>
    <div id="rates-row" class="${isForeign ? '' : 'display-n'}"><label for="${isForeign ? 'amount' : 'rate_amount'}"></label>
    <input id="${isForeign ? 'amount' : 'rate_amount'}" value="${amount}"></div>`
}
const labels = () => [...currentPage().querySelectorAll('label')].map(({ textContent }) => textContent)

test('an amount that is missing stays marked', () => {
  draw('', '100', true)
  const [paid, converted] = currentPage().querySelectorAll<HTMLInputElement>('.mandatory, #amount')
  converted!.value = '0.00'
  markField(paid!)
  evaluateAmountWarning()
  expect(paid!.classList).toContain('empty')
})

test.each([
  ['100', '100', false, ['Total *', '']],
  ['100.01', '100', false, ['Over 100, ####', '']],
  ['100.5', '100.9', false, ['Over 100,90, ####', '']],
  ['90', '100', true, ['Total *', 'In euros']],
  ['110', '100', true, ['Total *', 'Over 100, ####']],
])('%s with a limit of %s (paid abroad: %s) reads %j', (amount, limit, isForeign, expected) => {
  draw(amount, limit, isForeign)
  evaluateAmountWarning()
  expect(labels()).toEqual(expected)
  expect(currentPage().querySelector('#amount')?.classList.contains('empty')).toBe(expected.join().includes('Over'))
})

test('a warning goes with the amount that it was for', () => {
  draw('110', '100', false)
  evaluateAmountWarning()
  currentPage().querySelector<HTMLInputElement>('#amount')!.value = ''
  evaluateAmountWarning()
  expect(labels()).toEqual(['Total *', ''])
})
