import Handlebars, { type TemplateDelegate } from 'handlebars/runtime'
import shell from '../index.html?raw'
import '../src/ui/styles/index.css'
import { withShared } from '../src/core/late'
import { registerHelpers } from '../src/ui/helpers'

/** Draws the app's page as it stands before the first screen. */
export function drawPage(): void {
  const app = new DOMParser().parseFromString(shell, 'text/html').querySelector('.app')
  if (!app) throw new Error('index.html holds no app')
  for (const { name } of [...document.body.attributes]) document.body.removeAttribute(name)
  document.body.replaceChildren(document.adoptNode(app))
}

/** Loads every template of the app, the helpers that belong to no feature, and what the test's features share. */
export async function loadTemplates(): Promise<void> {
  registerHelpers()
  await withShared(() => Promise.all([import('../src/vistas/all'), import('../src/ui/helpers/late')]))
}

/** Templates of a test's own. */
export function addTemplates(templates: Record<string, (data: never) => string>): void {
  for (const [name, template] of Object.entries(templates))
    Handlebars.registerPartial(name, template as TemplateDelegate)
}
