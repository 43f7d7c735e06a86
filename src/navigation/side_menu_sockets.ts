import { socket } from '../core/socket'

/** What the menu, and not only it, asks features about its user. */
export const sideMenuSockets = {
  showConciliationsOption: socket(() => false),
  showExternalConciliationsOption: socket(() => false),
  /** How many people the user can act for today. */
  countDelegations: socket(() => 0),
  /** The last digits of the user's company card. */
  cardDigits: socket<() => string | false>(() => false),
}
