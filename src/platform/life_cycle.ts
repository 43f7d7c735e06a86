import { whenIdle } from './idle'

/** The app's life as the phone tells it: ready, back in the foreground, back button, end. */

/** Calls once the device services can be used: in a browser they are there from the start. */
export const onDeviceReady = (listener: () => void): void => queueMicrotask(listener)

/** The app comes back to the foreground. */
export function onResume(listener: (event: Event) => void): void {
  document.addEventListener('visibilitychange', (event) => {
    if (document.visibilityState === 'visible') listener(event)
  })
}

/** How many presses of the back button reach the app before it is tapped again: more than screens lie over one another. */
const backSteps = 10

/**
 * The browser's Back is the hardware button. Entries of the page's own history lie beneath the app, and each press
 * uses one up; the next tap adds it again, because browsers skip entries that were added without one.
 */
export function onBackButton(listener: (event: Event) => void): void {
  const step = (): number => history.state?.backStep ?? 0
  let last = step()
  const addStep = () => {
    history.pushState({ backStep: step() + 1 }, '')
    last = step()
  }
  // One serves the next press; more at once would hold up a slow phone.
  const fill = () => {
    if (step() >= backSteps) return
    addStep()
    whenIdle(fill)
  }
  if (last === 0) addStep()
  setTimeout(() => whenIdle(fill), 5000)
  // A tap that a finger has made ends without a click.
  for (const event of ['click', 'touchend']) document.addEventListener(event, fill, true)
  window.addEventListener('popstate', (event) => {
    const isBack = step() < last
    last = step()
    if (last === 0) fill()
    if (isBack) listener(event)
  })
}

/** Leaves an empty page: a browser lets nobody close what the user has opened. */
export const exitApp = (): void => location.replace('about:blank')

export const restartApp = (): void => location.reload()
