import { globalConfig } from '../core/config/global'
import { logError } from '../core/logging'
import { settingsRepository } from '../core/settings'
import { getResultFromParser } from './qr_fields'

/**
 * What the QR code of a receipt says, for companies that want to know. Nothing without a code; never rejects. The reader
 * is large: it is loaded with the first picture, and works beside the page.
 */
export async function readQrCode(picture: string): Promise<unknown> {
  if (globalConfig.web || settingsRepository.getSettings('qr_reader') !== true) return null
  try {
    const text = await decoded(await pixelsOf(picture))
    return text ? getResultFromParser(text) : null
  } catch (error) {
    logError(error, 'QR_READING_ERROR')
    return null
  }
}

async function pixelsOf(picture: string): Promise<ImageData> {
  const image = Object.assign(new Image(), { src: picture })
  await image.decode()
  const { width, height } = image
  const drawing = Object.assign(document.createElement('canvas'), { width, height }).getContext('2d')!
  drawing.drawImage(image, 0, 0)
  return drawing.getImageData(0, 0, width, height)
}

function decoded(pixels: ImageData): Promise<string | null> {
  const worker = new Worker(new URL('./qr_worker.ts', import.meta.url), { type: 'module' })
  const answer = new Promise<string | null>((resolve, reject) => {
    worker.onmessage = ({ data }) => resolve(data)
    worker.onerror = ({ message }) => reject(new Error(message))
  })
  worker.postMessage(pixels, [pixels.data.buffer])
  return answer.finally(() => worker.terminate())
}
