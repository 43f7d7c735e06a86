export interface ChosenOption {
  name: string
  value: string
  entity: string
}

/** What a choice does, by the name that its selector was opened with. Values come as texts. */
interface SelectionActions {
  /** False, or its promise, when it has come to nothing. */
  chosen?: Record<string, (name: string, value: string, entity: string) => unknown>
  /** Several options, or none. */
  chosenSeveral?: Record<string, (options: ChosenOption[], entity: string) => unknown>
  /** The remove button beside a chosen value. */
  removed?: Record<string, (entity: string) => unknown>
}

const actions = { chosen: {}, chosenSeveral: {}, removed: {} } satisfies SelectionActions as Required<SelectionActions>

export function addSelectionActions({ chosen, chosenSeveral, removed }: SelectionActions): void {
  Object.assign(actions.chosen, chosen)
  Object.assign(actions.chosenSeveral, chosenSeveral)
  Object.assign(actions.removed, removed)
}

export const selectionAction = (action: string, name: string, value: string, entity: string): unknown =>
  actions.chosen[action]?.(name, value, entity)

export function multipleSelectionAction(action: string, options: ChosenOption[], entity: string): void {
  actions.chosenSeveral[action]?.(options, entity)
}

export function removeSelectionHandler({ dataset: { action = '', entity = '' } }: HTMLElement): void {
  actions.removed[action]?.(entity)
}
