import { beforeAll, expect, test, vi } from 'vitest'
import { openAppAs } from '../../../test/whole_app'
import { file_manager } from '../../core/files/file_manager'
import { readList } from '../../core/files/read_list'
import type { Expense } from '../../core/records/expense'
import { controller } from '../../core/registry'
import { beginWait, endWait } from '../../navigation/cover'
import { sideMenu } from '../../navigation/side_menu'
import { watchScreen } from '../../ui/page'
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

test.each([
  ['has opened the menu', () => sideMenu('open'), () => sideMenu('close')],
  ['is on the way to another screen', beginWait, endWait],
])('whoever %s while expenses are sent stays, and sees the list anew afterwards', async (_, begin, finish) => {
  await controller.home()
  const isLeftAlone = watchScreen()
  await begin()
  const { end } = await sendOne()
  await new Promise((resolve) => setTimeout(resolve, 500))
  expect(isLeftAlone()).toBe(true)
  await finish()
  await end
  await vi.waitUntil(() => !isLeftAlone(), 5000)
})
