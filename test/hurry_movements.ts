/** Runs in the page: a machine without a graphics card takes a fifth of its time to draw what moves. */
export function hurryMovements(): void {
  const hurry = (movement: Animation) => Object.assign(movement, { playbackRate: 4 })
  const { animate } = Element.prototype
  Element.prototype.animate = function (...movement) {
    return hurry(animate.apply(this, movement))
  }
  addEventListener('transitionrun', ({ target }) => (target as Element).getAnimations().forEach(hurry), true)
}
