import * as my_camera from '../my_camera'
import { type CornerPoints, scaled, shoelaceArea } from './corners'
import type { Operations } from './outline_worker'

export interface Question {
  name: keyof Operations
  args: unknown[]
}

export type Answer = { result: unknown } | { problem: string }

export interface Size {
  width: number
  height: number
}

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

/** The straightened receipt, in the size of the picture that it was in, as a data URL. */
export async function getImageAlinated(picture: HTMLImageElement, size: Size, corners: CornerPoints): Promise<string> {
  const { width, height } = size
  // A small receipt grows: it is taken from a larger picture, as far as there is one, so that it can still be read.
  const growth = Math.sqrt((width * height) / shoelaceArea(corners))
  const zoom = Math.max(Math.min(growth, picture.naturalWidth / width), 1)
  const source = pixelsOf(picture, { width: Math.round(width * zoom), height: Math.round(height * zoom) })
  const pixels = await ask('getImageAlinated', source, width, height, scaled(corners, zoom))
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  canvas.getContext('2d')!.putImageData(pixels, 0, 0)
  return canvas.toDataURL(my_camera.img_content_type, 0.95)
}
