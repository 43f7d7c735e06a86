import { connectPages } from './other_pages'

/** The data part of a message. */
export interface PushMessage {
  /** JSON text of a notification. */
  zel_data?: string
}

/** Sent through the channel "push"; one with `background` arrives as if the app were not on the screen. */
type Delivery = PushMessage & { background?: boolean }

const allowed = () => Notification.permission !== 'denied'

/**
 * Messages that reach this phone. The address of the page carries the one whose entry in the system's bar has started
 * the app (`/?push=...`), as JSON. Whoever blocks the page's notifications in the browser has refused them. */
export const pushMessaging = {
  requestPermission: async (): Promise<boolean> => allowed(),
  onMessage(foreground: (message: PushMessage) => void, background: (message: PushMessage) => void): void {
    const [, tapped] = location.search.match(/^\?push=(.+)/) ?? []
    if (tapped) {
      // A reload does not act on it again.
      history.replaceState(history.state, '', location.pathname)
      background({ zel_data: decodeURIComponent(tapped) })
    }
    connectPages('push', ({ background: inBackground, ...message }: Delivery) => {
      if (!allowed() || !localStorage.getItem('push_token')) return
      if (inBackground || document.hidden) background(message)
      else foreground(message)
    })
  },
  async getToken(): Promise<string> {
    if (!allowed()) throw new Error('Notifications are not allowed')
    const token = localStorage.getItem('push_token') ?? crypto.randomUUID()
    localStorage.setItem('push_token', token)
    return token
  },
  /** Takes the app's entries out of the system's bar, where a browser has none. */
  clearEntries(): void {},
  /** No message reaches the phone until a new token is asked for. */
  async deleteToken(): Promise<void> {
    localStorage.removeItem('push_token')
  },
}
