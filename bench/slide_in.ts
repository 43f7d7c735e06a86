const part = (selector: string) => document.querySelector<HTMLElement>(selector)!

/** Two pages and their titles change places, without any framework. */
export async function slideIn(markup: string): Promise<void> {
  const [current, next] = [part('.data-contenido.current'), part('.data-contenido.next')]
  const [title, nextTitle] = [part('.ui-header.active .miga-current'), part('.ui-header.active .miga-next')]
  next.innerHTML = markup
  const pairs = [
    [current, next],
    [title, nextTitle],
  ] as const
  const timing = { duration: 250, easing: 'cubic-bezier(0.22, 1, 0.36, 1)' }
  await Promise.all(
    pairs.flatMap(([out, into]) => {
      into.classList.remove('display-n')
      return [
        out.animate({ translate: ['0%', '-100%'] }, timing).finished,
        into.animate({ translate: ['100%', '0%'] }, timing).finished,
      ]
    }),
  )
  for (const [out] of pairs) out.classList.add('display-n')
  current.classList.replace('current', 'next')
  next.classList.replace('next', 'current')
  title.classList.replace('miga-current', 'miga-next')
  nextTitle.classList.replace('miga-next', 'miga-current')
  current.replaceChildren()
  // Reading goes on there.
  next.focus({ preventScroll: true })
}
