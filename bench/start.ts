import { openRecords } from './records'

/**
 * A page that loads what the app loads before its first screen, and shows markup that it was given. The app's scripts
 * run here too, but their start waits for ever: the first thing that it asks for, the database, never opens for it.
 */
declare const known: { screen: string }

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
document.body.innerHTML = known.screen
