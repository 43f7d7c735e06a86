import { expect, test } from 'vitest'
import { drawPage, loadTemplates } from '../../test/page'
import { register } from '../core/registry'
import { applyPermissions } from './grants'

test('the buttons that reconcile leave for who may not, and are there again for the next', async () => {
  await loadTemplates()
  drawPage()
  const buttonsOf = (permissions: object) => {
    register('userRepository', { getActionsPermission: () => permissions } as never)
    applyPermissions()
    return [...document.querySelectorAll('[id$="-button-magic"]:not(.display-n)')].length
  }
  expect([{ reconcile: true }, { deconcile: true }, { reconcile: true }].map(buttonsOf)).toEqual([2, 0, 2])
})
