/*
 * Drives the sandbox through its HTTP calls to follow reports on their way: sending, approving, a
 * step shared by two people, and edits after sending; a last test reads a profile. The tests start
 * a sandbox before their first call and act as a person by passing the headers made for that
 * email.
 */
import { expect, test } from 'vitest'
import { lucia, startSandbox } from './testing.ts'

test('a report goes its way to the approver, who sees it among those in review', async () => {
  const { call, headersOf } = await startSandbox()
  const [own, approver] = [await headersOf(lucia), await headersOf('marcos@brisaluz.example')]
  // Looks the step up by its label in the list that the same person gets, then posts to its id. A
  // label that isn't listed doesn't stop here: the path then ends in "undefined" and the answer's
  // status has to tell.
  const act = async (headers: HeadersInit, action: string, json = {}) => {
    const list = await (await call('/api/reports/r1/actions', { headers })).json()
    const id = list.data.find((one: { action: string }) => one.action === action)?.id
    return call(`/api/reports/r1/actions/${id}`, { method: 'POST', headers, json })
  }
  const asked = await act({ ...own, 'x-prevalidate-alerts': 'true' }, 'Enviar')
  expect(asked.status).toBe(409)
  // The ids of the warnings in the 409 go back as skipWarnings, and the same request then passes
  // with 200.
  const skipWarnings = (await asked.json()).warnings.map((warning: { id: number }) => warning.id)
  expect((await act({ ...own, 'x-prevalidate-alerts': 'true' }, 'Enviar', { skipWarnings })).status).toBe(200)
  expect((await act(own, 'Aprobar')).status).toBe(403)

  const team = await (await call('/api/reports?status_type=1&page=1&limit=50&with=user', { headers: approver })).json()
  expect(team.data.find((one: { _id: string }) => one._id === 'r1').user.email).toBe(lucia)
  const approved = await (await act(approver, 'Aprobar', { comment: 'Bien' })).json()
  expect(approved.data.status_id).toBe(2)
})

test('a step that names two people is taken once both have taken it', async () => {
  const { call, headersOf, state } = await startSandbox()
  const statusOf = async () => (await state()).reports.find((one) => one._id === 'r52')?.status_id
  const approve = async (email: string) => {
    const headers = await headersOf(email)
    const { data } = await (await call('/api/reports/r52/actions', { headers })).json()
    const step = data.find((one: { action: string }) => one.action === 'Aprobar')
    const answer = await call(`/api/reports/r52/actions/${step.id}`, { method: 'POST', headers, json: {} })
    // `taken` was read before the post, so Carmen's true means that she had approved earlier, and
    // her repeat gets 403.
    return { taken: step.taken, status: answer.status }
  }
  expect(await approve('carmen@brisaluz.example')).toEqual({ taken: true, status: 403 })
  expect(await statusOf()).toBe(1)
  // The status stays at 1 after the refused repeat and moves to 4 with the second person's
  // approval.
  expect(await approve('marcos@brisaluz.example')).toEqual({ taken: false, status: 200 })
  expect(await statusOf()).toBe(4)
})

test('a company can let its employees change what is in a report on its way', async () => {
  const { call, headersOf, reset } = await startSandbox()
  const rename = async () =>
    (await call('/api/reports/r52', { method: 'PUT', headers: await headersOf(lucia), json: { name: 'Madrid' } }))
      .status
  expect(await rename()).toBe(403)
  // r52 is in status 1, the one listed here.
  const app = { user_can_edit_element_in_status_by_setting: [1] }
  await reset({ companies: [{ id: 11, settings: { settings: { app } } }] })
  expect(await rename()).toBe(200)
})

test('a profile names the traveler that its user is, whom the rates of travels are for', async () => {
  const { call, headersOf } = await startSandbox()
  const { data } = await (await call('/api/me?with=traveler', { headers: await headersOf(lucia) })).json()
  expect(data.traveler).toEqual({ id: 901 })
})
