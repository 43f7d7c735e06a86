/**
 * The size of ordinary text that the user has chosen on the phone, in pixels: 16 for those who never did. Here it is
 * the browser's own setting, which "medium" stands for whatever size the page gives its root element.
 */
export function textSize(): number {
  const text = document.createElement('span')
  text.style.fontSize = 'medium'
  document.documentElement.append(text)
  const size = Number.parseFloat(getComputedStyle(text).fontSize)
  text.remove()
  return size
}
