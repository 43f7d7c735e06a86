import { cv, ready, withMemory } from '../crop/outline'

const widest = 700

/** What the classifier has learnt of sharp and blurred receipts. */
const features = {
  variance: { mean: 0.00510611, scale: 0.00790592, weight: 194.8804833183365 },
  maximum: { mean: 0.622829, scale: 0.41476885, weight: 1.187077059392714 },
}
const intercept = -2.65958089
const sharpFrom = 1_000_000

/** -1 for a blurred picture, 0 for one that may be, 1 for a sharp one. */
export function prediction(variance: number, maximum: number, threshold = 1): -1 | 0 | 1 {
  const share = (value: number, { mean, scale, weight }: typeof features.variance) => (weight * (value - mean)) / scale
  const score = share(variance, features.variance) + share(maximum, features.maximum) + intercept
  if (score < 0) return -1
  return score < threshold ? 0 : 1
}

/** Sharp edges make the second derivative of a picture vary. */
export async function isImageBlur(picture: ImageData): Promise<boolean> {
  await ready
  return withMemory((keep) => {
    const image = keep(cv.matFromImageData(picture))
    if (picture.width > widest) {
      const scale = widest / picture.width
      cv.resize(image, image, new cv.Size(0, 0), scale, scale, cv.INTER_AREA)
    }
    cv.cvtColor(image, image, cv.COLOR_RGBA2GRAY)
    cv.Laplacian(image, image, -1, 1)
    const [mean, deviation] = [keep(new cv.Mat()), keep(new cv.Mat())]
    cv.meanStdDev(image, mean, deviation)
    const { maxVal } = (cv.minMaxLoc as unknown as (of: typeof image) => { maxVal: number })(image)
    return prediction(deviation.data64F[0]! ** 2, maxVal, sharpFrom) < 1
  })
}
