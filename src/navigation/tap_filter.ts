import { DeviceProvider } from '../core/device_provider'
import { keyboard } from '../platform/keyboard'

/** The longest press that still is a tap, in ms. */
const tapTime = 300
/** A click that comes sooner than this after a touch is the web view's echo of it. */
const syntheticClickWindow = 500

/** When the touch in progress began; 0: none does. */
let touchstartTimestamp = 0
let lastTouchTapTimestamp = 0
/** The end of the last touch that was too long for a tap. */
let lastLongTouchTimestamp = 0

/**
 * Whether an event completes a tap. Every handler shares it, so that one touch gives one action: the first who
 * asks gets it, and the click that the web view makes of the same touch is refused.
 */
export function performClick(eventType: string, eventTimestamp: number): boolean {
  leaveInput(eventType)
  return completesTap(eventType, Math.abs(eventTimestamp))
}

export function completesTap(eventType: string, time: number): boolean {
  if (eventType === 'click') return completesClick(time)
  const start = touchstartTimestamp
  touchstartTimestamp = eventType === 'touchstart' ? time : 0
  if (eventType !== 'touchend' || !start) return false
  const isTap = time - start <= tapTime
  if (isTap) lastTouchTapTimestamp = time
  else lastLongTouchTimestamp = time
  return isTap
}

function completesClick(time: number): boolean {
  const follows = (touch: number) => touch > 0 && Math.abs(time - touch) < syntheticClickWindow
  // A slow touch counts through its click, however soon it comes after a tap; that too is for the first who asks.
  const isOfLongTouch = lastLongTouchTimestamp > lastTouchTapTimestamp && follows(lastLongTouchTimestamp)
  if (!isOfLongTouch && follows(lastTouchTapTimestamp)) return false
  touchstartTimestamp = 0
  if (isOfLongTouch) lastTouchTapTimestamp = time
  return true
}

/**
 * A touch on a button closes the soft keyboard, which would cover what comes next, and has what was typed read: it is
 * cancelled, so that the browser moves no focus. The click of a mouse has moved it, perhaps into another input.
 */
function leaveInput(eventType: string): void {
  const device = new DeviceProvider()
  if (device.checkPlatform('ios')) {
    if (keyboard.isVisible) keyboard.hide()
  } else if (device.checkPlatform('android') || eventType !== 'click') {
    const focused = document.activeElement
    if (focused instanceof HTMLInputElement || focused instanceof HTMLTextAreaElement) focused.blur()
  }
}
