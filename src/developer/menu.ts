import { pageInPage } from '../navigation/panels'
import { part } from '../ui/page'
import { showFile } from './file_view'
import { setContent, showWhenRead, viewStack } from './frame'
import { formatBytes } from './records'
import { collectData } from './status'
import { type FolderEntry, listFolder } from './stored_files'

export function open(): void {
  bindSheet()
  showMenu()
  void pageInPage('show')
}

function showMenu(): void {
  viewStack.length = 0
  setContent('developer_status', 'Dev Menu', collectData())
}

const showDir = (path: string) =>
  showWhenRead(
    path,
    'Leyendo directorio…',
    () => listFolder(path),
    (entries) => renderDirView(path, entries),
  )

function renderDirView(path: string, entries: FolderEntry[]): void {
  setContent('developer_folder', path, {
    entries: entries.map((entry) => ({ ...entry, size: entry.isDir ? '' : formatBytes(entry.size) })),
  })
}

function enter(type: 'dir' | 'file', path: string): void {
  viewStack.push({ type, path })
  showLast()
}

function goBack(): void {
  viewStack.pop()
  showLast()
}

function showLast(): void {
  const last = viewStack.at(-1)
  if (!last) showMenu()
  else if (last.type === 'dir') void showDir(last.path)
  else void showFile(last.path)
}

/** A click, so that a finger that scrolls a list opens nothing. */
const actions: [selector: string, act: (element: HTMLElement) => unknown][] = [
  ['#dev-menu-close', () => pageInPage('hide')],
  ['#dev-back', goBack],
  ['#dev-browse-fs', () => enter('dir', '/')],
  ['[data-dev-dir]', ({ dataset }) => enter('dir', dataset.devDir!)],
  ['[data-dev-file]', ({ dataset }) => enter('file', dataset.devFile!)],
]

let delegatesBound = false

function bindSheet(): void {
  if (delegatesBound) return
  delegatesBound = true
  const sheet = part('.page-in-page')
  sheet.addEventListener('click', ({ target }) => {
    for (const [selector, act] of actions) {
      const element = (target as Element).closest<HTMLElement>(selector)
      if (element) return act(element)
    }
  })
}
