import type { FormElementRecord } from '../types'

/** Segment lines pair up: an odd one opens a section, the next one ends it; what is hidden follows from the folded ones. */
export function foldedAway(list: FormElementRecord[], folded: Set<string>): Set<string> {
  const hidden = new Set<string>()
  let within = false
  for (const { un, elementName, funcInfo } of list) {
    const isLine = elementName === 'segment_line' && funcInfo.canShow
    if (within) hidden.add(un)
    if (isLine) within = !within && folded.has(un)
  }
  return hidden
}

/** "2/5": the place of each shown line among all of them. */
export function segmentPlaces(list: FormElementRecord[]): Record<string, string> {
  const lines = list.filter(({ elementName, funcInfo }) => elementName === 'segment_line' && funcInfo.canShow)
  return Object.fromEntries(lines.map(({ un }, i) => [un, `${i + 1}/${lines.length}`]))
}
