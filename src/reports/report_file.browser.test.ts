import { expect, test, vi } from 'vitest'
import { startSession } from '../../test/session'
import { file_manager } from '../core/files/file_manager'
import { readList } from '../core/files/read_list'
import type { Report } from '../core/records/report'
import { apiProvider } from '../core/requests/api_provider'
import { saveJSONInLocalStorage } from '../core/storage'
import { downloadReports, saveReportInFile } from './report_file'
import '../session'

test('a report that is saved while older ones are on their way stays', async () => {
  startSession()
  saveJSONInLocalStorage({ id: 1, active_company: 11, companies: [{ id: 11 }] }, 'current_user')
  await file_manager.initialize()
  const [older, fresh] = ['older', 'fresh'].map((_id) => ({ _id, created_at: _id }) as Report)
  const send = vi.spyOn(apiProvider, 'sendRequest').mockResolvedValue({ status: 'ok', data: [older, fresh] })
  send.mockImplementationOnce(async () => {
    await saveReportInFile(fresh!)
    return { status: 'ok', data: [older] }
  })
  await downloadReports()
  expect(await readList('reports')).toEqual([older, fresh])
})

test('a report keeps its history when the answer to a change leaves it out', async () => {
  const known = { _id: 'older', created_at: 'older', history: [{ comment: 'Sent' }] }
  await saveReportInFile(known as Report)
  await saveReportInFile({ _id: 'older', created_at: 'older', name: 'Renamed' } as Report)
  expect(await readList('reports')).toContainEqual({ ...known, name: 'Renamed' })
})
