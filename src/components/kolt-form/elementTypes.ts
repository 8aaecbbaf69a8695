import type { AnyElement } from './form-types'
import type { FormElementRecord } from './types'

/** The kind of value that a field has; lists, filters, quotes and computations depend on it. */
export type ValueKind =
  | 'text'
  | 'number'
  | 'time'
  | 'persons'
  /** Organisations, departments or posts. */
  | 'units'
  /** Options of a list. */
  | 'choice'
  /** One option of a tree. */
  | 'path'
  | 'place'
  | 'pictures'
  | 'files'
  | 'video'
  | 'rows'
  | 'nothing'

/** The value kind of an element type, and how it is rendered; missing properties have the usual default. */
export interface ElementType {
  /** The component `b-…`; the row editor of sub-forms uses the same ones. */
  tag: string
  valueKind: ValueKind
  /** Half the width of a record's card is enough. */
  short?: boolean
  /** False: no label, icon or description. */
  label?: boolean
  /** False: no icon before the label. */
  icon?: boolean
  /** False: no line under the row. */
  border?: boolean | ((item: FormElementRecord) => boolean)
  /** Shows an arrow, because a tap opens a picker. */
  arrow?: boolean | ((item: FormElementRecord) => boolean)
  /** Photos of documents can fill it. */
  ocr?: boolean
  /** Has its own quote button. */
  quotes?: boolean
  /** False: no "*" at the label. */
  required?: boolean
  /** Always uses the full width, whatever the function's layout says. */
  wide?: boolean
}

const isDropDown = ({ elementConfig }: FormElementRecord): boolean => elementConfig.mode === '下拉模式'

/** Whether a map field shows its map above the form, as the first element. */
export const isMiniMap = (item?: FormElementRecord): boolean =>
  item?.elementName === 'map_pickup' && item.elementConfig.map_model === '缩略模式' && item.funcInfo.canShow

/** By the server's element type. Types that are missing here aren't rendered. */
export const elementTypes: Record<string, ElementType> = {
  inputbox: { tag: 'b-inputbox', valueKind: 'text', ocr: true },
  staff: { tag: 'b-person', valueKind: 'persons', short: true },
  organization: { tag: 'b-organization', valueKind: 'units' },
  post: { tag: 'b-post', valueKind: 'units' },
  department: { tag: 'b-department', valueKind: 'units' },
  auto_number: { tag: 'b-auto-number', valueKind: 'text', short: true, icon: false },
  number: { tag: 'b-number', valueKind: 'number', short: true },
  cell_phone_number: { tag: 'b-cell-phone-number', valueKind: 'text', short: true },
  calendar_date: { tag: 'b-calendar-date', valueKind: 'time', short: true, arrow: true, ocr: true },
  calendar: { tag: 'b-calendar-date', valueKind: 'time', short: true, arrow: true, ocr: true },
  date: { tag: 'b-calendar-date', valueKind: 'time', short: true, arrow: true, ocr: true },
  id_card: { tag: 'b-id-card', valueKind: 'text', short: true, ocr: true },
  email: { tag: 'b-email', valueKind: 'text' },
  cascade_select: { tag: 'b-cascade-select', valueKind: 'path', arrow: true },
  pull_down: { tag: 'b-pull-down', valueKind: 'choice', short: true, arrow: isDropDown, border: isDropDown },
  checkbox: { tag: 'b-pull-down', valueKind: 'choice', arrow: true },
  map_pickup: { tag: 'b-map-pickup', valueKind: 'place', border: (item) => !isMiniMap(item) },
  statictext: { tag: 'b-statictext', valueKind: 'nothing', label: false, border: false },
  segment_line: { tag: 'b-segment-line', valueKind: 'nothing', label: false, border: false },
  static_picture: { tag: 'b-static-picture', valueKind: 'nothing', border: false },
  picture_upload: { tag: 'b-picture-upload', valueKind: 'pictures', border: false, quotes: true },
  annex_upload: { tag: 'b-annex-upload', valueKind: 'files', border: false, quotes: true },
  video_play: { tag: 'b-video-play', valueKind: 'video', border: false },
  subform: { tag: 'b-subform', valueKind: 'rows', label: false, border: false },
  barcode_plugin: { tag: 'b-barcode', valueKind: 'nothing', icon: false, border: false },
  payment_plugin: { tag: 'b-payment-plugin', valueKind: 'nothing', icon: false, border: false, required: false, wide: true },
  payment_qf_plugin: { tag: 'b-qf-payment-plugin', valueKind: 'nothing', icon: false, border: false, required: false, wide: true },
  pda_plugin: { tag: 'b-pda', valueKind: 'nothing', label: false, border: false },
}

/** Of the types that only the server knows, plug-ins have no value, and others are shown as text. */
export const valueKindOf = (elementName: string): ValueKind =>
  elementTypes[elementName]?.valueKind ?? (elementName?.endsWith('_plugin') ? 'nothing' : 'text')

export const typesWithValue = (...kinds: ValueKind[]): string[] =>
  Object.keys(elementTypes).filter((type) => kinds.includes(valueKindOf(type)))

/** Whether a row can show the value, in a table of records or in a sub-form. The id of a video is useless there. */
export const fitsRow = (elementName: string): boolean => !['video', 'rows', 'nothing'].includes(valueKindOf(elementName))

/** Whether some fields share a row. */
export const hasSharedRows = (rows: AnyElement[]): boolean =>
  rows.some(({ elementName, funcInfo }) => !elementTypes[elementName]!.wide && funcInfo.widthRate !== '100%')
