/*
 * Turns a form's definition, its default and stored values, the rights and the quotes into the
 * records that the form works with. `buildForm` first goes through the elements one at a time: a
 * record is made, then takes its default, then its stored value, and a sub-form derives its
 * columns and table rows from the result. Later passes need the finished list because they link
 * elements with each other: they pick the mini map, bind its end and attach OCR plugins. The steps
 * change the records in place, so their order matters.
 */
import { markRaw } from 'vue'
import { nameLetters } from '@/static/mixins/table'
import { unitSettings } from './b-number/number'
import { valueKindOf, isMiniMap } from './elementTypes'
import { isSystemField, parseJson, readSettings } from './formUtils'
import { initQuoteData } from './quotes'
import { versionOf } from './record-values'
import { fieldKey, functionInfo, setFieldWidths, type FunctionRights } from './rights'
import type {
  ElementConfig,
  ExtParam,
  FieldValue,
  FormDataRecord,
  FormDefinition,
  FormElementDefinition,
  FormElementRecord,
  QuoteFunctionRecord,
  SubformColumn,
  SubformRow,
  SubformRowValue,
} from './types'

export interface FormParts {
  definition: FormDefinition
  defaults?: Partial<FormDataRecord>
  stored?: Partial<FormDataRecord>
  rights: FunctionRights
  extParam: ExtParam
  quotes?: QuoteFunctionRecord[]
  /** The address of a file of the server. */
  fileUrl: (id: string) => string
}

export interface BuiltForm {
  list: FormElementRecord[]
  calculateArray: FormElementRecord[]
  quoteDataMapping: ReturnType<typeof initQuoteData>['infos']
}

/**
 * Finds values by unique name. Of duplicates the last one wins, and a missing record gives an
 * empty map. The map holds the value objects themselves, not copies.
 */
const valuesOf = (record?: Partial<FormDataRecord> | null): Map<string, FieldValue> =>
  new Map((record?.formElements ?? []).map((value) => [value.un, value]))

const letters = 'ABCDEFGHJKMNPQRSTWXYZabcdefhijkmnprstwxyz'
export const randomString = (length: number): string =>
  Array.from({ length }, () => letters[Math.floor(Math.random() * letters.length)]).join('')
/**
 * The random part has 5 to 9 letters, as `Math.floor(Math.random() * 5)` gives 0 to 4.
 */
export const newRowKey = (subformUn: string): string => `${subformUn}-${randomString(5 + Math.floor(Math.random() * 5))}`

