import { expect, test } from 'vitest'
import { androidVersionLowerThan } from './android_version'
import { globalConfig } from './config/global'
import { compareVersions } from './versions'

test.each([
  ['1.0.176', '1.0.176', 0],
  ['1.0.176', '1.0.177', -1],
  ['1.0.176', '1.0', 1],
  ['1.0', '1.0.0', 0],
  ['1.0.176', '1.0.x', 1],
])('version %s beside %s', (current, last, difference) => {
  expect(compareVersions(current, last)).toBe(difference)
})

test.each([
  ['7.1.2', true],
  ['8.0.0', false],
  ['13', false],
  [undefined, false],
])('Android %s is older than 8.0: %s', (android_version, isOlder) => {
  Object.assign(globalConfig, { android_version })
  expect(androidVersionLowerThan('8.0')).toBe(isOlder)
})
