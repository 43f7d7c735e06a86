import Handlebars, { type HelperDelegate, type HelperOptions, type TemplateDelegate } from 'handlebars/runtime'

/** The templates' compiler finds the names of all helpers by these two types. */
// biome-ignore lint/suspicious/noExplicitAny: templates pass whatever their data holds
export type Helpers = Record<string, (...args: any[]) => unknown>
export type BlockHelpers = Record<string, HelperDelegate>

/** Functions that templates call by name, with the arguments that stand there and no others. */
export function addHelpers(helpers: Helpers): void {
  for (const [name, helper] of Object.entries(helpers))
    Handlebars.registerHelper(name, (...args) => helper(...args.slice(0, -1)))
}

/**
 * Tests for `{{#name …}}`, which draws its block where the test holds, else what stands behind "else". In the place
 * of a value it is the test's answer.
 */
export function addConditions(tests: Helpers): void {
  for (const [name, test] of Object.entries(tests)) {
    Handlebars.registerHelper(name, function (this: unknown, ...args) {
      const call: HelperOptions = args.pop()
      const answer = test(...args)
      if (!call.fn) return answer
      return answer ? call.fn(this) : call.inverse(this)
    })
  }
}

/** Those that draw their block themselves or need the data of the whole render: the engine's own record comes last. */
export function addBlockHelpers(helpers: BlockHelpers): void {
  for (const [name, helper] of Object.entries(helpers)) Handlebars.registerHelper(name, helper)
}

/** Markup that a helper has built itself: its dynamic texts must be escaped already. */
export const safeMarkup = (markup: string) => new Handlebars.SafeString(markup)

export const escapeMarkup = (text: unknown): string => Handlebars.escapeExpression(text as string)

export const hasTemplate = (name: string): boolean => name in Handlebars.partials

/** A template is known by its file's name once it has been loaded. */
export function renderTemplate(name: string, data: unknown): string {
  const template: TemplateDelegate | undefined = Handlebars.partials[name]
  if (!template) throw new Error(`There is no template "${name}"`)
  return template(data)
}

/** Renders a template into an element, in place of its content. */
export function loadPartialTemplate(name: string, container: Element, data: unknown): void {
  container.innerHTML = renderTemplate(name, data)
}
