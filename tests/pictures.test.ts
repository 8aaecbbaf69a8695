/*
 * Draws each SVG template for each listed edition and lets the browser parse the results, where a
 * remaining `{` also counts as broken.
 */
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { draw, templates } from '../build/pictures'
import { openPhone } from './phone'

const folder = 'src/static/img'
const editions = ['selvar', 'ravelo', 'tindra', 'kolt', 'wenla', 'light', 'pelora']

test('every SVG template results in a valid picture in every edition', async () => {
  const drawings = templates().flatMap((file) =>
    editions.map((edition) => [`${edition} ${file}`, draw(readFileSync(`${folder}/${file}`, 'utf8'), edition)]),
  )
  const { page } = await openPhone()
  // `DOMParser` doesn't throw on invalid XML, but returns a document with a `parsererror` element.
  const broken = await page.evaluate(
    (all) =>
      all
        .filter(([, text]) => text!.includes('{') || new DOMParser().parseFromString(text!, 'image/svg+xml').querySelector('parsererror'))
        .map(([name]) => name),
    drawings,
  )
  expect(broken).toEqual([])
})
