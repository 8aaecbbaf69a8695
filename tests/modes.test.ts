// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { createApp } from 'vue'
import { installModes, modeStyle } from '../src/utils/modes'

// A mode as the first argument takes precedence over the current one: "large" with 24 and 28 gives
// 28 although the mode is "default". A large size of 0 counts as missing, which gives 40.
test.each([
  [['large', 'font-size'], 'default', 40],
  [['default', 'font-size', 24], 'large', 24],
  [['large', 'font-size', 24, 28], 'default', 28],
  [['large', 'font-size', 24, 0], 'default', 40],
  [['width', 58, 70], 'default', 58],
  [['width', 58, 70], 'large', 70],
  [['width', 58, 70], 'PDA', undefined],
  [['default', null, 12], 'large', 12],
  [['font-size'], 'huge', 0],
])('modeStyle returns the size for %j in the mode "%s"', (args, vMode, size) => {
  installModes(createApp({}), { vMode } as never)
  expect(modeStyle(...args)).toBe(size)
})
