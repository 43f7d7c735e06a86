import type { Answer, Question } from './contours'
import { getImageAlinated, getPointsFromImage, ready } from './outline'

const operations = { getPointsFromImage, getImageAlinated }
export type Operations = typeof operations

self.onmessage = async ({ data: { name, args }, ports: [port] }: MessageEvent<Question>) => {
  const answer = (message: Answer) => port!.postMessage(message)
  try {
    await ready
    answer({ result: (operations[name] as (...args: unknown[]) => unknown)(...args) })
  } catch (error) {
    answer({ problem: String(error) })
  }
}
