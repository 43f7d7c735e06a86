import { openRecords } from './records'

/**
 * A page that loads what the app loads before its first screen, and stays empty. The app's scripts run here too, but
 * their start waits for ever: what it asks for first, texts and the database, never comes.
 */
const { fetch } = window
const { open } = indexedDB
window.fetch = () => new Promise(() => undefined)
indexedDB.open = () => new EventTarget() as IDBOpenDBRequest
await import(/* @vite-ignore */ document.querySelector<HTMLLinkElement>('#app')!.href)
indexedDB.open = open
window.fetch = fetch

const json = async (path: string) => (await fetch(path)).json()
await Promise.all([
  json('lang/available_lang.json'),
  json('lang/lang_es.json'),
  import('dayjs/locale/es'),
  openRecords().then((records) => records.readAll('entries')),
])
document.body.innerHTML = '<p class="data-contenido current"><i></i></p>'
