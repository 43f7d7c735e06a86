import { beforeEach, expect, test, vi } from 'vitest'
import { globalConfig } from '../core/config/global'
import { keyValues } from '../core/storage'
import { loader } from '../ui/page'
import { startTapped } from './cover'
import { addLinks, addLoggedOutLink, getDepartmentAndCompanyFromDeeplinkingUrl, handleOpenURL } from './links'
import { leadAway } from './typed_forms'

vi.mock('./typed_forms')
vi.mock('../ui/page')
vi.mock('./cover')

const opened = vi.fn()
const open = (word: string, place: number) => ({ word, place, open: (url: string) => opened(word, url) })
addLinks([open('expense', 4), open('report', 2), open('zel-card', 1)])
addLoggedOutLink((url) => url.includes('authSuccess') && opened('login', url))

beforeEach(() => {
  vi.clearAllMocks()
  vi.mocked(startTapped).mockImplementation((open) => open())
  vi.mocked(leadAway).mockImplementation((open) => void open())
  keyValues.setItem('token', 'token')
  globalConfig.is_ondeviceready_executing = false
})

test('a link opens everything that it names, the expense last', async () => {
  handleOpenURL('zelvantoapp://expense/report/5')
  await vi.waitFor(() => expect(opened).toHaveBeenCalled())
  expect(opened.mock.calls.map(([word]) => word)).toEqual(['report', 'expense'])
  expect(leadAway).toHaveBeenCalledBefore(opened)
})

test('during the start the last link waits', () => {
  globalConfig.is_ondeviceready_executing = true
  handleOpenURL('zelvantoapp://report/my/5')
  handleOpenURL('zelvantoapp://expense/6')
  expect(opened).not.toHaveBeenCalled()
  expect(globalConfig.url_to_handle).toBe('zelvantoapp://expense/6')
})

test('without a session only a link meant for it counts', async () => {
  keyValues.removeItem('token')
  handleOpenURL('zelvantoapp://report/my/5')
  expect(opened).not.toHaveBeenCalled()
  await vi.waitFor(() => expect(loader).toHaveBeenCalledWith('hide'))
  handleOpenURL('zelvantoapp://authSuccess')
  expect(opened).toHaveBeenCalledWith('login', 'zelvantoapp://authSuccess')
})

test.each([
  ['zelvantoapp://company/12/department/34/report/56', { company: '12', department: '34' }],
  ['zelvantoapp://company/12/report/56', { company: '12' }],
  ['zelvantoapp://report/56', {}],
  [undefined, {}],
])('%s', (url, ids) => {
  expect(getDepartmentAndCompanyFromDeeplinkingUrl(url)).toEqual(ids)
})
