import { connectPages } from './other_pages'

/** The data part of a message. */
export interface PushMessage {
  /** JSON text of a notification. */
  zel_data?: string
}

/** Sent through the channel "push"; one with `background` arrives as if the app were not on the screen. */
type Delivery = PushMessage & { background?: boolean }

const allowed = () => Notification.permission !== 'denied'

/** Messages that reach this phone; whoever blocks the page's notifications in the browser has refused them. */
export const pushMessaging = {
  requestPermission: async (): Promise<boolean> => allowed(),
  onMessage(foreground: (message: PushMessage) => void, background: (message: PushMessage) => void): void {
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
  /** No message reaches the phone until a new token is asked for. */
  async deleteToken(): Promise<void> {
    localStorage.removeItem('push_token')
  },
}
