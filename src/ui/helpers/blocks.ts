import type { HelperDelegate, HelperOptions } from 'handlebars/runtime'

// biome-ignore lint/suspicious/noExplicitAny: templates pass whatever their data holds
export type Test = (...args: any[]) => unknown

/**
 * A block helper: renders its block where the test holds, else what stands behind "else". As every helper,
 * the test gets the call record after the arguments of the template, so in the place of a missing one.
 */
export function when(test: Test): HelperDelegate {
  return function (this: unknown, ...args) {
    const call: HelperOptions = args.at(-1)
    return test(...args) ? call.fn(this) : call.inverse(this)
  }
}

/** The same for helpers that are also used as a value. */
export function whenOrValue(test: Test): HelperDelegate {
  const block = when(test)
  return function (this: unknown, ...args) {
    const isBlock = Boolean((args.at(-1) as HelperOptions).fn)
    return isBlock ? block.apply(this, args as Parameters<HelperDelegate>) : test(...args)
  }
}