/** Makes the records of a form's elements from its definition, the values and the rights. */
export function buildForm(parts: FormParts): BuiltForm {
  const { definition, rights, extParam } = parts
  const isShow = extParam.isEdit === 'Show'
  // A form that is only shown gets neither quotes nor defaults, just what is stored.
  const { infos, triggers } = initQuoteData(isShow ? [] : (parts.quotes ?? []))
  const defaults = valuesOf(isShow ? undefined : parts.defaults)
  const stored = valuesOf(parts.stored)
  const dependencies = { ...definition.elDependence?.beDependence, ...definition.elDependence?.staticDependence }

  function element(
    source: FormElementDefinition,
    quoteKey: string,
    parentWidgetId?: string,
  ): FormElementRecord & { parentWidgetId?: string } {
    const un = source.uniqueName
    const elementConfig = markRaw(readSettings<ElementConfig>(source.elementConfigJson))
    // Always a file address: a URL from the form's design could call an endpoint of the platform.
    elementConfig.iconUrl = elementConfig.icon && parts.fileUrl(elementConfig.icon)
    // The spread makes a shallow copy, so the deletions below leave the definition as it was.
    // `funcInfo` stays unset until `functionInfo` can read the otherwise finished record.
    const item: FormElementRecord & { parentWidgetId?: string } = {
      ...source,
      un,
      elementConfig,
      title: elementConfig.title ?? source.showName,
      formElements: { un, sv: null, rv: null },
      changed: false,
      funcInfo: undefined!,
    }
    delete (item as Partial<FormElementDefinition>).uniqueName
    delete (item as Partial<FormElementDefinition>).elementConfigJson
    if (parentWidgetId) item.parentWidgetId = parentWidgetId
    // Has to follow the assignment of `parentWidgetId`, which is part of what identifies a column:
    // columns of two sub-forms may share a unique name.
    const key = fieldKey(item)
    if (isShow) item.penetrate = extParam.penetrateElementsMap?.[key] !== undefined
    else {
      // Quotes are found by `quoteKey`, which for column `price` of sub-form `orders` is
      // `orders-price`, but triggers by the field key.
      item.quoteInfo = infos[quoteKey]
      item.triOtherWigQ = triggers[key]
      const isThumbnail = source.elementName === 'map_pickup' && elementConfig.map_model === '缩略模式'
      if (isThumbnail && item.quoteInfo?.type === 'Manual' && item.quoteInfo.styleType === 1) {
        // Such a map also triggers its own quote. A new array is built because the one in
        // `triggers` would otherwise grow with it.
        item.triOtherWigQ = [...(item.triOtherWigQ ?? []), un]
      }
    }
    item.funcInfo = markRaw(functionInfo(item, rights, isShow))
    if (!isShow && definition.elDependence) {
      // Only the presence of the key counts, whatever is stored under it.
      item.needComputed = key in dependencies
      if (elementConfig.el || elementConfig.external_value === true) item.funcInfo.canEdit = false
    }
    return item
  }

  function subform(item: FormElementRecord): void {
    const config = item.elementConfig
    item.showDetail = false
    item.des = config.des
    item.fixedRowHeight = config.fixed_row_height === '是'
    if (config.group_setting) {
      // Overrides the rights that `element` has just worked out, so a grouped sub-form can't be
      // edited even by users who otherwise may.
      Object.assign(item.funcInfo, {
        canEdit: false,
        canShowQuote: false,
        canNEW: false,
        canCOPY: false,
        canDELETE: false,
        canAPPEND: false,
      })
    }
    const { formElements = [] } = parseJson<{ formElements?: FormElementDefinition[] }>(config.formContent, {})
    // Only the first default row is used: its cells become the defaults of the columns and don't
    // create a row.
    const defaultRow = valuesOf(defaults.get(item.un)?.rv?.selectDatas?.[0])
    item.childWidget = formElements.map((child, colIndex) => {
      const column = element(child, `${item.un}-${child.uniqueName}`, item.un)
      const default_ = defaultRow.get(column.un)
      if (default_) column.default = { sv: default_.sv, rv: default_.rv }
      return Object.assign(column, columnSettings(column, colIndex, config)) as SubformColumn
    })
    item.childWidgetMap = Object.fromEntries(item.childWidget.map((column) => [column.un, column]))
    setFieldWidths(rights.widthRate, item.childWidget)
    // Reads the value that the main loop has set before calling this function. The columns must
    // exist by now too, since `toTableRow` makes one cell for each.
    const rows: SubformRowValue[] = item.formElements.rv?.selectDatas ?? []
    item.rowCache = rows.map((row) => toTableRow(item, row, extParam))
  }

  const list: FormElementRecord[] = []
  const calculateArray: FormElementRecord[] = []
  for (const source of definition.formElements) {
    const item = element(source, source.uniqueName)
    const isSubform = item.elementName === 'subform'
    const default_ = defaults.get(item.un)
    if (default_) {
      item.default = { sv: default_.sv, rv: default_.rv }
      // A sub-form's default isn't taken as its value, or its default row would appear as a real
      // row in `rowCache`.
      if (!isSubform) item.formElements = { ...default_ }
    }
    const value = stored.get(item.un)
    // Replaces the default as a whole, even if the stored value is empty: a field that was saved
    // blank stays blank.
    if (value) item.formElements = { ...value }
    if (isSubform) subform(item)
    if (item.elementName === 'calculate_plugin') calculateArray.push(item)
    list.push(item)
  }

  const miniMaps = list.filter(isMiniMap)
  // Prefers the map with routes: ordinary map fields can't show any.
  const miniMap = miniMaps.findLast(({ elementConfig }) => elementConfig.map_plan) ?? miniMaps.at(-1)
  // Columns are included, and since the mini map is chosen from the top level only, a column never
  // keeps that mode.
  for (const item of list.flatMap((it) => [it, ...(it.childWidget ?? [])])) {
    // Only one map fits above a form; the others become ordinary map fields.
    if (item !== miniMap && isMiniMap(item)) item.elementConfig.map_model = '普通模式'
  }
  if (miniMap) {
    miniMap.funcInfo.showTitle = false
    // Moves the map to the front and keeps the order of the rest: `[a, b, map]` becomes `[map, a,
    // b]`.
    list.unshift(...list.splice(list.indexOf(miniMap), 1))
  }

  const findItem = (un?: string) => list.find((item) => item.un === un)
  // The end of the route is a field, or a column written as `subform.column`. With `stops.place`,
  // the sub-form `stops` gets `miniMapBind: 'place'`, from which its rows later supply the map's
  // ends. Without a route map both parts are empty and nothing is bound; an unknown name is
  // ignored.
  const mapEnd: string = (miniMap?.elementConfig.map_plan && miniMap.elementConfig.map_end) || ''
  const [end, endChild] = mapEnd.split('.')
  if (endChild) Object.assign(findItem(end) ?? {}, { miniMapBind: endChild })
  else if (end) Object.assign(findItem(end) ?? {}, { hadBoundMiniMap: true })
  setFieldWidths(rights.widthRate, list, miniMap?.un)
  if (!isShow) {
    for (const plugin of list.filter(({ elementName, funcInfo }) => elementName === 'ocr_plugin' && funcInfo.canShow)) {
      // Uses the same notation as the map's end: a plain name means a field, `subform.column` a
      // column. Several plugins may be bound to one target, hence the list.
      const [un, childUn] = String(plugin.elementConfig.bindingConfig ?? '').split('.')
      const target = childUn ? findItem(un)?.childWidgetMap?.[childUn] : findItem(un)
      if (target) (target.ocr ??= []).push({ ...plugin })
    }
  }
  return { list, calculateArray, quoteDataMapping: infos }
}

