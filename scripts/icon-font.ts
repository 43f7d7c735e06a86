import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import opentype, { type Font, type Path } from 'opentype.js'
import type { Plugin } from 'vite'

const root = join(import.meta.dirname, '..')
const lucide = join(root, 'node_modules/lucide-static/font')
/** The styles and the page load it from here. */
const fontFile = join(root, '.cache/icons.otf')
const em = 1000
/** Behind all of Lucide's. */
const firstOwnLetter = 0xf000

/** A picture of a folder "icons" as `--icon` or `content`: one of Lucide's, or a single path of our own. */
const picture = /url\("[\w./-]*icons\/([\w-]+)\.svg"\)/g

/**
 * Draws such pictures as letters of one small font. Each by itself would cost a slow phone some milliseconds, whenever
 * a screen is the first to show it.
 */
export function iconFont(): Plugin {
  const files = readdirSync(join(root, 'src'), { recursive: true, encoding: 'utf8' })
    .sort()
    .map((file) => join(root, 'src', file))
  const own = files.filter((file) => /icons[\\/][\w-]+\.svg$/.test(file))
  const lucideLetters: Record<string, number> = JSON.parse(readFileSync(join(lucide, 'codepoints.json'), 'utf8'))
  const letters = new Map<string, number>()
  /** The same in every process: a server goes on while tests write the font anew. */
  const letterOf = (name: string): number => {
    const place = own.findIndex((file) => basename(file, '.svg') === name)
    const letter = place < 0 ? lucideLetters[name] : firstOwnLetter + place
    if (!letter) throw new Error(`There is no drawing "${name}" for an icon`)
    letters.set(name, letter)
    return letter
  }
  const withLetters = (css: string) => css.replace(picture, (_, name: string) => `"\\${letterOf(name).toString(16)}"`)

  const writeFont = () => {
    const drawings = openLucide()
    const glyphs = [...letters].sort().map(([name, unicode]) => {
      const file = own[unicode - firstOwnLetter]
      const path = file ? ownDrawing(file) : (drawings.charToGlyph(String.fromCodePoint(unicode)).path as Path)
      return new opentype.Glyph({ name, unicode, advanceWidth: em, path })
    })
    const missing = new opentype.Glyph({ name: '.notdef', advanceWidth: em, path: new opentype.Path() })
    const font = new opentype.Font({
      familyName: 'Icons',
      styleName: 'Regular',
      unitsPerEm: em,
      ascender: em,
      descender: 0,
      glyphs: [missing, ...glyphs],
    })
    mkdirSync(join(root, '.cache'), { recursive: true })
    writeFileSync(fontFile, withoutTime(Buffer.from(font.toArrayBuffer())))
  }

  const styles = files.filter((file) => file.endsWith('.css')).map((file) => readFileSync(file, 'utf8'))
  for (const [declaration] of styles.join('').matchAll(/(?:--icon|content): url.*/g)) withLetters(declaration)
  writeFont()

  return {
    name: 'icon-font',
    config: () => ({
      css: {
        postcss: {
          plugins: [
            {
              postcssPlugin: 'icon-font',
              Declaration(declaration) {
                if (declaration.prop !== '--icon' && declaration.prop !== 'content') return
                const known = letters.size
                const value = withLetters(declaration.value)
                if (value !== declaration.value) declaration.value = value
                // Named while the server was running.
                if (letters.size > known) writeFont()
              },
            },
          ],
        },
      },
    }),
  }
}

/** The same icons make the same file, so that a build can be repeated. */
function withoutTime(font: Buffer): Buffer {
  const entry = font.indexOf('head')
  const table = font.readUInt32BE(entry + 8)
  const [sums, times] = [[entry + 4, table + 8] as const, [table + 20, table + 28] as const]
  for (const at of sums) font.fill(0, at, at + 4)
  for (const at of times) font.fill(0, at, at + 8)
  return font
}

function openLucide(): Font {
  const file = readFileSync(join(lucide, 'lucide.ttf'))
  // Its table of ligatures is broken, and nobody needs it: under another name it is passed over.
  file.write('none', file.indexOf('GSUB'), 'latin1')
  return opentype.parse(file.buffer.slice(file.byteOffset, file.byteOffset + file.length) as ArrayBuffer)
}

/** Its types describe the version before. */
const paths = opentype.Path as unknown as {
  fromSVG(path: string, options: { scale: number; flipYBase: number }): Path
}

function ownDrawing(file: string): Path {
  const [, size, path] = readFileSync(file, 'utf8').match(/viewBox="0 0 (\d+) .*? d="(.*?)"/s) ?? []
  if (!size || !path) throw new Error(`${file} has no single path in a square`)
  return paths.fromSVG(path, { scale: em / Number(size), flipYBase: Number(size) })
}
