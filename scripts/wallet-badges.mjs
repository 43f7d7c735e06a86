// Draws the badges that tell of the phone's wallet beside a company card, one for each kind of phone and language,
// with the text "lang-zel-card-in-wallet": node scripts/wallet-badges.mjs
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'

const [texts, pictures] = ['lang', 'assets/wallet'].map((name) => new URL(`../public/${name}/`, import.meta.url))
const read = (name) => JSON.parse(readFileSync(new URL(name, texts), 'utf8'))

/** The phone that holds the card: its camera is a hole or a bar. */
const cameras = { android: '<path d="M21 12h0" stroke-width="2.5"/>', ios: '<path d="M19 11.5h4" stroke-width="2.5"/>' }

/** In two lines of about the same length. */
function linesOf(text) {
  const words = text.split(' ')
  const breaks = words.map((_, index) => [words.slice(0, index).join(' '), words.slice(index).join(' ')])
  const longest = (lines) => Math.max(...lines.map(({ length }) => length))
  return breaks.reduce((best, lines) => (longest(lines) < longest(best) ? lines : best))
}

/** Without a ground: nothing happens at a tap. */
function badge(text, camera) {
  const lines = linesOf(text)
  const width = 52 + Math.round(Math.max(...lines.map(({ length }) => length)) * 6.8)
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} 45" width="${width}" height="45"><g fill="none" stroke="#212241" stroke-width="1.8" stroke-linecap="round" stroke-linejoin="round"><rect x="13" y="7" width="16" height="31" rx="4"/>${camera}</g><rect x="9.5" y="19" width="23" height="14" rx="3" fill="#64f870"/><path d="M9.5 23.5h23" stroke="#212241" stroke-width="2.5"/><g fill="#5f607a" font-family="Figtree, system-ui, sans-serif" font-size="12" font-weight="500"><text x="42" y="19">${lines[0]}</text><text x="42" y="34">${lines[1]}</text></g></svg>\n`
}

mkdirSync(pictures, { recursive: true })
for (const { code } of read('available_lang.json')) {
  const { value } = read(`lang_${code}.json`).find(({ key }) => key === 'lang-zel-card-in-wallet')
  for (const [platform, camera] of Object.entries(cameras))
    writeFileSync(new URL(`${platform}_${code}.svg`, pictures), badge(value, camera))
}
