import { type Elements, elementsOf, move } from './tween'

/** Moves elements along one axis: "portrait" up and down, "landscape" sideways. */
export function slide(
  elements: Elements,
  axis: 'portrait' | 'landscape',
  duration: number,
  from: string | number,
  to: string | number,
  onEnd?: () => void,
): Promise<void> {
  const timing = { duration, easing: 'easeOutCubic' } as const
  return axis === 'portrait'
    ? move(elements, { ...timing, y: [from, to], onEnd })
    : move(elements, { ...timing, x: [from, to] })
}

/** The panel under a selector of actions. */
export async function animateDropdown(panel: Elements, action: 'show' | 'hide'): Promise<void> {
  const panels = elementsOf(panel)
  if (action === 'show') {
    await move(panels, {
      y: ['-100%', '0%'],
      opacity: [0.3, 1],
      duration: 250,
      easing: 'easeOutCubic',
      display: 'block',
    })
    for (const element of panels) element.classList.remove('notvisible')
  } else {
    await move(panels, { y: ['0%', '-100%'], opacity: [1, 0], duration: 350, easing: 'easeOutCubic' })
    for (const element of panels) {
      element.style.display = 'none'
      element.classList.add('display-n')
    }
  }
}
