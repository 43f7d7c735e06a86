import shell from '../index.html?raw'
import '../src/ui/styles/index.css'
import { registerHelpers } from '../src/ui/helpers'
import { addTemplates } from '../src/ui/templates'

/** Draws the app's page as it stands before the first screen. */
export function drawPage(): void {
  const app = new DOMParser().parseFromString(shell, 'text/html').querySelector('.app')
  if (!app) throw new Error('index.html holds no app')
  for (const { name } of [...document.body.attributes]) document.body.removeAttribute(name)
  document.body.replaceChildren(document.adoptNode(app))
}

const compiled = import.meta.glob<Parameters<typeof addTemplates>[0][string]>('../src/vistas/**/*.hbs', {
  eager: true,
  import: 'default',
})

/** Registers every template of the app and the helpers that belong to no feature; once a test file. */
export function loadTemplates(): void {
  registerHelpers()
  const named = Object.entries(compiled).map(([path, template]) => [path.replace(/.*\/(.*)\.hbs/, '$1'), template])
  addTemplates(Object.fromEntries(named))
}
