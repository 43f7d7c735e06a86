import type { AnimationItem } from 'lottie-web'
import { lateFile } from '../core/late'
import { isMotionReduced } from './movement/tween'

/** The player without scripts: it draws the same, and files can't run code. */
const loadPlayer = lateFile(async () => (await import('lottie-web/build/player/lottie_light')).default)

/** Counts the times everything was stopped: an animation whose player arrives later than that isn't wanted any more. */
let stops = 0

/**
 * Plays "assets/lottie/NAME.json" in the element with that id, once or in a loop. Resolves with the player's
 * handle, or nothing when the element has gone meanwhile.
 */
export async function handleLottieAnimation(
  containerId: string,
  name: string,
  loop?: boolean,
): Promise<AnimationItem | undefined> {
  const asked = stops
  const player = await loadPlayer()
  const container = document.getElementById(containerId)
  if (!container || asked !== stops) return undefined
  const isStill = isMotionReduced()
  const animation = player.loadAnimation({
    container,
    name,
    path: `assets/lottie/${name}.json`,
    renderer: 'svg',
    loop: loop === true,
    autoplay: !isStill,
  })
  // Who wants no motion sees the last picture, which tells the same.
  if (isStill) animation.addEventListener('DOMLoaded', () => animation.goToAndStop(animation.totalFrames - 1, true))
  return animation
}

/** Ends and removes all that play, when what holds them closes. */
export async function destroyLottieAnimations(): Promise<void> {
  stops += 1
  const player = await loadPlayer()
  player.destroy()
}
