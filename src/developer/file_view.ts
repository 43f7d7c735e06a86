import { setContent, showWhenRead } from './frame'
import { RecordTable } from './record_table'
import { formatBytes } from './records'
import { hideSecrets, parseWithoutSecrets } from './secrets'
import { readFileDecrypted } from './stored_files'
import { showText } from './text_pages'

export function showFile(path: string): Promise<void> {
  const name = path.slice(path.lastIndexOf('/') + 1)
  return showWhenRead(
    name,
    'Leyendo archivo…',
    () => readFileDecrypted(path),
    (text) => renderFileView(name, path, text),
  )
}

/** A list as a table, any other record as indented JSON, everything else as text. */
function renderFileView(name: string, path: string, text: string): void {
  const parsed = /\.json$/i.test(name) ? parse(text) : undefined
  const isRecord = typeof parsed === 'object' && parsed !== null && !Array.isArray(parsed)
  const view = setContent('developer_file', name, {
    path,
    size: formatBytes(new Blob([text]).size),
    json: isRecord && JSON.stringify(parsed, null, 2),
  })
  const body = view.querySelector('#dev-file-body') as HTMLElement
  if (Array.isArray(parsed)) new RecordTable(body, parsed)
  else if (!isRecord) showText(body, hideSecrets(text))
}

function parse(text: string): unknown {
  try {
    return parseWithoutSecrets(text)
  } catch {
    return undefined
  }
}
