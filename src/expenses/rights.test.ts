import { beforeEach, expect, test } from 'vitest'
import type { Expense } from '../core/records/expense'
import { type Modules, register } from '../core/registry'
import { saveJSONInLocalStorage } from '../core/storage'
import { canDeleteExpense, getExpenseRouteFromExpenseList } from './rights'

/**
 * Read when a right is asked for, not when the modules are registered: a change in the middle of a
 * test counts at once.
 */
let unlocksDeletion = 0
let permissions: Record<string, boolean> = {}

beforeEach(() => {
  unlocksDeletion = 0
  permissions = { update: true, destroy: true }
  saveJSONInLocalStorage({ companies: [{ id: 1, license: { features: [{ id: 56 }] } }] }, 'current_user')
  register('userRepository', {
    currentUserHasPermissionOnAction: () => unlocksDeletion,
  } as unknown as Modules['userRepository'])
  register('userController', {
    getPermissionsForEntityAndMethod: (_entity: string, method: string) => permissions[method],
  } as unknown as Modules['userController'])
})

/**
 * The id is filled in, so saving asks for the 'update' right and not for 'store'.
 */
const route = (type: number, status: number, expense?: Partial<Expense>, screen?: string) =>
  getExpenseRouteFromExpenseList(screen, type, status, expense, undefined, false, 'id', 5)

// The order of the questions matters: a given screen wins, then mileage, even with status 4.
// Without the right to update, the same expense that lacked its photo opens as 'detail'.
test('a row opens the screen that its expense needs next', () => {
  expect(route(0, 1, { category_id: 4 })).toBe('detail')
  expect(route(0, 1, { category_id: 4 }, 'myTeamExpenseDetail')).toBe('myTeamExpenseDetail')
  expect(route(2, 4, { category_id: 0 })).toBe('kilometres')
  expect(route(0, 4, { category_id: 0 })).toBe('expense_assign_photo')
  expect(route(0, 5, { category_id: 0 })).toBe('expense_select_category')
  expect(route(0, 1)).toBe('handle_not_local_zel_card_expense')
  permissions = { update: false }
  expect(route(0, 4, { category_id: 0 })).toBe('detail')
})

/**
 * Status 1 stands in where a case names none; the other fields stay undefined and so lock nothing.
 */
const deletable = (more: Partial<Expense> = {}) => {
  const { locked_for_edit, locked_for_delete, conciliation_status, status_id = 1, remote_uri } = more
  return canDeleteExpense(undefined, locked_for_edit, locked_for_delete, conciliation_status, status_id, remote_uri, 5)
}

test('an expense can be deleted unless it is cancelled, locked or only a card movement', () => {
  expect(deletable()).toBe(true)
  expect(deletable({ status_id: 3 })).toBe(false)
  expect(deletable({ locked_for_edit: true })).toBe(false)
  expect(deletable({ conciliation_status: 4 })).toBe(false)
  // With a receipt of its own it is more than the card's movement, so it can go.
  expect(deletable({ conciliation_status: 4, remote_uri: 'receipt.jpg' })).toBe(true)
  expect(deletable({ locked_for_delete: true })).toBe(false)
  // This right lifts the lock on deletion; the role must still allow 'destroy', as the last case
  // shows.
  unlocksDeletion = 1
  expect(deletable({ locked_for_delete: true })).toBe(true)
  permissions = { destroy: false }
  expect(deletable()).toBe(false)
})
