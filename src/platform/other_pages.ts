/** On a phone the app runs once. In a browser it can be open on several pages, which share what they keep. */

/** Runs the jobs of one name one after another, whichever page they run on. A job may not wait for its own name. */
export function inTurn<T>(name: string, job: () => Promise<T>): Promise<T> {
  return navigator.locks.request(name, job) as Promise<T>
}

/** A line to the same part of the app on the other pages; returns what sends to them. */
export function connectPages<T>(name: string, receive: (message: T) => void): (message: T) => void {
  const channel = new BroadcastChannel(name)
  channel.onmessage = ({ data }) => receive(data)
  return (message) => channel.postMessage(message)
}
