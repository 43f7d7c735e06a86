import { type Elements, elementsOf, isMotionReduced } from './movement/tween'

/** Shakes a form that was refused: each loop goes there and back, `duration` ms a way. */
export async function shakeX(
  elements: Elements,
  from: number,
  to: number,
  duration: number,
  loops: number,
): Promise<void> {
  if (isMotionReduced()) return
  const sweeps = { duration, iterations: loops * 2, direction: 'alternate', easing: 'ease-in-out' } as const
  const shakes = elementsOf(elements).map(async (element) => {
    await Promise.allSettled(element.getAnimations().map((running) => running.finished))
    await element.animate({ translate: [`${from}px`, `${to}px`] }, sweeps).finished
  })
  await Promise.allSettled(shakes)
}

const turning = 'syncRotation'

/** Turns the synchronization's icon there and back until it is told to stop, where it then stands. */
export function syncRotation(element: HTMLElement, action: 'start' | 'stop', duration = 500): void {
  const rotation = element.getAnimations().find(({ id }) => id === turning)
  if (action === 'stop') rotation?.pause()
  else if (rotation) rotation.play()
  else if (!isMotionReduced())
    element.animate(
      { rotate: '360deg' },
      { id: turning, duration, iterations: Number.POSITIVE_INFINITY, direction: 'alternate', easing: 'ease-in-out' },
    )
}
