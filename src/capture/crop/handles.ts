import type { TextKey } from '../../core/text_keys'
import { getLocalizedString } from '../../ui/localization'
import { around, type Corner, type CornerPoints, isStraightenable, type Point, type Size } from './corners'

const labels: Record<Corner, TextKey> = {
  tlc: 'lang-crop-top-left',
  trc: 'lang-crop-top-right',
  blc: 'lang-crop-bottom-left',
  brc: 'lang-crop-bottom-right',
}

/** What an arrow key moves a handle by, in pixels. */
const step = 4
const arrows: Record<string, Point | undefined> = {
  ArrowLeft: { x: -step, y: 0 },
  ArrowRight: { x: step, y: 0 },
  ArrowUp: { x: 0, y: -step },
  ArrowDown: { x: 0, y: step },
}

const svg = <Name extends keyof SVGElementTagNameMap>(name: Name, attributes: Record<string, string | number>) => {
  const element = document.createElementNS('http://www.w3.org/2000/svg', name)
  for (const [key, value] of Object.entries(attributes)) element.setAttribute(key, String(value))
  return element
}

/**
 * A handle on each corner, joined by lines, over a picture that lies in the same place and keeps its shape like them.
 * Gives the corners as they are at any time.
 */
export function drawHandles(canvas: SVGSVGElement, size: Size, detected: CornerPoints): () => CornerPoints {
  let corners = detected
  canvas.setAttribute('viewBox', `0 0 ${size.width} ${size.height}`)
  const lines = svg('polygon', { class: 'crop-lines' })
  const handles = around.map((corner) => {
    const handle = svg('g', { class: 'crop-handle', role: 'slider', tabindex: 0 })
    handle.ariaLabel = getLocalizedString(labels[corner])
    // The outer one is what a finger finds.
    handle.append(svg('circle', { r: 32, class: 'crop-reach' }), svg('circle', { r: 16 }))
    return { corner, handle }
  })

  function draw(): void {
    lines.setAttribute('points', around.map((corner) => `${corners[corner].x},${corners[corner].y}`).join(' '))
    for (const { corner, handle } of handles) {
      const { x, y } = corners[corner]
      const [across, down] = [Math.round((x / size.width) * 100), Math.round((y / size.height) * 100)]
      handle.setAttribute('transform', `translate(${x} ${y})`)
      handle.ariaValueNow = String(across)
      handle.ariaValueText = `${across} %, ${down} %`
    }
  }

  /** It stops at the picture's edge, and before it crosses the others. */
  function place(corner: Corner, { x, y }: Point): void {
    const inside = { x: Math.min(Math.max(x, 0), size.width), y: Math.min(Math.max(y, 0), size.height) }
    const moved = { ...corners, [corner]: inside }
    if (!isStraightenable(moved)) return
    corners = moved
    draw()
  }

  for (const { corner, handle } of handles) {
    /** From the finger to the handle's centre: it doesn't jump when it is touched beside it. */
    let grip: Point | undefined
    const placeOf = ({ clientX, clientY }: PointerEvent) =>
      new DOMPoint(clientX, clientY).matrixTransform(canvas.getScreenCTM()!.inverse())
    handle.onpointerdown = (event) => {
      const finger = placeOf(event)
      grip = { x: corners[corner].x - finger.x, y: corners[corner].y - finger.y }
      handle.setPointerCapture(event.pointerId)
    }
    handle.onpointermove = (event) => {
      const finger = placeOf(event)
      if (grip) place(corner, { x: finger.x + grip.x, y: finger.y + grip.y })
    }
    handle.onlostpointercapture = () => {
      grip = undefined
    }
    handle.onkeydown = (event) => {
      const way = arrows[event.key]
      if (!way) return
      event.preventDefault()
      place(corner, { x: corners[corner].x + way.x, y: corners[corner].y + way.y })
    }
  }

  canvas.replaceChildren(lines, ...handles.map(({ handle }) => handle))
  draw()
  handles[0]!.handle.focus({ preventScroll: true })
  return () => corners
}
