const largest = 4
/** A picture may be drawn this much further up than down, in pixels: its foot often lies under a panel. */
const extraTravelUp = 350
const doubleTapTime = 300

const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)

/** Makes a picture zoomable by pinch, pan and double tap. */
export async function hammerIt(element: HTMLElement): Promise<void> {
  const { Gesture } = await import('@use-gesture/vanilla')
  let scale = 1
  let [x, y] = [0, 0]
  let [startX, startY] = [0, 0]
  let startScale = 1
  let lastTap = 0

  const show = () => {
    element.style.transform = `translate(${x}px, ${y}px) scale(${scale})`
  }

  const onTap = (time: number) => {
    if (time - lastTap > doubleTapTime) {
      lastTap = time
      return
    }
    lastTap = 0
    // Whoever shows another picture clears the element's style, and the zoom with it.
    const isPlain = scale === 1 || element.style.transform === ''
    scale = isPlain && x === 0 && y === 0 ? 2 : 1
    x = 0
    y = 0
    show()
  }

  element.style.touchAction = 'none'
  new Gesture(
    element,
    {
      onDrag: ({ first, tap, movement: [moveX, moveY], pinching, timeStamp }) => {
        if (tap) return onTap(timeStamp)
        if (pinching) return
        if (first) [startX, startY] = [x, y]
        const mostX = Math.ceil(((scale - 1) * element.clientWidth) / 2)
        const mostY = Math.ceil(((scale - 1) * element.clientHeight) / 2)
        x = clamp(startX + moveX, -mostX, mostX)
        y = clamp(startY + moveY, -mostY - extraTravelUp, mostY)
        show()
      },
      onPinch: ({ first, movement: [factor] }) => {
        if (first) startScale = scale
        scale = clamp(startScale * factor, 1, largest)
        show()
      },
    },
    { drag: { filterTaps: true } },
  )
}
