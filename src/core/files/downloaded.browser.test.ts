import { beforeAll, expect, test, vi } from 'vitest'
import * as viewer from '../../platform/file_opener'
import { deleteDownloaded, openDownloaded } from './downloaded'
import { file_manager } from './file_manager'

vi.mock('../../platform/file_opener', () => ({ openInViewer: vi.fn(), closeViewer: vi.fn() }))
beforeAll(() => file_manager.initialize())

test('documents of the service leave the phone when the app is back, however many have been looked at', async () => {
  for (const name of ['report.pdf', 'offer.pdf']) await openDownloaded(name, new Blob([name]))
  expect(viewer.openInViewer).toHaveBeenCalledTimes(2)
  expect((await file_manager.readFile('report.pdf')).size).toBe(10)
  await deleteDownloaded()
  for (const name of ['report.pdf', 'offer.pdf']) await expect(file_manager.readFile(name)).rejects.toThrow()
})
