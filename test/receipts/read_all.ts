/*
 * Takes the samples through camera, recognition and the extraction engine, and counts for each
 * field in how many samples the reading was right. A sample's turn goes to the camera along with
 * its text. The camera is closed even when a reading throws.
 */
import { annotation } from '../../sandbox/reading/annotation.ts'
import { recognized } from '../../sandbox/reading/recognition.ts'
import { extractData } from '../../src/ocr/engine/engine.ts'
import { rowsOf } from '../../src/ocr/engine/rows.ts'
import { wordsOfList } from '../../src/ocr/engine/words.ts'
import type { Annotation } from '../../src/ocr/recognition.ts'
import { openCamera } from './photograph.ts'
import { fieldsOf, isRight, samples } from './samples.ts'

/** Photographs every sample and reads it as the app does. `tell` hears of each field that has come out wrong. */
export async function readAll(executablePath: string, tell: (line: string) => void) {
  const camera = await openCamera(executablePath)
  const right: Record<string, number> = {}
  const times: number[] = []
  try {
    for (const [turn, { title, text, expected }] of samples().entries()) {
      const recognizedWords = annotation(await recognized(await camera.photograph(text, turn))) as Annotation
      // The clock starts once the words are recognized, so the times hold the engine's work
      // without camera or recognition.
      const start = performance.now()
      const read = fieldsOf(extractData(rowsOf(wordsOfList(recognizedWords)), '1.0.0', 'es'))
      times.push(performance.now() - start)
      for (const [field, values] of Object.entries(expected)) {
        const isAsExpected = isRight(field, read[field]!, values)
        // A field wrong from the start is entered with 0 instead of being absent.
        right[field] = (right[field] ?? 0) + (isAsExpected ? 1 : 0)
        if (!isAsExpected) tell(`${title}, ${field}: "${read[field]}" instead of "${values.join('" or "')}"`)
      }
    }
  } finally {
    await camera.close()
  }
  return { right, times }
}
