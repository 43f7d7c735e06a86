import { move } from './tween'

const DURATION_HEADER_TOOL = 200

/** Shows the named tool of a header variant and no other, at once or by a fade. */
export async function showHeaderTool(variant: HTMLElement, name?: string, fading = false): Promise<void> {
  const cell = variant.querySelector<HTMLElement>('.header-tools')
  const tools = [...variant.querySelectorAll<HTMLElement>('.header-tools > [data-type]')]
  const tool = tools.find(({ dataset }) => dataset.type === name)
  const others = tools.filter((other) => other !== tool && !other.classList.contains('display-n'))
  const comesIn = tool?.classList.contains('display-n')
  if (fading && others.length > 0) {
    await move(others, { opacity: [1, 0], duration: DURATION_HEADER_TOOL, easing: 'easeOutQuint' })
  }
  for (const other of others) {
    other.classList.add('display-n')
    other.removeAttribute('style')
  }
  tool?.classList.remove('display-n')
  cell?.classList.toggle('cursor-p', tool !== undefined)
  if (fading && tool && comesIn) {
    await move(tool, { opacity: [0, 1], duration: DURATION_HEADER_TOOL, easing: 'easeOutQuint' })
  }
}
