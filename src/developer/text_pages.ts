import { loadPartialTemplate } from '../ui/templates'
import { showMoreButton } from './show_more'

const MAX_PREVIEW_LINES = 200

/** Shows a text some lines at a time: a picture read as text would keep the phone busy. */
export function showText(body: HTMLElement, text: string): void {
  const lines = text.split('\n')
  loadPartialTemplate('developer_text', body, {})
  const [status, block] = ['#dev-file-status', '#dev-file-pre'].map((selector) => body.querySelector(selector)!)
  let visibleLines = 0

  function showMore(): void {
    const added = lines.slice(visibleLines, visibleLines + MAX_PREVIEW_LINES)
    block!.append((visibleLines > 0 ? '\n' : '') + added.join('\n'))
    visibleLines += added.length
    status!.textContent = `${lines.length} líneas (mostrando ${visibleLines})`
    showMoreButton(body, lines.length - visibleLines, 'lines')
  }

  showMore()
  body.addEventListener('click', ({ target }) => {
    if ((target as Element).closest('#dev-show-more')) showMore()
  })
}
