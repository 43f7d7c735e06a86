/**
 * How the app's parts reach one another. Each folder adds its own entries to these two interfaces
 * (`declare module '../core/registry'`) and registers the objects behind them; markup and the
 * history find their targets here too.
 */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface Modules {}
/** Screens and actions by their route names. Members may not rely on `this`. */
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface Controller {}

function registryOf<T extends object>(kind: string): T {
  return new Proxy({} as T, {
    get(entries, name) {
      if (name in entries) return Reflect.get(entries, name)
      throw new Error(`No ${kind} is registered as "${String(name)}"`)
    },
  })
}

export const modules = registryOf<Modules>('module')
export const controller = registryOf<Controller>('member of the controller')

/** What others get of a file, by name. lodash has the same, and the first screen would wait for it. */
export const offer = <Code extends object, Name extends keyof Code>(code: Code, ...names: Name[]): Pick<Code, Name> =>
  Object.fromEntries(names.map((name) => [name, code[name]])) as Pick<Code, Name>

export function register<Name extends keyof Modules>(name: Name, module: Modules[Name]): void {
  modules[name] = module
}

export function addToController(members: Partial<Controller>): void {
  Object.assign(controller, members)
}

/** The member of `controller` that a text names, or nothing: for names that come from markup or the history. */
export function controllerMember(name: string): ((...args: unknown[]) => unknown) | undefined {
  return Object.hasOwn(controller, name) ? Reflect.get(controller, name) : undefined
}
