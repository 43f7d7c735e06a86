/*
 * Follows expenses through the API as a client sends them: as JSON, as forms and with pictures or
 * documents. Each test starts its own sandbox, logs in, and checks either the answer or the state
 * behind it. `dinner` is the expense that most of them create, while `multipart` and `inForm` turn
 * records into the texts that forms carry. Together the tests hold the rules that types survive
 * every encoding, that closed reports stay untouched and that files can be fetched again.
 */
import { expect, test } from 'vitest'
import type { Expense } from '../src/core/records/expense.ts'
import { lucia, startSandbox } from './testing.ts'

const dinner = { type_id: 0, status_id: 1, category_id: 103, amount: 21.5, date: '2026-03-02 21:10:00' }

function multipart(fields: Record<string, unknown>, pictures: Record<string, string>) {
  const form = new FormData()
  // Forms know only texts, so 2 goes out as "2" and the service has to restore the type.
  for (const [key, value] of Object.entries(fields)) form.append(key, String(value))
  for (const [key, text] of Object.entries(pictures)) form.append(key, new Blob([text], { type: 'image/jpeg' }), 'blob')
  return form
}

test('an expense and its pages arrive in one form, and the pages can be fetched', async () => {
  const { call, headersOf } = await startSandbox()
  const headers = await headersOf(lucia)
  const created = await (await call('/api/expenses', { method: 'POST', headers, json: dinner })).json()
  // Writes the values as a form has to: an empty text for null, JSON texts for lists and records,
  // and `_method` to turn the POST into a PUT.
  const fields = {
    ...dinner,
    amount: '22.00',
    cost_center_id: '',
    card_id: '',
    local_path: '/pictures/z_0.jpg',
    taxes: '[{"p":10,"b":20}]',
    custom_fields: '{"billable":true}',
    num_images: 2,
    _method: 'PUT',
  }
  const body = multipart(fields, { ticket_0: 'first', ticket_1: 'second' })
  const { data } = await (await call(`/api/expenses/${created.data._id}`, { method: 'POST', headers, body })).json()
  // The texts must come back typed: "22.00" as 22, '' as null, and the taxes as a list.
  expect(data).toMatchObject({
    ...dinner,
    _id: created.data._id,
    amount: 22,
    cost_center_id: null,
    card_id: null,
    taxes: [{ p: 10, b: 20 }],
    custom_fields: { billable: true },
  })
  // The same taxes and custom fields, now in brackets instead of JSON. The answer must equal the
  // earlier one, so both notations mean the same and fields that aren't sent keep their values.
  const back = new URLSearchParams({ 'taxes[0][p]': '10', 'taxes[0][b]': '20', 'custom_fields[billable]': 'true' })
  const again = await (await call(`/api/expenses/${data._id}`, { method: 'PUT', headers, body: back })).json()
  expect(again.data).toEqual(data)
  // Only the path of page 0 was sent; that of the second page follows from it, z_0 becoming z_1.
  expect(data.images[1].local_path).toBe('/pictures/z_1.jpg')
  expect(await (await call(data.images[1].remote_uri, { headers })).text()).toBe('second')

  // A single picture named `ticket`, without a number, replaces all pages: `images` becomes null
  // and the expense's own `remote_uri` leads to the new picture.
  const other = multipart({ _method: 'PUT' }, { ticket: 'instead' })
  const replaced = await (await call(`/api/expenses/${data._id}`, { method: 'POST', headers, body: other })).json()
  expect(replaced.data.images).toBeNull()
  expect(await (await call(replaced.data.remote_uri, { headers })).text()).toBe('instead')
})

/** "a[b]" for what stands inside, as forms name it. */
const inForm = (value: unknown, name: string): [string, string][] =>
  typeof value === 'object' && value !== null
    ? Object.entries(value).flatMap(([key, inner]) => inForm(inner, `${name}[${key}]`))
    : [[name, String(value ?? '')]]

test.each(['json', 'form', 'multipart'])('an expense sent back as it came stays as it was (%s)', async (encoding) => {
  const { call, headersOf, state } = await startSandbox()
  const headers = await headersOf(lucia)
  // Used before and after the round trip, so an expense that lost or changed its report would drop
  // out and fail the comparison.
  const isOpen = (one: Expense) => one.user_id === 101 && (one.report_id === 'r1' || one.report_id === null)
  const open = (await state()).expenses.filter(isOpen)
  for (const expense of open) {
    // A tax `{ p: 10 }` at the first place becomes `taxes[0][p]` with "10", and null becomes ''.
    // An empty list yields no pair at all, so the form says nothing of it and the stored one has
    // to stay.
    const texts = Object.entries(expense).flatMap(([name, value]) => inForm(value, name))
    const bodies: Record<string, object> = {
      json: { method: 'PUT', json: expense },
      form: { method: 'PUT', body: new URLSearchParams(texts) },
      multipart: { method: 'POST', body: multipart(Object.fromEntries([...texts, ['_method', 'PUT']]), {}) },
    }
    const answer = await call(`/api/expenses/${expense._id}`, { headers, ...bodies[encoding] })
    expect(answer.status).toBe(200)
  }
  // Compares whole records in their order, so a number that came back as text would fail here.
  expect((await state()).expenses.filter(isOpen)).toEqual(open)
})

