import { file_manager } from '../src/core/files/file_manager'
import type { Expense } from '../src/core/records/expense'
import { loadKeyValues, saved } from '../src/core/storage'
import { Store } from '../src/core/store'
import { beforeLoadTemplate } from '../src/navigation/screen_loader'
import { registerHelpers } from '../src/ui/helpers'
import { localize } from '../src/ui/localization'
import { currentPage } from '../src/ui/page'
import { renderTemplate } from '../src/ui/templates'
import { openRecords } from './records'
import { slideIn } from './slide_in'
import './bench_rows.hbs'
import './bench_texts.hbs'

/** What the frame does for every screen, each beside the same work done bare; in the app's page, with its styles. */

registerHelpers()
await loadKeyValues()
await file_manager.initialize()
const keys = (await localize()).slice(0, 500).map(({ key }) => key)
await saved()

const { expenses }: { expenses: Expense[] } = await (await fetch('/sandbox/state')).json()
const list = expenses.slice(0, 5000)
await file_manager.writeJSONInFile('tickets', list)
const records = await openRecords()
await records.write('files', 'bare', JSON.stringify(list))

const rowsData = { expenses: list.slice(0, 200) }
const rowsMarkup = renderTemplate('bench_rows', rowsData)
const textsMarkup = renderTemplate('bench_texts', { keys })

/** Lays the page out now, not when the browser finds time for it. */
const layOut = () => currentPage().scrollHeight

function show(markup: string): void {
  currentPage().innerHTML = markup
  layOut()
}

/** Every expense has changed. */
const another = (expense: Expense): Expense => ({ ...expense, comments: String(performance.now()) })

const work = {
  files: {
    async bare() {
      const expenses = JSON.parse((await records.read('files', 'bare'))!)
      await records.write('files', 'bare', JSON.stringify(expenses.map(another)))
    },
    async app() {
      // As after a start: what has been read before needn't be read again.
      Store.clear()
      const expenses = await file_manager.readJSONFromFile<Expense[]>('tickets')
      await file_manager.writeJSONInFile('tickets', expenses.map(another))
    },
  },
  rows: {
    bare: () => show(rowsMarkup),
    async app() {
      await beforeLoadTemplate('bench_rows', undefined, rowsData)
      layOut()
    },
  },
  texts: {
    bare: () => show(textsMarkup),
    app: () => show(renderTemplate('bench_texts', { keys })),
  },
  change: {
    bare: () => slideIn(rowsMarkup),
    app: () => beforeLoadTemplate('bench_rows', 'slide:right', rowsData),
  },
}

async function time(name: keyof typeof work, side: 'bare' | 'app'): Promise<number> {
  const start = performance.now()
  await work[name][side]()
  return performance.now() - start
}

Object.assign(window, { time })
show(rowsMarkup)
