// biome-ignore lint/suspicious/noExplicitAny: any function can be a socket
type AnyFunction = (...args: any[]) => any

/** A call that this folder makes and a later one answers; until somebody plugs in, it gives the neutral answer. */
type Socket<F extends AnyFunction> = F & { plug(answer: F): void }

export function socket<F extends AnyFunction>(neutral: F): Socket<F> {
  let answer = neutral
  const call = (...args: Parameters<F>): ReturnType<F> => answer(...args)
  return Object.assign(call as F, {
    plug(given: F) {
      answer = given
    },
  })
}
