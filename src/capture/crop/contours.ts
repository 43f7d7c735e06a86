import * as my_camera from '../my_camera'
import { type CornerPoints, resized, type Size } from './corners'
import type { Operations } from './outline_worker'

export interface Question {
  name: keyof Operations
  args: unknown[]
}

export type Answer = { result: unknown } | { problem: string }

let worker: Worker | undefined

/** The image library is large: it is loaded with the first question, and works beside the page. */
function ask<Name extends keyof Operations>(
  name: Name,
  ...args: Parameters<Operations[Name]>
): Promise<ReturnType<Operations[Name]>> {
  worker ??= new Worker(new URL('./outline_worker.ts', import.meta.url), { type: 'module' })
  const asked = worker
  const { port1, port2 } = new MessageChannel()
  return new Promise((resolve, reject) => {
    port1.onmessage = ({ data }: MessageEvent<Answer>) => {
      port1.close()
      if ('problem' in data) reject(new Error(data.problem))
      else resolve(data.result as ReturnType<Operations[Name]>)
    }
    asked.addEventListener('error', ({ message }) => {
      // The next question tries to load it anew.
      if (worker === asked) closeImageLibrary()
      reject(new Error(message || 'The image library could not be loaded'))
    })
    asked.postMessage({ name, args } satisfies Question, [port2])
  })
}

/** Gives back the library's memory; questions that are still open stay without an answer. */
export function closeImageLibrary(): void {
  worker?.terminate()
  worker = undefined
}

export function pixelsOf(picture: HTMLImageElement, { width, height }: Size): ImageData {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const drawing = canvas.getContext('2d')!
  drawing.imageSmoothingQuality = 'high'
  drawing.drawImage(picture, 0, 0, width, height)
  return drawing.getImageData(0, 0, width, height)
}

/** The corners of the receipt in a picture that is shown in this size. */
export const getPointsFromImage = (picture: HTMLImageElement, size: Size): Promise<CornerPoints> =>
  ask('getPointsFromImage', pixelsOf(picture, size))

/** Several copies of a picture lie in memory while it is straightened: too much for a large photo of the phone's gallery. */
const mostPixels = 8_000_000

/** The straightened receipt with all that the camera has seen of it, as a data URL. `size`: in which the corners lie. */
export async function getImageAlinated(picture: HTMLImageElement, size: Size, corners: CornerPoints): Promise<string> {
  const { naturalWidth, naturalHeight } = picture
  const zoom = Math.min(1, Math.sqrt(mostPixels / (naturalWidth * naturalHeight)))
  const source = pixelsOf(picture, { width: Math.round(naturalWidth * zoom), height: Math.round(naturalHeight * zoom) })
  const receipt = await ask('getImageAlinated', source, resized(corners, size, source))
  const canvas = Object.assign(document.createElement('canvas'), { width: receipt.width, height: receipt.height })
  canvas.getContext('2d')!.putImageData(receipt, 0, 0)
  return canvas.toDataURL(my_camera.img_content_type, 0.85)
}
