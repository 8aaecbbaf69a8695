/*
 * Checks the geometry of the avatar cropper without a browser.
 */
import { expect, test } from 'vitest'
import { cutOut, clampPlacement, zoom } from '../src/corvex-ui/components/d-avatar-cropper/crop'

const wideImage = { width: 1200, height: 600 }

test('the crop area stays inside the picture when the user moves or zooms the picture', () => {
  // A scale of 0 is raised until the picture covers the area: 300 / 600 = 0.5. The cutout is then
  // 300 / 0.5 = 600 wide and starts at (1200 - 600) / 2 = 300.
  const start = clampPlacement(wideImage, 300, { x: 0, y: 0, scale: 0 })
  expect(cutOut(wideImage, 300, start)).toEqual({ x: 300, y: 0, side: 600 })
  const moved = clampPlacement(wideImage, 300, { ...start, x: 9999, y: -50 })
  expect(cutOut(wideImage, 300, moved)).toEqual({ x: 0, y: 0, side: 600 })
  // The scale becomes 0.5 × 4 = 2 and the side 300 / 2 = 150, so the last possible corner is 1050,
  // 450.
  const corner = clampPlacement(wideImage, 300, { ...zoom(start, 4, { x: 0, y: 0 }), x: -9999, y: -9999 })
  expect(cutOut(wideImage, 300, corner)).toEqual({ x: 1050, y: 450, side: 150 })
})

test('while the user zooms a picture, the point between the fingers stays in place', () => {
  const before = { x: 10, y: -20, scale: 0.5 }
  const at = { x: 80, y: 40 }
  const after = zoom(before, 2, at)
  // For x, (80 - 10) / 0.5 = 140 before and after.
  const pixelAt = ({ x, scale }: typeof before) => (at.x - x) / scale
  expect(pixelAt(after)).toBe(pixelAt(before))
})
