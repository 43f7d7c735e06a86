const part = (selector: string) => document.querySelector<HTMLElement>(selector)!

const slow = { duration: 250, easing: 'cubic-bezier(0.22, 1, 0.36, 1)' }
const quick = { duration: 150, easing: 'cubic-bezier(0.33, 1, 0.68, 1)' }

/** A part of the page moves out and another one in, without any framework; a header and its title fade as well. */
function swap(out: HTMLElement, into: HTMLElement, fades = false): Promise<unknown> {
  into.classList.remove('display-n')
  return Promise.all([
    out.animate({ translate: ['0%', '-100%'], ...(fades && { opacity: [1, 0] }) }, slow).finished,
    into.animate({ translate: ['100%', '0%'], ...(fades && { opacity: [0.1, 1] }) }, slow).finished,
  ])
}

/** The next screen comes in, with the header of a screen that one goes back from; the action bar leaves. */
export async function slideIn(markup: string): Promise<void> {
  const [current, next] = [part('.data-contenido.current'), part('.data-contenido.next')]
  const [header, nextHeader] = [part('.ui-header.active'), part('.ui-header[data-header="default"]')]
  const titles = [...new Set([header, nextHeader])].map((variant) => ({
    title: variant.querySelector<HTMLElement>('.miga-current')!,
    nextTitle: variant.querySelector<HTMLElement>('.miga-next')!,
  }))
  const bar = part('.action-area:not(.notvisible)') as HTMLElement | null
  next.innerHTML = markup
  if (header !== nextHeader) nextHeader.style.display = 'flex'

  const barGone = bar?.animate({ translate: ['0%', '0% 100%'] }, quick).finished
  void barGone?.then(() => bar?.classList.add('notvisible'))
  await Promise.all([
    header !== nextHeader && swap(header, nextHeader, true),
    ...titles.map(({ title, nextTitle }) => swap(title, nextTitle, true)),
    swap(current, next),
  ])
  header.classList.remove('active')
  nextHeader.classList.add('active')
  nextHeader.removeAttribute('style')
  for (const { title, nextTitle } of titles) {
    title.classList.replace('miga-current', 'miga-next')
    title.classList.add('display-n')
    nextTitle.classList.replace('miga-next', 'miga-current')
  }
  current.classList.replace('current', 'next')
  current.classList.add('display-n')
  next.classList.replace('next', 'current')
  current.replaceChildren()
  // Reading goes on there.
  next.focus({ preventScroll: true })
}
