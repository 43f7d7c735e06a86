const opposites: Record<string, string | undefined> = {
  left: 'right',
  right: 'left',
  up: 'down',
  down: 'up',
  in: 'out',
  out: 'in',
}

/** Kind and direction of an animation such as "slide:right". */
export function partsOf(animation: string): { kind: string; direction: string } {
  const [kind = '', direction = ''] = animation.split(':')
  return { kind, direction }
}

/** The animation for going back. */
export function getOppositeAnimation(animation: string): string {
  const { kind, direction } = partsOf(animation)
  const opposite = opposites[direction]
  return opposite ? `${kind}:${opposite}` : animation
}
