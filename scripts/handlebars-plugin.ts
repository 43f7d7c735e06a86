import Handlebars from 'handlebars'
import type { Plugin } from 'vite'

/** Compiles the templates at build time, so that only the small runtime travels to the phone. */
export function handlebarsTemplates(): Plugin {
  return {
    name: 'handlebars-templates',
    transform(source, id) {
      if (!id.endsWith('.hbs')) return undefined
      const compiled = Handlebars.precompile(source, { srcName: id, preventIndent: true }) as unknown as {
        code: string
      }
      return {
        code: `import Handlebars from 'handlebars/runtime'\nexport default Handlebars.template(${compiled.code})`,
        map: null,
      }
    },
  }
}
