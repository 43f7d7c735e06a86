import type { Annotation } from '../../src/ocr/recognition'

/** A text as if it had been recognized without a mistake: each word with its place. Some services set signs apart. */
export function recognizedText(text: string, word = /\S+/g): Annotation {
  const words = text.split('\n').flatMap((line, row) =>
    [...line.matchAll(word)].map(({ 0: description, index }) => {
      const [left, right, top, bottom] = [index * 10, (index + description.length) * 10, row * 30, row * 30 + 18]
      const vertices = [
        [left, top],
        [right, top],
        [right, bottom],
        [left, bottom],
      ].map(([x, y]) => ({ x, y }))
      return { description, boundingPoly: { vertices } }
    }),
  )
  const spelled = words.map(({ description, boundingPoly }) => ({
    boundingBox: boundingPoly,
    symbols: Array.from(description, (letter) => ({ text: letter })),
  }))
  const page = {
    property: { detectedLanguages: [{ languageCode: 'es' }] },
    blocks: [{ paragraphs: [{ words: spelled }] }],
  }
  return {
    textAnnotations: [{ locale: 'es', description: text }, ...words],
    fullTextAnnotation: { pages: [page] },
  }
}
