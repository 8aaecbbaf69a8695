/*
 * Derives what a list can be sorted and filtered by from its field definitions. Sorting starts
 * from the form's elements and filtering from the search fields, each checked against element
 * types collected once at load.
 */
import type { SortOption } from '@/components/OrderBy/order'
import { fitsRow, valueKindOf, typesWithValue } from '@/components/kolt-form/elementTypes'
import { isDataField, parseJson } from '@/components/kolt-form/formUtils'
import type { FormDefinition } from '@/components/kolt-form/types'
import type { SearchField } from '@/http/groups/form'

const notSortArray = typesWithValue('pictures', 'files')
const choiceFields = typesWithValue('choice', 'path')

/** Quote cards show the distance of places and can be sorted by it. */
export function sortOptionsOf({ formElements }: Pick<FormDefinition, 'formElements'>, withPlaces = false): SortOption[] {
  // Looks at top-level elements only, so fields inside a sub-form get no option of their own.
  const isSortable = ({ uniqueName, elementName }: (typeof formElements)[number]) =>
    isDataField(uniqueName) &&
    fitsRow(elementName) &&
    !notSortArray.includes(elementName) &&
    (withPlaces || valueKindOf(elementName) !== 'place')
  // An empty title counts as missing, so `showName` is used. The default option has no `un` and so
  // names no field.
  const titleOf = (config?: string) => parseJson<{ title?: string }>(config, {}).title
  return [
    { name: '默认排序' },
    ...formElements
      .filter(isSortable)
      .map(({ uniqueName, elementConfigJson, showName }) => ({ un: uniqueName, asc: true, name: titleOf(elementConfigJson) || showName })),
  ]
}

/** Fields with options can be used as filters. */
export const filtersOf = (fields: SearchField[]): SearchField[] => fields.filter(({ elementName }) => choiceFields.includes(elementName))
