import type { Annotation, Corners } from '../recognition'

/** A word on the straightened receipt: `y` is the middle of its height. */
export interface Word {
  text: string
  left: number
  right: number
  y: number
  height: number
}

interface Point {
  x: number
  y: number
}

const middle = (one: Point, other: Point): Point => ({ x: (one.x + other.x) / 2, y: (one.y + other.y) / 2 })

/** Where a word begins and ends: its corners follow the direction that it is written in. */
function edgesOf({ vertices }: Corners) {
  const [a, b, c, d] = [0, 1, 2, 3].map((corner) => ({ x: 0, y: 0, ...vertices[corner] })) as [
    Point,
    Point,
    Point,
    Point,
  ]
  return { start: middle(a, d), end: middle(b, c), height: Math.hypot(a.x - d.x, a.y - d.y) }
}

type Placed = { text: string; place?: Corners }

/** All words of a list, the first entry of which is the whole text. */
export const wordsOfList = ({ textAnnotations = [] }: Annotation): Word[] =>
  straightened(
    textAnnotations.slice(1).map(({ description, boundingPoly }) => ({ text: description, place: boundingPoly })),
  )

/** All words of a page that is described block by block. */
export const wordsOfPage = ({ fullTextAnnotation }: Annotation): Word[] =>
  straightened(
    (fullTextAnnotation!.pages[0]?.blocks ?? [])
      .flatMap(({ paragraphs }) => paragraphs.flatMap(({ words }) => words))
      .map(({ symbols, boundingBox }) => ({ text: symbols.map(({ text }) => text).join(''), place: boundingBox })),
  )

/** Turns the picture until the text runs from left to right. */
function straightened(words: Placed[]): Word[] {
  const placed = words.flatMap(({ text, place }) => (place && text.trim() ? [{ text, ...edgesOf(place) }] : []))
  const [x, y] = placed.reduce(([x, y], { start, end }) => [x + end.x - start.x, y + end.y - start.y], [0, 0])
  const length = Math.hypot(x, y) || 1
  const turned = (point: Point) => ({
    x: (point.x * x + point.y * y) / length,
    y: (point.y * x - point.x * y) / length,
  })
  const upright = placed.map(({ text, start, end, height }) => {
    const [from, to] = [turned(start), turned(end)]
    return { text, left: from.x, right: to.x, y: (from.y + to.y) / 2, height }
  })
  // Some services give upright boxes also for a receipt that lies askew.
  const slope = slopeOf(upright)
  return upright.map((word) => ({ ...word, y: word.y - (slope * (word.left + word.right)) / 2 }))
}

/** How far neighbours in a line climb or sink. */
function slopeOf(words: Word[]): number {
  const slopes = words.flatMap((word) => {
    const next = words
      .filter(
        ({ left, y, height }) =>
          left >= word.right &&
          left - word.right < word.height &&
          Math.abs(y - word.y) < Math.min(height, word.height) / 2,
      )
      .sort((one, other) => one.left - other.left)[0]
    return next ? [(2 * (next.y - word.y)) / (next.left + next.right - word.left - word.right)] : []
  })
  return median(slopes)
}

export const median = (values: number[]): number =>
  values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)] ?? 0
