/** What the browser does beside the pages. It takes as much of a machine as they do. */
const costly = ['WebUIOmniboxPopup', 'WebUIOmniboxAimPopup', 'WebUIOmniboxFullPopup', 'SpareRendererForSitePerProcess']

/** What Playwright switches off by itself: only the last list counts. */
const unsteady = [
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'HttpsUpgrades',
  'HttpsFirstBalancedModeAutoEnable',
  'MediaRouter',
  'PaintHolding',
  'ThirdPartyStoragePartitioning',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'OptimizationHints',
  'NetworkTimeServiceQuerying',
  'AimEnabled',
  'PreconnectToSearch',
]

/** How long a test waits for one thing before it says what is missing, in ms. A busy machine takes its time. */
export const patience = 1000 * Number(process.env.PATIENCE ?? 90)

export const launchOptions = {
  executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium-headless-shell',
  args: [`--disable-features=${[...costly, ...unsteady]}`],
}

/** Runs in the page: a machine without a graphics card takes a fifth of its time to draw what moves. */
export function hurryMovements(): void {
  const hurry = (movement: Animation) => Object.assign(movement, { playbackRate: 4 })
  const { animate } = Element.prototype
  Element.prototype.animate = function (...movement) {
    return hurry(animate.apply(this, movement))
  }
  addEventListener('transitionrun', ({ target }) => (target as Element).getAnimations().forEach(hurry), true)
}
