import { globalConfig } from '../core/config/global'
import { controllerMember } from '../core/registry'

/** What a feature says of one of its screens; the name is the template's and the history's. */
export interface Screen {
  /**
   * Opens the screen: the animation first, then the arguments it was opened with before. The history,
   * links and replays call it. Without it, the member of `controller` with the screen's name is called.
   */
  // biome-ignore lint/suspicious/noExplicitAny: each screen has its own arguments
  open?: (...args: any[]) => unknown
  /** "variant:animation" or "variant:animation:tool"; without it the default header. */
  header?: string
  /** The block of the action bar ("add"; what follows a ":" is not read); without it none. */
  footer?: string
  /** The ground that the incoming page gets before it moves. */
  ground?: 'white' | 'black'
  /** Which bars leave: both before the page moves, or the action bar while it moves. */
  hides?: 'bars' | 'action bar'
  /** Shows one record: reached again, it shows the new record instead of the first. */
  showsOneRecord?: boolean
  /** Fills the sheet from below before the header's search button opens it. */
  fillPanel?: () => unknown
  /** The hardware back button asks here whether to leave the app. */
  asksBeforeExit?: boolean
  /** The hardware back button on this screen, in place of going back; true: handled. */
  onHardwareBack?: () => boolean
  /** Runs when the screen is in place; the change ends when its promise resolves. */
  // biome-ignore lint/suspicious/noExplicitAny: each screen has its own data
  afterRender?: (data: any) => unknown
}

const screens: Record<string, Screen | undefined> = {}

export function addScreens(added: Record<string, Screen>): void {
  for (const [name, screen] of Object.entries(added)) {
    if (screens[name]) throw new Error(`Two screens are named "${name}"`)
    screens[name] = screen
    if (screen.header) globalConfig.ux.header[name] = screen.header
    if (screen.footer) globalConfig.ux.footer[name] = screen.footer
  }
}

export const screenNamed = (name: string): Screen => screens[name] ?? {}

// biome-ignore lint/suspicious/noExplicitAny: each action has its own arguments
type Action = (...args: any[]) => unknown
const actions: Record<string, Action | undefined> = {}

/** Actions that the history can run again by name: those that an expired token or a push message has parked. */
export function addReplayableActions(added: Record<string, Action>): void {
  Object.assign(actions, added)
}

/** What a name of the history, a parked action or a route stands for. */
export const targetNamed = (name: string): Action | undefined =>
  screens[name]?.open ?? actions[name] ?? controllerMember(name)
