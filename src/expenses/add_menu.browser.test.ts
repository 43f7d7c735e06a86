import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { drawPage, loadTemplates } from '../../test/page'
import { settingsRepository } from '../core/settings'
import { loadKeyValues } from '../core/storage'
import { part, showActionBar } from '../ui/page'
import '.'
import { toggleAddMenu } from './add_menu'

beforeAll(async () => {
  await loadKeyValues()
  await loadTemplates()
})
beforeEach(drawPage)

test.each([
  [null, ['expense_without_photo', 'expense_with_photo', 'kilometres']],
  [['expense_with_photo'], ['expense_with_photo']],
])('the ways of making an expense that a company offers: %o', async (offered, shown) => {
  vi.spyOn(settingsRepository, 'getSettings').mockReturnValue(offered)
  await showActionBar('home')
  await toggleAddMenu()
  const bar = part('.menu-add-buttons').getBoundingClientRect()
  expect(bar.left).toBeGreaterThan(0)
  expect(bar.right).toBeLessThanOrEqual(innerWidth)
  const buttons = [...document.querySelectorAll<HTMLElement>('[data-creates]')]
  expect(buttons.filter((button) => button.checkVisibility()).map(({ dataset }) => dataset.creates)).toEqual(shown)
  await toggleAddMenu()
  expect(part('.menu-add').checkVisibility()).toBe(false)
})

test('whoever opens and closes it with the keyboard goes on from there', async () => {
  await showActionBar('home')
  const button = part('[data-footer="add"] .add-button')
  button.focus()
  await toggleAddMenu()
  expect(document.activeElement).toBe(part('.menu-add-close'))
  await toggleAddMenu()
  expect(document.activeElement).toBe(button)
})
