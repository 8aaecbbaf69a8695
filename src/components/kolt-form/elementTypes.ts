import { markRaw, type Component, type ComponentCustomOptions } from 'vue'
import type { AnyElement } from './host'
import type { FormElementRecord } from './types'

/** How a field of a type is drawn; what is left out is as most fields have it. */
export interface ElementType {
  /** The component `b-…`; the row editor of sub-forms uses the same ones. */
  tag: string
  /** False: no label line, no rules. */
  label?: boolean
  /** False: no icon before the label. */
  icon?: boolean
  /** False: no line under the row. */
  border?: boolean | ((item: FormElementRecord) => boolean)
  /** An arrow at the end: a tap opens a choice. */
  arrow?: boolean | ((item: FormElementRecord) => boolean)
  /** Photos of documents can fill it. */
  ocr?: boolean
  /** It has its own button for a quote. */
  quotes?: boolean
  /** False: no "*" at the label. */
  required?: boolean
  /** The whole row, whatever the function's layout says. */
  wide?: boolean
}

const isDropDown = ({ elementConfig }: FormElementRecord): boolean => elementConfig.mode === '下拉模式'

/** Such a field shows its map above the form, where it comes first. */
export const isMiniMap = (item?: FormElementRecord): boolean =>
  item?.elementName === 'map_pickup' && item.elementConfig.map_model === '缩略模式' && item.funcInfo.canShow

/** From the server's element types to the fields. A type that is missing here draws nothing. */
export const elementTypes: Record<string, ElementType> = {
  inputbox: { tag: 'b-inputbox', ocr: true },
  staff: { tag: 'b-person' },
  organization: { tag: 'b-organization' },
  post: { tag: 'b-post' },
  department: { tag: 'b-department' },
  auto_number: { tag: 'b-auto-number', icon: false },
  number: { tag: 'b-number' },
  cell_phone_number: { tag: 'b-cell-phone-number' },
  calendar_date: { tag: 'b-calendar-date', arrow: true, ocr: true },
  calendar: { tag: 'b-calendar-date', arrow: true, ocr: true },
  date: { tag: 'b-calendar-date', arrow: true, ocr: true },
  id_card: { tag: 'b-id-card', ocr: true },
  email: { tag: 'b-email' },
  cascade_select: { tag: 'b-cascade-select', arrow: true },
  pull_down: { tag: 'b-pull-down', arrow: isDropDown, border: isDropDown },
  checkbox: { tag: 'b-pull-down', arrow: true },
  map_pickup: { tag: 'b-map-pickup', border: (item) => !isMiniMap(item) },
  statictext: { tag: 'b-statictext', label: false, border: false },
  segment_line: { tag: 'b-segment-line', label: false, border: false },
  static_picture: { tag: 'b-static-picture', border: false },
  picture_upload: { tag: 'b-picture-upload', border: false, quotes: true },
  annex_upload: { tag: 'b-annex-upload', border: false, quotes: true },
  video_play: { tag: 'b-video-play', border: false },
  subform: { tag: 'b-subform', label: false, border: false },
  barcode_plugin: { tag: 'b-barcode', icon: false, border: false },
  payment_plugin: { tag: 'b-payment-plugin', icon: false, border: false, required: false, wide: true },
  payment_qf_plugin: { tag: 'b-qf-payment-plugin', icon: false, border: false, required: false, wide: true },
  pda_plugin: { tag: 'b-pda', label: false, border: false },
}

/** Some fields share a row. */
export const standInColumns = (rows: AnyElement[]): boolean =>
  rows.some(({ elementName, funcInfo }) => !elementTypes[elementName]!.wide && funcInfo.widthRate !== '100%')

const modules = import.meta.glob<{ default: Component }>('./b-*/b-*.vue')
type Field = Component & ComponentCustomOptions
const loaded = new Map<string, Field>()

/** Fetches the fields that a form needs, so that it is drawn at once. */
export async function loadFields(elementNames: Iterable<string>): Promise<void> {
  const tags = new Set([...elementNames].map((name) => elementTypes[name]?.tag).filter((tag) => tag !== undefined))
  await Promise.all(
    [...tags].map(async (tag) => {
      if (loaded.has(tag)) return
      loaded.set(tag, markRaw((await modules[`./${tag}/${tag}.vue`]!()).default))
    }),
  )
}

/** Fetches what most forms hold, while a form is still being asked for. */
export function prepareFields(): void {
  void loadFields(['inputbox', 'staff', 'department', 'number', 'pull_down', 'calendar_date']).catch(() => {})
}

export const fieldOf = (elementName: string): Field | undefined => loaded.get(elementTypes[elementName]?.tag ?? '')
