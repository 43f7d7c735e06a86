import { Random } from '../sample/random.ts'
import { png } from './png.ts'

const [width, height, margin] = [640, 260, 60]
const colours = ['#EEF2EA', '#FFFFFF', '#212241', '#64F870', '#FF5679']
const [land, street, road, start, end] = [0, 1, 2, 3, 4] as const

/** A sketch of the way between two places, always the same for the same name. */
export function routeMap(name: string): Buffer {
  const random = new Random([...name].reduce((sum, letter) => sum * 31 + letter.charCodeAt(0), 7))
  const bends = [0, 1, 2].map(() => random.whole(-45, 45))
  const streets = Array.from({ length: 14 }, () => [random.whole(0, width), random.whole(-3, 3) / 4] as const)
  // The way goes from left to right in three bends.
  const wayAt = (x: number) => {
    const part = (x - margin) / (width - 2 * margin)
    return height / 2 + bends.reduce((sum, bend, index) => sum + bend * Math.sin(part * Math.PI * (index + 1)), 0)
  }
  const isNear = (x: number, y: number, atX: number) => Math.hypot(x - atX, y - height / 2) < 11
  return png(width, height, colours, (x, y) => {
    if (isNear(x, y, margin)) return start
    if (isNear(x, y, width - margin)) return end
    if (x >= margin && x <= width - margin && Math.abs(y - wayAt(x)) < 4) return road
    return streets.some(([from, slope]) => Math.abs(x - from - y * slope) < 2) || y % 65 < 3 ? street : land
  })
}
