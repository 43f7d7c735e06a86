import { join } from 'node:path'
import Handlebars from 'handlebars'
import type { Plugin } from 'vite'
import { helperNames } from './helper-names.ts'

const sources = join(import.meta.dirname, '../src')

/**
 * Compiles the templates at build time, so that only the small runtime travels to the phone. A call of a helper that
 * doesn't exist fails here, not on somebody's screen.
 */
export function handlebarsTemplates(): Plugin {
  let knownHelpers: Record<string, boolean> | undefined
  return {
    name: 'handlebars-templates',
    watchChange(file) {
      if (file.endsWith('.ts')) knownHelpers = undefined
    },
    transform(source, id) {
      if (!id.endsWith('.hbs')) return undefined
      knownHelpers ??= Object.fromEntries(helperNames(sources).map((name) => [name, true]))
      const compiled = Handlebars.precompile(withoutIndent(source), {
        preventIndent: true,
        knownHelpers,
        knownHelpersOnly: true,
      }) as string
      return {
        code: `import Handlebars from 'handlebars/runtime'\nexport default Handlebars.template(${withoutBallast(compiled)})`,
        map: null,
      }
    },
  }
}

/** Nobody sees it in the page, and it is a tenth of the markup. */
const withoutIndent = (source: string): string => source.replace(/\n\s+/g, '\n')

/** Every call notes its line for error messages, and every block brings a stand-in for runtimes older than ours. */
const withoutBallast = (compiled: string): string =>
  compiled
    .replace(/,"loc":\{"start":\{[^}]*\},"end":\{[^}]*\}\}/g, '')
    .replace(/(container\.lookupProperty) \|\| function\(parent, propertyName\) \{.*?return undefined\s*\}/gs, '$1')