test('a new expense never gets the id, and with it the pictures, of one that was deleted', async () => {
  const { call, headersOf } = await startSandbox()
  const headers = await headersOf(lucia)
  const create = async () =>
    (await (await call('/api/expenses', { method: 'POST', headers, json: dinner })).json()).data
  const { _id } = await create()
  // The delete comes between the two creations because an id counted from the records present
  // would be given out again at this point.
  await call(`/api/expenses/${_id}`, { method: 'DELETE', headers })
  expect((await create())._id).not.toBe(_id)
})

test('a report under review takes no changes, and nobody files in another name', async () => {
  const { call, headersOf, reset, state } = await startSandbox()
  // Lays status 1 over the report and leaves its other fields and its expenses as in the sample.
  await reset({ reports: [{ _id: 'r1', status_id: 1 }] })
  const headers = await headersOf(lucia)
  const filed = (await state()).expenses.find((one) => one.report_id === 'r1')
  // Changing, deleting and adding to the report are refused, as are another user's id and company
  // 12. The last request sends plain `dinner` and passes, which shows that the refusals don't come
  // from the expense itself.
  const statuses = await Promise.all([
    call(`/api/expenses/${filed?._id}`, { method: 'PUT', headers, json: { amount: 1 } }),
    call(`/api/expenses/${filed?._id}`, { method: 'DELETE', headers }),
    call('/api/expenses', { method: 'POST', headers, json: { ...dinner, report_id: 'r1' } }),
    call('/api/expenses', { method: 'POST', headers, json: { ...dinner, user_id: 104 } }),
    call('/api/expenses', { method: 'POST', headers: { ...headers, company: '12' }, json: dinner }),
    call('/api/expenses', { method: 'POST', headers, json: dinner }),
  ])
  expect(statuses.map((one) => one.status)).toEqual([403, 403, 403, 403, 403, 200])
})

test('a document is stored, joins an expense once, and can be fetched from it', async () => {
  const { call, headersOf } = await startSandbox()
  const headers = await headersOf(lucia)
  const send = async (path: string, json: object, method = 'POST') => call(path, { method, headers, json })
  const { data: token } = await (await send('/api/dextano/auth-attachments', { resource: 'non_resource' })).json()
  const body = new FormData()
  body.append('file', new Blob(['%PDF offer'], { type: 'application/pdf' }))
  const store = `/sandbox/extraction/${token.provider}/dextano/files/file`
  // The upload carries the token just handed out, not the headers of the login.
  const upload = () => call(store, { method: 'POST', headers: { authorization: `Bearer ${token.access_token}` }, body })
  const { resource } = await (await upload()).json()

  // The id is the file's name without its ending: a resource ending in "/abc.pdf" gives "abc".
  const id = resource.split('/').at(-1).replace('.pdf', '')
  const attachment = { id, type: 'ATTACHMENTS_PDF', route: resource, bucket: 'b', attachment_category: 'GENERIC' }
  const { data } = await (await send('/api/expenses', dinner)).json()
  await send(`/api/expenses/${data._id}`, { attachments: [attachment] }, 'PATCH')
  // Sends the same attachment a second time; the list must still hold it once.
  const again = await (await send(`/api/expenses/${data._id}`, { attachments: [attachment] }, 'PATCH')).json()
  expect(again.data.attachments).toEqual([attachment])
  const asked = { attachment_id: id, attachment_type: 'ATTACHMENTS_PDF' }
  const file = await send(`/api/expenses/${data._id}/actions/download-attachment`, asked)
  expect(await file.text()).toBe('%PDF offer')
})

test('a receipt that is merged into its invoice leaves it picture and report', async () => {
  const { call, headersOf, state } = await startSandbox()
  const headers = await headersOf(lucia)
  // Needs a receipt that has both a report and a picture, or there would be nothing to see passing
  // to the invoice.
  const filed = (await state()).expenses.find((one) => one.report_id === 'r1' && one.remote_uri && one.type_id === 0)!
  const create = async (type_id: number) =>
    (await (await call('/api/expenses', { method: 'POST', headers, json: { ...dinner, type_id } })).json()).data._id
  // The expense in the path stays, the one in the body is taken up by it.
  const merge = (into: string) =>
    call(`/api/expenses/${into}/actions/merge-expense`, {
      method: 'POST',
      headers,
      json: { expense_to_merge: filed._id },
    })
  // Merging into another receipt, type 0, is refused and must leave `filed` in place, since the
  // next merge uses it again.
  expect((await merge(await create(0))).status).toBe(422)
  const invoice = await create(1)
  expect((await merge(invoice)).status).toBe(200)
  const { expenses } = await state()
  expect(expenses.some((one) => one._id === filed._id)).toBe(false)
  expect(expenses.find((one) => one._id === invoice)).toMatchObject({ report_id: 'r1', remote_uri: filed.remote_uri })
})
