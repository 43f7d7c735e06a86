// The few words of the Lottie format that the app's animations are written in. Times are frames, 60 a second.

export const colors = {
  ink: '#212241',
  green: '#64F870',
  amber: '#FFC570',
  red: '#FF5679',
  lilac: '#DFE0F9',
  violet: '#727CC6',
  white: '#FFFFFF',
}

const still = (value) => ({ a: 0, k: value })

/** A value that changes: `moving({ 0: 100, 12: 120 })`. Each step leaves quickly and arrives softly. */
export const moving = (frames) => ({
  a: 1,
  k: Object.entries(frames).map(([time, value]) => ({
    t: Number(time),
    s: [value].flat(),
    o: { x: 0.3, y: 0.1 },
    i: { x: 0.4, y: 1 },
  })),
})

const property = (value) => (value?.a === undefined ? still(value) : value)
const rgb = (hex) => [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16) / 255)

/** Position, turn and size of a layer or of a group of shapes; `anchor` is the point that they refer to. */
const transform = ({ position = [0, 0], anchor = [0, 0], scale = [100, 100], rotation = 0, opacity = 100 }) => ({
  p: property(position),
  a: property(anchor),
  s: property(scale),
  r: property(rotation),
  o: property(opacity),
})

const fill = (color) => ({ ty: 'fl', c: still([...rgb(colors[color]), 1]), o: still(100) })

export const group = (shapes, placed = {}) => ({ ty: 'gr', it: [...shapes, { ty: 'tr', ...transform(placed) }] })

/** A rectangle around its position. */
export const box = (color, [width, height], position = [0, 0], radius = 0) =>
  group([{ ty: 'rc', s: still([width, height]), p: still(position), r: still(radius) }, fill(color)])

export const oval = (color, size, position = [0, 0]) =>
  group([{ ty: 'el', s: still(size), p: still(position) }, fill(color)])

export const dot = (color, size, position) => oval(color, [size, size], position)

/** An outline of corners: where each lies, and what bends the line before and after it. */
export const shape = (color, corners) =>
  group([
    {
      ty: 'sh',
      ks: still({
        c: true,
        v: corners.map(([at]) => at),
        i: corners.map(([, before = [0, 0]]) => before),
        o: corners.map(([, , after = [0, 0]]) => after),
      }),
    },
    fill(color),
  ])

const stroke = (color, width, path, [start, end]) =>
  group([
    path,
    { ty: 'tm', s: property(start), e: property(end), o: still(0), m: 1 },
    { ty: 'st', c: still([...rgb(colors[color]), 1]), o: still(100), w: still(width), lc: 2, lj: 2 },
  ])

/** A line through points; `drawn` is the share of it that shows, in percent. */
export function line(color, width, points, drawn = 100) {
  const straight = points.map(() => [0, 0])
  const path = { ty: 'sh', ks: still({ c: false, v: points, i: straight, o: straight }) }
  return stroke(color, width, path, [0, drawn])
}

/** A part of an ellipse, in percent of its way clockwise from the top. */
export const arc = (color, width, size, position, part) =>
  stroke(color, width, { ty: 'el', s: still(size), p: still(position) }, part)

/** Shapes that move together; the first lies on top. They show from one frame until another. */
export const layer = (shapes, { from = 0, until, ...placed } = {}) => ({ shapes, from, until, placed })

/** Small pieces that fly out from a point and fade. */
export function sparks(from, [x, y], reach) {
  const tints = ['green', 'amber', 'red', 'violet']
  return Array.from({ length: 12 }, (_, index) => {
    const angle = (index / 12) * 2 * Math.PI
    const far = index % 2 ? reach : reach * 0.75
    return layer([dot(tints[index % 4], index % 3 ? 9 : 13)], {
      from,
      position: moving({ [from]: [x, y], [from + 30]: [x + Math.cos(angle) * far, y + Math.sin(angle) * far] }),
      opacity: moving({ [from + 12]: 100, [from + 34]: 0 }),
    })
  })
}

/** A whole animation of 300 by 300; the first layer lies on top. */
export const animation = (frames, layers) => ({
  v: '5.9.0',
  fr: 60,
  ip: 0,
  op: frames,
  w: 300,
  h: 300,
  layers: layers.map(({ shapes, from, until = frames, placed }, index) => ({
    ty: 4,
    ind: index + 1,
    ip: from,
    op: until,
    st: 0,
    ks: transform(placed),
    shapes,
  })),
})
