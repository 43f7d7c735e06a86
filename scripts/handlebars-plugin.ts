import Handlebars from 'handlebars'
import type { Plugin } from 'vite'

/** Compiles the templates at build time, so that only the small runtime travels to the phone. */
export function handlebarsTemplates(): Plugin {
  return {
    name: 'handlebars-templates',
    transform(source, id) {
      if (!id.endsWith('.hbs')) return undefined
      const compiled = Handlebars.precompile(withoutIndent(source), { preventIndent: true }) as string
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
