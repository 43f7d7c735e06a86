import { beforeAll, expect, test, vi } from 'vitest'
import { openAppAs } from '../../test/whole_app'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import type { Expense } from '../core/records/expense'
import { controller } from '../core/registry'
import { beginWait, endWait } from '../navigation/cover'
import { isSideMenuOpen, sideMenu } from '../navigation/side_menu'
import { watchScreen } from '../ui/page'
import { sendLeftOver } from './left_over'

beforeAll(() => openAppAs('lucia@brisaluz.example'))

/** Sends an expense; resolves when it has arrived, with the end of all that follows. */
async function sendOne(): Promise<{ end: Promise<void> }> {
  await file_manager.changeJSONInFile<Expense>('tickets', ([newest, ...others]) => [
    { ...newest!, unsync: true },
    ...others,
  ])
  const end = sendLeftOver()
  await vi.waitUntil(async () => !(await readList<Expense>('tickets')).some(({ unsync }) => unsync), 20_000)
  return { end }
}

test('whoever has opened the menu while expenses are sent keeps it, and sees the list anew afterwards', async () => {
  await controller.home()
  const isDrawnBefore = watchScreen()
  await sideMenu('open')
  const { end } = await sendOne()
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(isSideMenuOpen()).toBe(true)
  await sideMenu('close')
  await end
  await vi.waitUntil(() => !isDrawnBefore(), 5000)
})

test('nobody is called back who is on the way to another screen when the expenses have been sent', async () => {
  await controller.home()
  const isLeftAlone = watchScreen()
  beginWait()
  const { end } = await sendOne()
  await end
  await new Promise((resolve) => setTimeout(resolve, 1000))
  expect(isLeftAlone()).toBe(true)
  endWait()
})
