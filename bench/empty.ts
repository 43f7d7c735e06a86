import { openRecords } from './records'

/**
 * An empty page that loads what the app does before its first screen. The app's scripts run here too, but their start
 * waits for ever: the first thing that it asks for, the database, never opens for it.
 */
const open = indexedDB.open
indexedDB.open = () => new EventTarget() as IDBOpenDBRequest
await import(/* @vite-ignore */ document.querySelector<HTMLLinkElement>('#app')!.href)
indexedDB.open = open

const json = async (path: string) => (await fetch(path)).json()
await Promise.all([
  json('lang/available_lang.json'),
  json('lang/lang_es.json'),
  openRecords().then((records) => records.readAll('entries')),
])
document.body.innerHTML = '<p id="loaded"></p>'
