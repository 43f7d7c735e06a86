export interface Point {
  x: number
  y: number
}

export interface Size {
  width: number
  height: number
}

/** The corners of a receipt: top left, top right, bottom left, bottom right. */
export interface CornerPoints {
  tlc: Point
  trc: Point
  blc: Point
  brc: Point
}

export type Corner = keyof CornerPoints

/** In the order in which a line leads around the receipt. */
export const around: readonly Corner[] = ['tlc', 'trc', 'brc', 'blc']

export const cornersOf = ({ width, height }: Size): CornerPoints => ({
  tlc: { x: 0, y: 0 },
  trc: { x: width, y: 0 },
  blc: { x: 0, y: height },
  brc: { x: width, y: height },
})

/** The same corners in the same picture of another size. */
export function resized({ tlc, trc, blc, brc }: CornerPoints, from: Size, to: Size): CornerPoints {
  const resize = ({ x, y }: Point): Point => ({ x: (x * to.width) / from.width, y: (y * to.height) / from.height })
  return { tlc: resize(tlc), trc: resize(trc), blc: resize(blc), brc: resize(brc) }
}

const distance = (from: Point, to: Point) => Math.hypot(to.x - from.x, to.y - from.y)

/** Of the sheet between the corners, as the nearer of its sides show it. */
export const sheetSize = ({ tlc, trc, blc, brc }: CornerPoints): Size => ({
  width: Math.ceil(Math.max(distance(tlc, trc), distance(blc, brc))),
  height: Math.ceil(Math.max(distance(tlc, blc), distance(trc, brc))),
})

/** In each quarter around the centre, the point that lies farthest out; nothing when a quarter has none. */
export function getFourPoints(outline: Point[], centre: Point): CornerPoints | undefined {
  const corners: Partial<CornerPoints> = {}
  for (const point of outline) {
    if (point.x === centre.x || point.y === centre.y) continue
    const corner: Corner = `${point.y < centre.y ? 't' : 'b'}${point.x < centre.x ? 'l' : 'r'}c`
    const best = corners[corner]
    if (!best || distance(centre, point) > distance(centre, best)) corners[corner] = point
  }
  return around.every((corner) => corners[corner]) ? (corners as CornerPoints) : undefined
}

/** The sides, each as the way from one corner to the next. */
function sidesOf(corners: CornerPoints): Point[] {
  const points = around.map((corner) => corners[corner])
  return points.map((point, index) => {
    const next = points[(index + 1) % points.length]!
    return { x: next.x - point.x, y: next.y - point.y }
  })
}

function shoelaceArea(corners: CornerPoints): number {
  const points = around.map((corner) => corners[corner])
  const sum = points.reduce((total, { x, y }, index) => {
    const next = points[(index + 1) % points.length]!
    return total + x * next.y - next.x * y
  }, 0)
  return Math.abs(sum) / 2
}

/** How far a corner may be from a right angle, in degrees. */
const tolerance = 10

/** Whether the corners can be those of a sheet seen from above; `share` of the full rectangle's area is asked for. */
export function isApproxRectangle(corners: CornerPoints, share: number): boolean {
  const { tlc, trc, blc } = corners
  if (shoelaceArea(corners) < share * distance(tlc, trc) * distance(tlc, blc)) return false
  const sides = sidesOf(corners)
  return sides.every((side, index) => {
    const next = sides[(index + 1) % sides.length]!
    const cosine = (side.x * next.x + side.y * next.y) / (Math.hypot(side.x, side.y) * Math.hypot(next.x, next.y))
    return Math.abs(90 - (Math.acos(cosine) * 180) / Math.PI) <= tolerance
  })
}

/** Corners that cross or fall into one line enclose nothing that could be straightened. */
export function isStraightenable(corners: CornerPoints): boolean {
  const sides = sidesOf(corners)
  return sides.every((side, index) => {
    const next = sides[(index + 1) % sides.length]!
    return side.x * next.y - side.y * next.x > 0
  })
}
