/*
 * Turns the rows of a quote source into tiles with a picture, four text slots and a list of
 * categories. The configured references are reduced to keys, which look up both the row's values
 * and the field definitions. Those definitions come from a map that has to be built first and
 * passed in with each row, so both sides must form keys the same way.
 */
import { typesWithValue } from '@/components/kolt-form/elementTypes'
import { isDataField, parseJson } from '@/components/kolt-form/formUtils'
import type { ElementConfig, FormElementDefinition } from '@/components/kolt-form/types'
import type { QuoteRow, QuoteSource } from '@/http/groups/form'
import { thumbAddress } from '@/utils/space'
import type { SourceRow } from './entries'

/** Layout of the records of a source; `keyMap` assigns fields to the numbered parts of a tile. */
export interface QuoteTileConfig {
  mode: string
  keyMap: Record<string, { value?: string | string[] }>
}

/** One text of a tile. */
export interface TileSlot {
  txt: string
  /** On a separate line below. */
  ext?: string
  elementName?: string
  elementConfig?: ElementConfig
}

export interface QuoteTile {
  uniId: string
  row: SourceRow
  imgsrc: string
  title: TileSlot
  content: TileSlot
  score: TileSlot
  phone: TileSlot
  category: string[]
}

type Columns = Map<string, FormElementDefinition>

/** The fields of a source by their keys in its rows; those of sub-forms have keys like "subform1.number2". */
export function columnsByKey({ formDefinition }: Pick<QuoteSource, 'formDefinition'>): Columns {
  const entries = formDefinition.formElements
    .filter(({ uniqueName }) => isDataField(uniqueName))
    .flatMap((element) => {
      // A sub-form gets no entry itself, only its fields do. Their definitions are JSON inside the
      // config's own JSON, hence the two parses.
      if (element.elementName !== 'subform') return [[element.uniqueName, element] as const]
      const { formContent } = parseJson<ElementConfig>(element.elementConfigJson, {})
      const { formElements } = parseJson<{ formElements: FormElementDefinition[] }>(formContent, { formElements: [] })
      return formElements.map((field) => [`${element.uniqueName}.${field.uniqueName}`, field] as const)
    })
  return new Map(entries)
}

/** "form.inputbox1" is a field of the source, "form[]subform1[]subform1.number2" one of its sub-form rows. */
const keyOf = (reference = ''): string => (reference.includes('subform') ? reference.split('[]')[2] : reference.split('.')[1]) ?? ''

const listTypes = typesWithValue('choice')
const isList = (key: string) => listTypes.some((type) => key.includes(type))
/**
 * Splits only keys of a choice type: "a,,b" gives "a" and "b" there, but stays one text elsewhere.
 * A missing value gives an empty list.
 */
const textsOf = (values: QuoteRow, key: string): string[] => {
  const text = String(values[key]?.rv ?? '')
  return (isList(key) ? text.split(',') : [text]).filter(Boolean)
}

export function toTile(row: SourceRow, { keyMap }: QuoteTileConfig, columns: Columns): QuoteTile {
  const { uniId, values } = row
  // Accepts one reference, several or none, and gives a list in each case.
  const references = (slot: number) => [keyMap[slot]?.value ?? []].flat()
  const slot = (number: number): TileSlot => {
    const key = keyOf(references(number)[0])
    const txt = textsOf(values, key).join('、')
    const place = parseJson<{ distance?: number | string }>(key.includes('map_pickup') ? values[key]?.sv : null, {})
    // Without a distance this is NaN, which fails the check below, so no `ext` is set. A distance
    // of 1234 gives "1.23km", and 0 still gives "0.00km".
    const distance = parseFloat(String(place.distance))
    const column = columns.get(key)
    return {
      txt,
      ...(txt && distance >= 0 && { ext: `${(distance / 1000).toFixed(2)}km` }),
      ...(column && { elementName: column.elementName, elementConfig: parseJson<ElementConfig>(column.elementConfigJson, {}) }),
    }
  }
  // The stored value can list several pictures separated by commas; the first non-empty one is
  // used.
  const picture = String(values[keyOf(references(1)[0])]?.sv ?? '')
    .split(',')
    .find(Boolean)
  return {
    uniId,
    row,
    imgsrc: picture ? thumbAddress(picture) : '',
    title: slot(2),
    content: slot(3),
    score: slot(4),
    phone: slot(5),
    category: references(6).flatMap((reference) => textsOf(values, keyOf(reference))),
  }
}
