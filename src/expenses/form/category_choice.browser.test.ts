import { expect, test } from 'vitest'
import { drawPage, loadTemplates } from '../../../test/page'
import { startSession } from '../../../test/session'
import { file_manager } from '../../core/files/file_manager'
import { isPageInPageShowing } from '../../navigation/panels'
import { select_category_pip, selectCategoryEventHandler, selectParentCategoryEventHandler } from './category_choice'
import '../../masterdata'
import '../../session'
import '..'

const marked = (pane: string) =>
  [...document.querySelectorAll<HTMLElement>(`.js-${pane}-container .selected`)].map(({ dataset }) => dataset.value)

test('the sheet over a form shows the way to the chosen category, and closes with a choice', async () => {
  await loadTemplates()
  startSession()
  drawPage()
  await file_manager.initialize()
  const category = { icon: 'icon-help', name: '', parent: null }
  const children = [102, 103].map((id) => ({ ...category, id, parent: 1 }))
  await file_manager.writeJSONInFile(
    'categories',
    [
      { ...category, id: 1, children },
      { ...category, id: 2 },
    ],
    null,
  )

  await select_category_pip('102')
  expect(marked('left')).toEqual(['1'])
  await selectParentCategoryEventHandler(document.querySelector<HTMLElement>('.js-ticket-type-parent')!)
  expect(marked('right')).toEqual(['102'])

  await selectCategoryEventHandler(document.querySelector<HTMLElement>('.js-right-container .js-ticket-type')!)
  await expect.poll(isPageInPageShowing).toBe(false)
})
