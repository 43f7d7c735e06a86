import { controllerMember } from '../core/registry'

// biome-ignore lint/suspicious/noExplicitAny: each action has its own arguments
type Action = (...args: any[]) => unknown
const actions: Record<string, Action | undefined> = {}

/** Actions that the history can run again by name: those that an expired token or a push message has parked. */
export function addReplayableActions(added: Record<string, Action>): void {
  Object.assign(actions, added)
}

/** What a name of the history, a parked action or a route stands for. */
export const targetNamed = (name: string): Action | undefined => actions[name] ?? controllerMember(name)
