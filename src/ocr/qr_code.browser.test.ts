import { expect, test } from 'vitest'
import { drawFiscalCode } from '../capture/harness/fiscal_code'
import { saveJSONInLocalStorage } from '../core/storage'
import { readQrCode } from './qr_code'

function photographed(): string {
  const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 600 })
  const drawing = canvas.getContext('2d')!
  drawing.fillStyle = 'white'
  drawing.fillRect(0, 0, 400, 600)
  drawing.fillStyle = 'black'
  drawFiscalCode(drawing, 60, 120, 6)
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
