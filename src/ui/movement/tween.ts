/** A share of the element's own size ("100%"), any other length, or pixels. */
type Offset = string | number
type FromTo<T> = [from: T, to: T]

const easings = {
  ease: 'ease',
  easeOut: 'ease-out',
  easeInOut: 'ease-in-out',
  easeOutCubic: 'cubic-bezier(0.33, 1, 0.68, 1)',
  easeOutQuint: 'cubic-bezier(0.22, 1, 0.36, 1)',
  easeOutBack: 'cubic-bezier(0.3, 1.3, 0.6, 1)',
}

interface Timing {
  /** In milliseconds. */
  duration?: number
  easing?: keyof typeof easings
  onStart?: () => void
  onEnd?: () => void
}

/** A movement from one place and look to another; the end stays as the elements' inline style. */
export interface Tween extends Timing {
  x?: FromTo<Offset>
  y?: FromTo<Offset>
  scale?: FromTo<number>
  opacity?: FromTo<number>
  bottom?: FromTo<number>
  /** Inline display while the element moves and afterwards. */
  display?: string
}

export type Elements = HTMLElement | Iterable<HTMLElement>

/** The movements of one element, which follow one another. */
interface Track {
  count: number
  ended: Promise<unknown>
  last?: Tween
  running?: Animation
  /** Movements up to this number take no time. */
  hurried: number
}

const defaultDuration = 400
/** How late a movement may be before it counts as ended: a hidden page draws no frames. */
const patience = 250

const tracks = new WeakMap<HTMLElement, Track>()

function trackOf(element: HTMLElement): Track {
  const track = tracks.get(element) ?? { count: 0, ended: Promise.resolve(), hurried: 0 }
  tracks.set(element, track)
  return track
}

export const elementsOf = (elements: Elements) => (elements instanceof HTMLElement ? [elements] : [...elements])
const length = (offset: Offset) => (typeof offset === 'number' ? `${offset}px` : offset)

export const isMotionReduced = () => matchMedia('(prefers-reduced-motion: reduce)').matches

function frame({ x, y, scale, opacity, bottom }: Tween, end: 0 | 1): Record<string, string> {
  return {
    ...((x || y) && { translate: `${length(x?.[end] ?? 0)} ${length(y?.[end] ?? 0)}` }),
    ...(scale && { scale: String(scale[end]) }),
    ...(opacity && { opacity: String(opacity[end]) }),
    ...(bottom && { bottom: length(bottom[end]) }),
  }
}

async function animate(element: HTMLElement, tween: Tween, number: number): Promise<void> {
  const track = trackOf(element)
  const [from, to] = [frame(tween, 0), frame(tween, 1)]
  Object.assign(element.style, to)
  if (isMotionReduced() || number <= track.hurried) return
  const { duration = defaultDuration, easing = 'ease' } = tween
  const animation = element.animate([from, to], { duration, easing: easings[easing] })
  track.running = animation
  const late = new Promise((resolve) => setTimeout(resolve, duration + patience))
  await Promise.race([animation.finished.catch(() => undefined), late])
  animation.cancel()
  track.running = undefined
}

/** Runs a movement when those asked for before on the same elements have ended. */
function enqueue(elements: HTMLElement[], nextTween: () => Tween): Promise<void> {
  const queue = elements.map((element) => {
    const track = trackOf(element)
    track.count += 1
    return { element, track, number: track.count }
  })
  const ended = Promise.all(queue.map(({ track }) => track.ended)).then(async () => {
    const tween = nextTween()
    if (tween.display) for (const element of elements) element.style.display = tween.display
    tween.onStart?.()
    await Promise.all(queue.map(({ element, number }) => animate(element, tween, number)))
    tween.onEnd?.()
  })
  const settled = ended.catch(() => undefined)
  for (const { track } of queue) track.ended = settled
  return ended
}

/** Moves elements together; resolves when they stand still. */
export function move(elements: Elements, tween: Tween): Promise<void> {
  const list = elementsOf(elements)
  return enqueue(list, () => {
    for (const element of list) trackOf(element).last = tween
    return tween
  })
}

const swapped = <T>(range?: FromTo<T>): FromTo<T> | undefined => range && [range[1], range[0]]

const backwards = ({ x, y, scale, opacity, bottom, duration, easing }: Tween): Tween => ({
  x: swapped(x),
  y: swapped(y),
  scale: swapped(scale),
  opacity: swapped(opacity),
  bottom: swapped(bottom),
  duration,
  easing,
})

/** Plays an element's last movement backwards; one that hasn't moved since stays where it is. */
export function reverse(element: HTMLElement, timing: Timing = {}): Promise<void> {
  return enqueue([element], () => {
    const track = trackOf(element)
    const tween = track.last
    track.last = undefined
    return { ...(tween ? backwards(tween) : { duration: 0 }), ...timing }
  })
}

/** Ends at once what still moves or waits to move; its hooks run before the next frame. */
export function finish(element: HTMLElement): void {
  const track = trackOf(element)
  track.hurried = track.count
  track.running?.finish()
}
