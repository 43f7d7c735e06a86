import { expect, test, vi } from 'vitest'
import { openAppAs } from '../../test/whole_app'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import type { Expense } from '../core/records/expense'
import { controller } from '../core/registry'
import { isSideMenuOpen, sideMenu } from '../navigation/side_menu'
import { watchScreen } from '../ui/page'
import { sendLeftOver } from './left_over'

test('whoever has opened the menu while expenses are sent keeps it, and sees the list anew afterwards', async () => {
  await openAppAs('lucia@brisaluz.example')
  await controller.home()
  await file_manager.changeJSONInFile<Expense>('tickets', ([newest, ...others]) => [
    { ...newest!, unsync: true },
    ...others,
  ])
  const isDrawnBefore = watchScreen()
  await sideMenu('open')
  const sending = sendLeftOver()
  await vi.waitUntil(async () => !(await readList<Expense>('tickets')).some(({ unsync }) => unsync), 20_000)
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(isSideMenuOpen()).toBe(true)
  await sideMenu('close')
  await sending
  await vi.waitUntil(() => !isDrawnBefore(), 5000)
})
