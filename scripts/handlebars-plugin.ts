import { readdirSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import Handlebars from 'handlebars'
import type { Plugin } from 'vite'
import { helperNames } from './helper-names.ts'

const sources = join(import.meta.dirname, '../src')
const folder = join(sources, 'vistas')
const allTemplates = join(folder, 'all.ts')

/**
 * Compiles the templates at build time, so that only the small runtime travels to the phone. A call of a helper that
 * doesn't exist fails here, not on somebody's screen. A template that is loaded is known by its file's name, and brings
 * along those that it includes.
 */
export function handlebarsTemplates(): Plugin {
  let knownHelpers: Record<string, boolean> | undefined
  let isServed = false

  function registration(source: string, id: string): string {
    knownHelpers ??= Object.fromEntries(helperNames(sources).map((name) => [name, true]))
    const compiled = Handlebars.precompile(withoutIndent(source), {
      preventIndent: true,
      knownHelpers,
      knownHelpersOnly: true,
    }) as string
    const name = JSON.stringify(basename(id, '.hbs'))
    return `Handlebars.registerPartial(${name}, Handlebars.template(${withoutBallast(compiled)}))`
  }

  return {
    name: 'handlebars-templates',
    configResolved({ command }) {
      isServed = command === 'serve'
    },
    watchChange(file) {
      if (file.endsWith('.ts')) knownHelpers = undefined
    },
    /** A template that comes or goes changes the file that holds all of them. */
    hotUpdate({ type, file, modules }) {
      const all = this.environment.moduleGraph.getModuleById(allTemplates)
      if (type !== 'update' && file.endsWith('.hbs') && all) return [...modules, all]
      return undefined
    },
    /** Unbundled, hundreds of templates would be as many requests. */
    load(id) {
      if (!isServed || id !== allTemplates) return undefined
      const files = templates().map((path) => join(folder, path))
      for (const file of files) this.addWatchFile(file)
      return [runtime, ...files.map((file) => registration(readFileSync(file, 'utf8'), file))].join('\n')
    },
    transform(source, id) {
      if (!id.endsWith('.hbs')) return undefined
      const imports = includedIn(source).map((name) => `import ${JSON.stringify(fileOf(name, id))}`)
      return { code: [runtime, ...imports, registration(source, id)].join('\n'), map: null }
    },
  }
}

const runtime = "import Handlebars from 'handlebars/runtime'"

const templates = () =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((path) => path.endsWith('.hbs'))

/** The names of the templates that one includes, without those that it defines itself or that its data name. */
function includedIn(source: string): string[] {
  const named = (pattern: RegExp) => new Set([...source.matchAll(pattern)].map(([, name]) => name as string))
  const own = named(/\{\{~?#\*inline "(.+?)"/g)
  return [...named(/\{\{~?#?>\s*([\w-]+)/g)].filter((name) => !own.has(name))
}

function fileOf(name: string, includer: string): string {
  const [file, another] = templates().filter((path) => basename(path) === `${name}.hbs`)
  if (!file) throw new Error(`${includer} includes "${name}", which is no template`)
  if (another) throw new Error(`Two templates are named "${name}"`)
  return join(folder, file)
}

/** Nobody sees it in the page, and it is a tenth of the markup. */
const withoutIndent = (source: string): string => source.replace(/\n\s+/g, '\n')

/** Every call notes its line for error messages, and every block brings a stand-in for runtimes older than ours. */
const withoutBallast = (compiled: string): string =>
  compiled
    .replace(/,"loc":\{"start":\{[^}]*\},"end":\{[^}]*\}\}/g, '')
    .replace(/(container\.lookupProperty) \|\| function\(parent, propertyName\) \{.*?return undefined\s*\}/gs, '$1')
