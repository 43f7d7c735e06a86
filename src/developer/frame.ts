import { isOpened } from '../core/files/file_access'
import { isPageInPageShowing } from '../navigation/panels'
import { focusLayer } from '../ui/open_layers'
import { part } from '../ui/page'
import { loadPartialTemplate } from '../ui/templates'
import './developer.css'

/** The views entered from the status page, the one on display last. */
export const viewStack: { type: 'dir' | 'file'; path: string }[] = []

/** Draws a view into the sheet, in place of whatever it holds. */
export function setContent(template: string, title: string, data: object = {}): HTMLElement {
  const sheet = part('.page-in-page')
  loadPartialTemplate(template, sheet, { title, hasBack: viewStack.length > 0, ...data })
  if (isPageInPageShowing()) focusLayer(sheet)
  return sheet.firstElementChild as HTMLElement
}

/** Shows what is being read as soon as it is there, unless its user has left the view meanwhile. */
export async function showWhenRead<T>(
  title: string,
  waiting: string,
  reading: () => Promise<T>,
  show: (content: T) => void,
): Promise<void> {
  if (!isOpened()) {
    setContent('developer_message', title, { error: 'Filesystem no disponible' })
    return
  }
  const view = setContent('developer_message', title, { waiting })
  const isCurrent = () => view.isConnected && isPageInPageShowing()
  try {
    const content = await reading()
    if (isCurrent()) show(content)
  } catch (error) {
    // A file that can't be decrypted fails without a word.
    const { message, name } = error as Error
    if (isCurrent()) setContent('developer_message', title, { error: message || name })
  }
}
