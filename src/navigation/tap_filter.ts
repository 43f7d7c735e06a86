import { globalConfig } from '../core/config/global'
import { DeviceProvider } from '../core/device_provider'
import { keyboard } from '../platform/keyboard'

/** The longest press that still is a tap, in ms. */
const tapTime = 300
/** A click that comes sooner than this after a touch is the web view's echo of it. */
const syntheticClickWindow = 500

/** When the tap in progress began; 0: none is. */
let touchstartTimestamp = 0
let lastTouchTapTimestamp = 0

/**
 * Whether an event completes a tap. Shared by every handler, so that one touch gives one action:
 * the first who asks about a touch gets it, and the click that the web view makes of it is refused.
 */
export function performClick(eventType: string, eventTimestamp: number): boolean {
  leaveInput()
  return completesTap(eventType, Math.abs(eventTimestamp))
}

export function completesTap(eventType: string, time: number): boolean {
  if (eventType === 'click' && lastTouchTapTimestamp && Math.abs(time - lastTouchTapTimestamp) < syntheticClickWindow)
    return false
  const start = touchstartTimestamp
  touchstartTimestamp = eventType === 'touchstart' ? time : 0
  if (eventType === 'click') return true
  if (eventType !== 'touchend' || !start || Math.abs(time - start) > tapTime) return false
  lastTouchTapTimestamp = time
  return true
}

/** A touch on a button closes the soft keyboard, which would cover what comes next. */
function leaveInput(): void {
  if (globalConfig.web) return
  const device = new DeviceProvider()
  if (device.checkPlatform('ios')) {
    if (keyboard.isVisible) keyboard.hide()
  } else if (device.checkPlatform('android')) {
    const focused = document.activeElement
    if (focused instanceof HTMLInputElement || focused instanceof HTMLTextAreaElement) focused.blur()
  }
}
