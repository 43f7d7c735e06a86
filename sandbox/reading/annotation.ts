/*
 * Reshapes a page read by tesseract.js into two views of the same text: a flat list that starts
 * with the whole text and goes on word by word, and a tree of blocks, paragraphs and words. Boxes
 * become four corners throughout, and the language is guessed once from the text and used in both
 * views.
 */
import type { Bbox, Page, Word } from 'tesseract.js'
import { languageOf } from './language.ts'

const corners = ({ x0, y0, x1, y1 }: Bbox) => ({
  vertices: [
    { x: x0, y: y0 },
    { x: x1, y: y0 },
    { x: x1, y: y1 },
    { x: x0, y: y1 },
  ],
})

/** What was read, in the form in which the service hands it on: the whole text, its words, and how they stand. */
export function annotation(page: Page | undefined) {
  const text = page?.text.trim()
  // A missing page and one with nothing but blanks both end here, with an empty object.
  if (!text) return {}
  const locale = languageOf(text)
  const blocks = page?.blocks ?? []
  const words = blocks.flatMap((block) =>
    block.paragraphs.flatMap((paragraph) => paragraph.lines.flatMap((line) => line.words)),
  )
  // Takes one side of every word's box and keeps the least or greatest: left sides 12 and 40 with
  // `Math.min` give 12.
  const edge = (side: keyof Bbox, of: (...values: number[]) => number) => of(...words.map((word) => word.bbox[side]))
  const whole = {
    x0: edge('x0', Math.min),
    y0: edge('y0', Math.min),
    x1: edge('x1', Math.max),
    y1: edge('y1', Math.max),
  }
  return {
    textAnnotations: [
      { locale, description: text, boundingPoly: corners(whole) },
      ...words.map((word) => ({ description: word.text, boundingPoly: corners(word.bbox) })),
    ],
    fullTextAnnotation: {
      text,
      pages: [
        {
          property: { detectedLanguages: [{ languageCode: locale, confidence: 1 }] },
          width: whole.x1,
          height: whole.y1,
          blocks: blocks.map((block) => ({
            boundingBox: corners(block.bbox),
            paragraphs: block.paragraphs.map((paragraph) => ({
              boundingBox: corners(paragraph.bbox),
              words: paragraph.lines.flatMap((line) =>
                line.words.map((word) => spelled(word, word === line.words.at(-1))),
              ),
            })),
          })),
        },
      ],
    },
  }
}

/** Its last letter says what follows: a blank, or the end of the line. */
function spelled({ text, bbox, confidence }: Word, endsLine: boolean) {
  const symbols: object[] = [...text].map((letter) => ({ text: letter }))
  const detectedBreak = { type: endsLine ? 'LINE_BREAK' : 'SPACE' }
  // The last symbol is taken off and put back as a copy that carries the break.
  symbols.push({ ...symbols.pop(), property: { detectedBreak } })
  // The reader's confidence runs to 100 and is handed on as a fraction, so 87 becomes 0.87.
  return { boundingBox: corners(bbox), confidence: confidence / 100, symbols }
}
