import { expect, test } from 'vitest'
import { saveJSONInLocalStorage } from '../core/storage'
import { readQrCode } from './qr_code'

/** A Portuguese receipt's code, line by line. */
const lines =
  'rv3ju6bj eb8ld64h keixpcgt khkvad0d ke61rbz1 eb4v4rpd rwyepa4f 9afh1c rlrhr4q2 8hfm2ezd msaynpbu b63kqd34 6i406be6 4u9jrbip owbvyzoy 7jdcyhf a1noy7qn dmu3h5u9 mc6fqweq 3lito52o s0v28sa5 4uocm42h 2w0wl3oy 9bojjb28 ry7lf60e ijyfvr8b ec7by6n2 gorgtp4x 6fn71ndq ej2hhrlm g5nk7ekg kb60x22q hbnw3pj2 2hnssnl rxx2ojmm e9f2z8r6 kgu8zke7 khk0itgh kgttw5lg eb88gxci rxllv0tw'.split(
    ' ',
  )

function photographed(): string {
  const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 600 })
  const drawing = canvas.getContext('2d')!
  drawing.fillStyle = 'white'
  drawing.fillRect(0, 0, 400, 600)
  drawing.fillStyle = 'black'
  for (const [y, line] of lines.entries()) {
    const bits = Array.from(line, (digit) => Number.parseInt(digit, 36)).reduce(
      (sum, digit) => sum * 36n + BigInt(digit),
      0n,
    )
    for (let x = 0; x < lines.length; x += 1)
      if ((bits >> BigInt(lines.length - 1 - x)) & 1n) drawing.fillRect(60 + x * 6, 120 + y * 6, 6, 6)
  }
  return canvas.toDataURL('image/jpeg', 0.85)
}

test('the fiscal code of a receipt is read for companies that want it', async () => {
  const company = (qr_reader: unknown) => ({ id: 11, settings: { settings: { app: { qr_reader } } } })
  const logIn = (qr_reader: unknown) =>
    saveJSONInLocalStorage({ id: 1, active_company: 11, companies: [company(qr_reader)] }, 'current_user')
  logIn('true')
  expect(await readQrCode(photographed())).toBeNull()
  logIn(true)
  expect(await readQrCode(photographed())).toEqual({
    cif: '507348494',
    ticket_num: '999999990',
    country_code: 'PT',
    date: '20260421',
    tax_name: 'PT',
    bases: [undefined, '28.23'],
    quotes: [undefined, '3.67'],
    total: '31.90',
    custom_fields: { actud: 'JFX3-10442' },
  })
})
