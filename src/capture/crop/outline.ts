import * as opencv from '@techstark/opencv-js'
import { type CornerPoints, cornersOf, getFourPoints, isApproxRectangle, type Point, sheetSize } from './corners'

/** The library is one object, which fills itself once its program is compiled. */
export const cv = (opencv as unknown as { default: typeof opencv }).default

export const ready = new Promise<void>((resolve) => {
  Object.assign(cv, { onRuntimeInitialized: () => resolve() })
})

interface Releasable {
  delete(): void
}

/** The library's memory is released by hand: `keep` takes what has to be when the work ends, however it ends. */
export function withMemory<Result>(work: (keep: <Kept extends Releasable>(one: Kept) => Kept) => Result): Result {
  const kept: Releasable[] = []
  try {
    return work((one) => {
      kept.push(one)
      return one
    })
  } finally {
    for (const one of kept) one.delete()
  }
}

/** The corners of the largest region that is brighter, or darker, than what lies around it. */
function findCorners(picture: opencv.Mat): CornerPoints | undefined {
  return withMemory((keep) => {
    const image = keep(new cv.Mat())
    cv.cvtColor(picture, image, cv.COLOR_RGBA2GRAY)
    cv.convertScaleAbs(image, image, 1, 5)
    cv.GaussianBlur(image, image, new cv.Size(5, 5), 0, 0, cv.BORDER_CONSTANT)
    cv.threshold(image, image, 0, 255, cv.THRESH_BINARY + cv.THRESH_OTSU)
    const contours = keep(new cv.MatVector())
    cv.findContours(image, contours, keep(new cv.Mat()), cv.RETR_CCOMP, cv.CHAIN_APPROX_SIMPLE)
    let largest: opencv.Mat | undefined
    let largestArea = 0
    for (let index = 0; index < contours.size(); index += 1) {
      const contour = keep(contours.get(index))
      const area = cv.contourArea(contour)
      if (area > largestArea) [largest, largestArea] = [contour, area]
    }
    return largest && getFourPoints(pointsOf(largest), cv.minAreaRect(largest).center)
  })
}

function pointsOf({ data32S }: opencv.Mat): Point[] {
  return Array.from({ length: data32S.length / 2 }, (_, index) => ({
    x: data32S[index * 2]!,
    y: data32S[index * 2 + 1]!,
  }))
}

/** Those of the receipt, or of the picture itself where nothing in it looks like one. */
export function getPointsFromImage(picture: ImageData): CornerPoints {
  const corners = withMemory((keep) => findCorners(keep(cv.matFromImageData(picture))))
  return corners && isApproxRectangle(corners, 0.95) ? corners : cornersOf(picture)
}

const sharpening = [0, -0.5, 0, -0.5, 3, -0.5, 0, -0.5, 0]

/** What lies between the corners, as an upright picture. */
export function getImageAlinated(picture: ImageData, corners: CornerPoints): ImageData {
  const { width, height } = sheetSize(corners)
  return withMemory((keep) => {
    const image = keep(cv.matFromImageData(picture))
    const kernel = keep(cv.matFromArray(3, 3, cv.CV_32F, sharpening))
    cv.filter2D(image, image, cv.CV_8U, kernel, new cv.Point(-1, -1), 0, cv.BORDER_DEFAULT)
    const matOf = ({ tlc, trc, blc, brc }: CornerPoints) =>
      keep(
        cv.matFromArray(
          4,
          1,
          cv.CV_32FC2,
          [tlc, trc, blc, brc].flatMap(({ x, y }) => [x, y]),
        ),
      )
    const transform = keep(cv.getPerspectiveTransform(matOf(corners), matOf(cornersOf({ width, height }))))
    const size = new cv.Size(width, height)
    cv.warpPerspective(image, image, transform, size, cv.INTER_CUBIC, cv.BORDER_CONSTANT, new cv.Scalar())
    return new ImageData(new Uint8ClampedArray(image.data), width, height)
  })
}
