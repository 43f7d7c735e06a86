import Handlebars, { type HelperDelegate, type TemplateDelegate } from 'handlebars/runtime'

const templates: Record<string, TemplateDelegate | undefined> = {}

/** Registers compiled templates under their names; each can be included by its name too. */
export function addTemplates(compiled: Record<string, TemplateDelegate>): void {
  for (const [name, template] of Object.entries(compiled)) {
    if (templates[name]) throw new Error(`Two templates are named "${name}"`)
    templates[name] = template
    Handlebars.registerPartial(name, template)
  }
}

/** Functions that templates call by name. */
export function addHelpers(helpers: Record<string, HelperDelegate>): void {
  for (const [name, helper] of Object.entries(helpers)) Handlebars.registerHelper(name, helper)
}

/** Markup that a helper has built itself: its dynamic texts must be escaped already. */
export const safeMarkup = (markup: string) => new Handlebars.SafeString(markup)

export const escapeMarkup = (text: unknown): string => Handlebars.escapeExpression(text as string)

export function renderTemplate(name: string, data: unknown): string {
  const template = templates[name]
  if (!template) throw new Error(`There is no template "${name}"`)
  return template(data)
}

/** Renders a template into an element, in place of its content. */
export function loadPartialTemplate(name: string, container: Element, data: unknown): void {
  container.innerHTML = renderTemplate(name, data)
}
