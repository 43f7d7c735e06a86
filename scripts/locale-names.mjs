// Writes the names of countries, months and weekdays into every language file,
// from the locale data that Node carries: node scripts/locale-names.mjs
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'

const folder = new URL('../public/lang/', import.meta.url)

// Language codes that are no locale of their own.
const regionalLocales = { pt: 'pt-PT', mx: 'es-MX', pe: 'es-PE', br: 'pt-BR', us: 'en-US' }

const months = 'january february march april may june july august september october november december'.split(' ')
const weekdays = 'monday tuesday wednesday thursday friday saturday sunday'.split(' ')

// The member states of the United Nations, by ISO 3166 code.
const countries = `
  ad ae af ag al am ao ar at au az ba bb bd be bf bg bh bi bj bn bo br bs bt bw by bz
  ca cd cf cg ch ci cl cm cn co cr cu cv cy cz de dj dk dm do dz ec ee eg er es et
  fi fj fm fr ga gb gd ge gh gm gn gq gr gt gw gy hn hr ht hu id ie il in iq ir is it
  jm jo jp ke kg kh ki km kn kp kr kw kz la lb lc li lk lr ls lt lu lv ly
  ma mc md me mg mh mk ml mm mn mr mt mu mv mw mx my mz na ne ng ni nl no np nr nz
  om pa pe pg ph pk pl pt pw py qa ro rs ru rw sa sb sc sd se sg si sk sl sm sn so sr ss st sv sy sz
  td tg th tj tl tm tn to tr tt tv tz ua ug us uy uz vc ve vn vu ws ye za zm zw
`
  .trim()
  .split(/\s+/)

function localeNames(locale) {
  if (Intl.DateTimeFormat.supportedLocalesOf(locale).length === 0) {
    throw new Error(`This Node has no locale data for ${locale}`)
  }
  const regions = new Intl.DisplayNames(locale, { type: 'region', fallback: 'none' })
  // Peru's names come with a capital, as they stand alone; the app also writes them after the day.
  const inLine = (name) => (locale === 'es-PE' ? name.toLowerCase() : name)
  const dateName = (style, month, day) =>
    inLine(new Intl.DateTimeFormat(locale, { ...style, timeZone: 'UTC' }).format(Date.UTC(2024, month, day)))

  return [
    ...countries.map((code) => [`lang-country-${code}`, regions.of(code.toUpperCase())]),
    ...months.map((name, month) => [`lang-${name}`, dateName({ month: 'long' }, month, 1)]),
    ...months.map((name, month) => [`lang-${name}-short`, dateName({ month: 'short' }, month, 1)]),
    // 1 January 2024 was a Monday.
    ...weekdays.map((name, day) => [`lang-${name}-short`, dateName({ weekday: 'short' }, 0, day + 1)]),
  ]
}

for (const file of readdirSync(folder)) {
  const code = /^lang_(\w+)\.json$/.exec(file)?.[1]
  if (!code) continue
  const path = new URL(file, folder)
  const texts = new Map(JSON.parse(readFileSync(path, 'utf8')).map(({ key, value }) => [key, value]))
  for (const [key, name] of localeNames(regionalLocales[code] ?? code)) texts.set(key, name)
  const lines = [...texts.keys()].sort().map((key) => JSON.stringify({ key, value: texts.get(key) }))
  writeFileSync(path, `[\n${lines.join(',\n')}\n]\n`)
}
