import { setTimeout as wait } from 'node:timers/promises'

/** What is to go wrong with the next requests; see the README. */
export interface Fault {
  method?: string
  /** The path without its query; "*" stands for anything. */
  path: string
  status?: number
  body?: unknown
  /** Milliseconds before the answer leaves. */
  delay?: number
  /** Keeps the answer back until a list of faults comes that no longer does. */
  hold?: boolean
  /** Cuts the line before the request takes effect, or after it has. */
  drop?: 'before' | 'after'
  /** How often; without it, until the faults are replaced. */
  times?: number
  /** The header of whose requests it waits for; without it, everybody's. */
  authorization?: string
}

export class Faults {
  private list: Fault[] = []
  private readonly held = new Map<() => void, Fault>()

  replace(list: Fault[]): void {
    this.list = list.map((fault) => ({ ...fault }))
    for (const [letGo, fault] of this.held) {
      if (this.holds(fault)) continue
      this.held.delete(letGo)
      letGo()
    }
  }

  /** For one session, beside those that wait for others. */
  add(list: Fault[], authorization: string | undefined): void {
    this.list.unshift(...list.map((fault) => ({ ...fault, authorization })))
  }

  /** Until the answer may leave that a fault keeps back. */
  async passed(fault: Fault): Promise<void> {
    if (fault.delay) await wait(fault.delay)
    if (this.holds(fault)) await new Promise<void>((letGo) => this.held.set(letGo, fault))
  }

  private holds({ method, path }: Fault): boolean {
    return this.list.some((one) => one.hold && one.method === method && one.path === path)
  }

  /** The first fault that meets the request; counts it. */
  meet(method: string, path: string, authorization: string | undefined): Fault | undefined {
    const fault = this.list.find(
      (one) => one.times !== 0 && meets(one, method, path) && (one.authorization ?? authorization) === authorization,
    )
    if (fault?.times) fault.times -= 1
    return fault
  }
}

/** Whether a fault is meant for such a request. */
export function meets(fault: Fault, method: string, path: string): boolean {
  if ((fault.method ?? method).toUpperCase() !== method) return false
  const parts = fault.path.split('*').map((part) => part.replace(/[.+?^${}()|[\]\\]/g, '\\$&'))
  return new RegExp(`^${parts.join('.*')}$`).test(path)
}

/** What the service itself would say with a status. */
export function usualBody(status: number, origin: string): object {
  if (status === 401) return { message: 'Unauthenticated.' }
  if (status === 403) return { message: 'This action is unauthorized.' }
  if (status === 451) return { error_info: { auth_url: `${origin}/sandbox/pages/authorize` } }
  return { status: 'error', message: `Fault ${status}` }
}