function columnSettings(column: FormElementRecord, colIndex: number, subformConfig: ElementConfig): Partial<SubformColumn> {
  const { elementName, elementConfig: config, funcInfo } = column
  const isRowNo = elementName === 'row_no'
  const valueKind = valueKindOf(elementName)
  // Must come before the returned settings, because `hide` is derived from `canShow`.
  if (isSystemField(column.un) || (isRowNo && subformConfig.row_no_attribute !== '显示行号')) funcInfo.canShow = false
  // These settings are laid over the column's record, so `title` replaces the one from `element`.
  // A width that is missing, zero or not a number becomes `undefined`.
  return {
    isChild: true,
    colIndex,
    title: isRowNo ? '行号' : column.title,
    width: isRowNo ? 60 : Number(config.width_in_sub_form) || undefined,
    letters: nameLetters,
    // The id of a video is useless in a table.
    hide: !funcInfo.canShow || valueKind === 'video',
    required: funcInfo.notNull,
    showImg: valueKind === 'pictures',
    ...unitSettings(elementName, config),
    ...(valueKind === 'number' && {
      total: true,
      fixedLen: Number(config.data_rule) || 0,
      removePointZero: config.trailing_zeros === '移除',
    }),
  }
}

/** Converts a saved row into a table row, with one cell for each column. */
export function toTableRow(
  item: FormElementRecord,
  row: SubformRowValue,
  { isCopy, bpmDraft }: Pick<ExtParam, 'isCopy' | 'bpmDraft'> = {},
): SubformRow {
  // All cells of the row share this key. It is made anew at each conversion, so it can't identify
  // a row across two of them.
  const rowNoId = newRowKey(item.un)
  const values = valuesOf(row)
  // Copied rows, and draft rows that have no id yet, count as new, which makes `collectSubform`
  // insert them instead of updating.
  const isNew = Boolean(isCopy || (bpmDraft && !row.id))
  return Object.fromEntries(
    item.childWidget!.map(({ un }) => {
      // Values without a matching column are dropped. An existing value object goes into the cell
      // as it is, so the assignments below also change the saved row.
      const formElements = values.get(un) ?? { un, sv: null, rv: null }
      if (un === 'version') formElements.sv = versionOf(row)
      // An id among the values takes precedence over the row's own. A copy doesn't take over
      // `row.id`, which belongs to the original row.
      if (un === 'id' && !isCopy) formElements.sv ||= row.id ?? null
      return [un, { un, changed: false, isNew, rowNoId, formElements }]
    }),
  )
}
