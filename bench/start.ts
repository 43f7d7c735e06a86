import { openRecords } from './records'
import { addStyles } from './styles'

/**
 * A page that loads what the app loads before its first screen, and shows that screen's finished markup. The app's
 * scripts run here too, but their start waits for ever: what it asks for first, texts and the database, never comes.
 */
declare const known: { markup: string; files: string[] }

const { fetch } = window
const { open } = indexedDB
window.fetch = () => new Promise(() => undefined)
indexedDB.open = () => new EventTarget() as IDBOpenDBRequest

await Promise.all(
  known.files.map((file) => {
    if (file.endsWith('.js')) return import(/* @vite-ignore */ file)
    return file.endsWith('.css') && addStyles(file)
  }),
)
indexedDB.open = open
window.fetch = fetch

const json = async (path: string) => (await fetch(path)).json()
await Promise.all([
  json('lang/available_lang.json'),
  json('lang/lang_es.json'),
  openRecords().then((records) => records.readAll('entries')),
])
document.body.innerHTML = known.markup
