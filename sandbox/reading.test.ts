/*
 * Drives a started sandbox through its receipt reading and checks `extracted` directly on a short
 * text. The first test takes a stored picture and sends it both to the text reading and to the
 * extraction service, so the expense it belongs to supplies the expected values. The last one
 * sends bytes that are no picture and expects an empty annotation instead of an error.
 */
import { expect, test } from 'vitest'
import { extracted } from './reading/extraction.ts'
import { lucia, startSandbox } from './testing.ts'

test('a receipt is read, kept for its expense, and taken apart by the extraction service', async () => {
  const { call, headersOf, state } = await startSandbox()
  const headers = await headersOf(lucia)
  // Exactly one tax is asked for because the expected `taxes` and `bases` below are built from the
  // first entry alone.
  const paid = (await state()).expenses.find((one) => one.remote_uri && one.cif && one.taxes?.length === 1)!
  const picture = await (await call(paid.remote_uri!, { headers })).blob()

  const body = new FormData()
  body.append('ticket', picture, 'blob')
  const { data } = await (await call('/api/ocr/getText', { method: 'POST', headers, body })).json()
  expect(data.annotation.textAnnotations[0]).toMatchObject({
    locale: 'es',
    description: expect.stringContaining('TOTAL'),
  })
  const json = { type_id: 0, amount: 1, date: '2026-03-02', remote_path: data.remote_path, remote_uri: data.remote_uri }
  const saved = await (await call('/api/expenses', { method: 'POST', headers, json })).json()
  expect(saved.data.remote_uri).toBe(data.remote_uri)

  // A blob can be read repeatedly, so the picture already sent in the form serves here again.
  const input = `data:image/png;base64,${Buffer.from(await picture.arrayBuffer()).toString('base64')}`
  const fields = ['amount', 'cif', 'date', 'taxes', 'bases']
  const upload = (region: string) =>
    call(`/sandbox/extraction/${region}/dextano/engine/upload`, {
      method: 'POST',
      headers: { authorization: 'Bearer reading-101' },
      json: { raw: true, fields, input },
    })
  // `toEqual` also fails on additional fields, so the answer must be limited to the five that were
  // asked for.
  expect((await (await upload('EU')).json()).dextano).toEqual({
    amount: paid.amount,
    cif: paid.cif,
    date: paid.date?.slice(0, 10),
    taxes: [paid.taxes![0]!.p],
    bases: [paid.taxes![0]!.b],
  })
  expect((await upload('GLOBAL')).status).toBe(401)
})

test('the extraction service tells a tax from its base', () => {
  const text = 'Meson Sol\nSubtotal  100,00\nIVA 10%  10,00\nTOTAL  110,00'
  // 100 is the base because 10% of it is the printed 10, and their sum does not exceed the largest
  // amount, 110. The subtotal line is passed over as the total.
  expect(extracted(text)).toMatchObject({ amount: 110, taxes: [10], bases: [100] })
})

test('what is no picture has no text', async () => {
  const { call, headersOf } = await startSandbox()
  const body = new FormData()
  body.append('ticket', new Blob(['nonsense'], { type: 'image/jpeg' }), 'blob')
  const answer = await call('/api/ocr/getText', { method: 'POST', headers: await headersOf(lucia), body })
  expect((await answer.json()).data.annotation).toEqual({})
})
