import { afterEach, beforeEach, expect, test } from 'vitest'
import { movementBegins, preferReducedMotion } from '../../test/user'
import { shakeX, syncRotation } from './effects'
import { destroyLottieAnimations, handleLottieAnimation } from './vector_animations'

let element: HTMLElement

beforeEach(() => {
  document.body.innerHTML = '<div id="scene" style="width: 200px; height: 200px"></div>'
  element = document.getElementById('scene')!
})

afterEach(() => preferReducedMotion(false))

test('a refused form shakes for a second and stands where it stood', async () => {
  const before = element.outerHTML
  const begun = movementBegins()
  const shaken = shakeX(element, 7, -7, 100, 5)
  await begun
  expect(element.getBoundingClientRect().x).not.toBe(8)
  const [shake] = element.getAnimations()
  expect(shake?.effect?.getComputedTiming().endTime).toBe(1000)
  shake?.finish()
  await shaken
  expect(element.outerHTML).toBe(before)
})

test('the icon turns until it is told to stop, and stays as it then stands', async () => {
  const angle = () => getComputedStyle(element).rotate
  syncRotation(element, 'stop')
  expect(angle()).toBe('none')
  syncRotation(element, 'start', 750)
  await expect.poll(angle).not.toBe('none')
  syncRotation(element, 'stop')
  const stopped = angle()
  await new Promise((resolve) => setTimeout(resolve, 60))
  expect(angle()).toBe(stopped)
})

test('a vector animation plays and leaves nothing behind', async () => {
  const animation = await handleLottieAnimation('scene', 'pin-change-success')
  await expect.poll(() => animation?.currentFrame).toBeGreaterThan(5)
  expect(animation?.loop).toBe(false)
  await destroyLottieAnimations()
  expect(element.childElementCount).toBe(0)
})

test('an animation whose scene closes before the player is there never begins', async () => {
  const begun = handleLottieAnimation('scene', 'plinketo-dance', true)
  await destroyLottieAnimations()
  expect(await begun).toBeUndefined()
})

test('for those who want no movement, a vector animation shows its end', async () => {
  await preferReducedMotion(true)
  const animation = await handleLottieAnimation('scene', 'zel-card-back')
  await expect.poll(() => animation?.currentFrame).toBe(149)
  expect(animation?.isPaused).toBe(true)
})
