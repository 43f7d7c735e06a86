import { chromium } from 'playwright-core'

interface Look {
  font: string
  /** In pixels of a photo that is 1080 wide. */
  size: number
  /** Degrees that the paper lies askew, and is seen from below. */
  tilt: number
  lean: number
  blur: number
  ink: string
}

const looks: Look[] = [
  { font: 'DejaVu Sans Mono', size: 30, tilt: 0, lean: 0, blur: 0, ink: '#111' },
  { font: 'DejaVu Sans', size: 32, tilt: 1.5, lean: 0, blur: 0.4, ink: '#222' },
  { font: 'DejaVu Serif', size: 33, tilt: -2, lean: 4, blur: 0.5, ink: '#333' },
  { font: 'DejaVu Sans Mono', size: 28, tilt: 3, lean: 8, blur: 0.6, ink: '#444' },
  { font: 'DejaVu Sans Condensed', size: 36, tilt: -1, lean: 12, blur: 0.8, ink: '#555' },
]

const escaped = (text: string) => text.replace(/[&<]/g, (letter) => `&#${letter.charCodeAt(0)};`)

/** Tills keep their columns with blanks; other printers move them to the edges. */
function printed(line: string, isTill: boolean): string {
  if (isTill || !line.trim()) return `<pre>${escaped(line) || ' '}</pre>`
  const columns = line.trim().split(/ {2,}/)
  const place = columns.length > 1 ? 'space-between' : line.startsWith('   ') ? 'center' : 'start'
  return `<div style="justify-content: ${place}">${columns.map((column) => `<span>${escaped(column)}</span>`).join('')}</div>`
}

function scene(text: string, { font, size, tilt, lean, blur, ink }: Look): string {
  const lines = text.split('\n')
  const widest = Math.max(...lines.map((line) => line.length))
  const letter = Math.min(size, 960 / (widest * 0.61))
  const paper = lines.map((line) => printed(line, font.endsWith('Mono'))).join('')
  return `<style>
    body { margin: 0; padding: 70px 0; background: linear-gradient(70deg, #3b2a20, #6b4a36); perspective: 2400px }
    main { width: 940px; margin: auto; padding: 50px; color: ${ink}; font: ${letter}px/1.4 ${font};
      background: linear-gradient(200deg, #fdfdfa, #d9d7d0); filter: blur(${blur}px);
      transform: rotate(${tilt}deg) rotateX(${lean}deg) }
    pre { margin: 0; font: inherit }
    div { display: flex; gap: 1em }
    main > :first-child { font-size: 1.3em; font-weight: bold }
  </style><main>${paper}</main>`
}

/** Photographs receipts on a table, each in another way; give back the camera at the end. */
export async function openCamera(executablePath: string) {
  const browser = await chromium.launch({ executablePath })
  const page = await browser.newPage({ viewport: { width: 1080, height: 1920 } })
  return {
    async photograph(text: string, turn: number): Promise<Buffer> {
      await page.setContent(scene(text, looks[turn % looks.length]!))
      return page.screenshot({ type: 'jpeg', quality: 85, fullPage: true })
    },
    close: () => browser.close(),
  }
}
