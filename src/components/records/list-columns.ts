import { unitSettings } from '@/components/kolt-form/b-number/number'
import { valueKindOf } from '@/components/kolt-form/elementTypes'
import { isDataField, parseJson } from '@/components/kolt-form/formUtils'
import type { ElementConfig, FormElementDefinition } from '@/components/kolt-form/types'
import type { ListDefinition } from '@/http/groups/form'

/** One value on the cards of a list: a field of the form, or rows of a sub-form. */
export interface ListColumn {
  /** Fields of a sub-form start with its name: "subform1.number2". */
  uniqueName: string
  elementName: string
  showName: string
  units?: string
  /** By default, the unit is before the value. */
  unitsPosition?: 'right'
  /** The options are statuses through which a record passes. */
  isState?: boolean
  /** The name of the sub-form that the field belongs to. */
  subform?: string
  /** Adjacent fields of one sub-form, shown as a table. */
  table?: ListColumn[]
}

const isRowField = (uniqueName: string) => uniqueName.includes('subform')
const subformOf = (uniqueName: string) => uniqueName.split('.')[0]!

function toColumn({ uniqueName, elementName, showName }: FormElementDefinition, config: ElementConfig): ListColumn {
  const { title = '', mode } = config
  return {
    uniqueName,
    elementName,
    showName: title || showName,
    ...unitSettings(elementName, config),
    ...(String(mode).startsWith('状态流') && { isState: true }),
  }
}

/** One column for each field, also of sub-forms. Videos are left out: their value is only an id. */
function fieldsOf(elements: FormElementDefinition[]): ListColumn[] {
  return elements
    .filter(({ uniqueName, elementName }) => isDataField(uniqueName) && valueKindOf(elementName) !== 'video')
    .flatMap((element) => {
      const config = parseJson<ElementConfig>(element.elementConfigJson, {})
      if (element.elementName !== 'subform') return toColumn(element, config)
      const { formElements } = parseJson<{ formElements: FormElementDefinition[] }>(config.formContent, { formElements: [] })
      return fieldsOf(formElements.filter(({ uniqueName }) => uniqueName !== 'row_no')).map((field) => ({
        ...field,
        uniqueName: `${element.uniqueName}.${field.uniqueName}`,
        subform: element.showName,
      }))
    })
}

/** Moves the record's own fields into the first four places, which a card always shows. */
export function moveOwnFieldsFirst(sortRule: string[]): string[] {
  const rule = [...sortRule]
  const swap = (a: number, b: number) => ([rule[a], rule[b]] = [rule[b]!, rule[a]!])
  const title = rule.findIndex((name) => !isRowField(name))
  if (title > 0) swap(0, title)
  if (rule.length <= 4) return rule
  let nextIndex = 4
  for (let index = 0; index < 4; index++) {
    if (!isRowField(rule[index]!)) continue
    while (nextIndex < rule.length && isRowField(rule[nextIndex]!)) nextIndex++
    if (nextIndex < rule.length) swap(index, nextIndex++)
  }
  return rule
}

function groupTables(columns: ListColumn[]): ListColumn[] {
  const groups: ListColumn[][] = []
  for (const column of columns) {
    const previous = groups.at(-1)
    const joins = column.subform !== undefined && previous && subformOf(previous[0]!.uniqueName) === subformOf(column.uniqueName)
    if (joins) previous.push(column)
    else groups.push([column])
  }
  return groups.map((run) => {
    const [first] = run as [ListColumn]
    if (run.length > 1) return { uniqueName: subformOf(first.uniqueName), elementName: 'subform', showName: first.subform!, table: run }
    return first.subform === undefined ? first : { ...first, showName: `${first.subform}-${first.showName}` }
  })
}

/** The columns of the cards, in display order. */
export function columnsOf({ formDefinition, sortRule }: Pick<ListDefinition, 'formDefinition' | 'sortRule'>): ListColumn[] {
  const fields = fieldsOf(formDefinition.formElements)
  if (!sortRule?.length) return groupTables(fields)
  const byName = new Map(fields.map((field) => [field.uniqueName, field]))
  return groupTables(moveOwnFieldsFirst(sortRule).flatMap((name) => byName.get(name) ?? []))
}
