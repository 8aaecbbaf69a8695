import type { FormElementRecord } from '../types'

/** The elements in folded sections. Segment lines form pairs: an odd one starts a section, the next one ends it. */
export function findFoldedElements(list: FormElementRecord[], folded: Set<string>): Set<string> {
  const hidden = new Set<string>()
  let isInFoldedSection = false
  for (const { un, elementName, funcInfo } of list) {
    const isLine = elementName === 'segment_line' && funcInfo.canShow
    if (isInFoldedSection) hidden.add(un)
    if (isLine) isInFoldedSection = !isInFoldedSection && folded.has(un)
  }
  return hidden
}

/** The position of each visible segment line, as "2/5". */
export function segmentPlaces(list: FormElementRecord[]): Record<string, string> {
  const lines = list.filter(({ elementName, funcInfo }) => elementName === 'segment_line' && funcInfo.canShow)
  return Object.fromEntries(lines.map(({ un }, i) => [un, `${i + 1}/${lines.length}`]))
}
