/**
 * A browser rings what a script focuses, also for a finger, which has no use for it. While `data-touch` is there nothing
 * is ringed; it goes with the first key that moves the focus.
 */
export function ringForKeysOnly(): void {
  const { dataset } = document.documentElement
  // Set before the first screen is drawn: later, the browser would compute all styles once more.
  if (matchMedia('(pointer: coarse)').matches) dataset.touch = ''
  document.addEventListener('keydown', ({ key }) => /^(Tab|Arrow)/.test(key) && delete dataset.touch, true)
  document.addEventListener('pointerdown', ({ pointerType }) => {
    if (pointerType === 'touch' && dataset.touch === undefined) dataset.touch = ''
  })
}
