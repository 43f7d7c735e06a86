import { drawFiscalCode } from './fiscal_code'

export const pictureCount = 48

const lines = [
  'CAFE LA PLAZA',
  'B12345674',
  '12/12/2026 14:32',
  '2 Menu  29,80',
  '1 Agua   1,90',
  'IVA 10%  2,88',
  'TOTAL   31,70',
]

/** A receipt on a table. Each number lies, and is lit, in another way; every sixth is out of focus. */
export function drawPicture(number: number): string {
  const canvas = Object.assign(document.createElement('canvas'), { width: 1080, height: 1920 })
  const drawing = canvas.getContext('2d')!
  drawing.fillStyle = `hsl(${number * 40} 30% ${10 + (number % 5) * 8}%)`
  drawing.fillRect(0, 0, 1080, 1920)
  if (number % 6 === 5) drawing.filter = 'blur(14px)'
  drawing.translate(540, 960)
  drawing.rotate((((number * 7) % 41) - 20) * (Math.PI / 180))
  drawing.transform(1, 0, ((number % 4) - 1.5) / 20, 1, 0, 0)
  drawing.fillStyle = '#f8f7f2'
  drawing.fillRect(-330, -520, 660, 1040)
  drawing.fillStyle = '#222'
  drawing.font = '56px monospace'
  for (const [index, line] of lines.entries()) drawing.fillText(line, -270, -420 + index * 80)
  if (number % 3 === 0) drawFiscalCode(drawing, -150, 150, 7)
  return canvas.toDataURL('image/jpeg', 0.85)
}
