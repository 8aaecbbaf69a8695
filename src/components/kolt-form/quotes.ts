import { toRaw } from 'vue'
import { parseJson } from './formUtils'
import type { FormModel } from './form-model'
import type { AnyElement, FillingQuote } from './form-types'
import { fieldKey } from './rights'
import type { FieldValue, QuoteFunctionRecord, QuoteInfo } from './types'

interface QuoteConfig {
  bindElement?: string
  logicModel?: 'Auto' | 'Manual'
  fuzzyQuery?: boolean
  styleType?: number | string
  tileConfig?: string
  uniqueNames?: string[] | string
}

const quotedValues = new WeakSet<FieldValue>()
/** Marks a value as filled by a quote. The mark stays when its row is opened and saved. */
export const noteQuoted = (value: FieldValue): unknown => quotedValues.add(toRaw(value))
export const wasQuoted = (value: FieldValue): boolean => quotedValues.has(toRaw(value))

/** Whether the records are shown as cards below the field. On a handheld terminal, a row inside the form has no room for them. */
export const hasCards = ({ quoteInfo }: AnyElement, form: FormModel): boolean =>
  quoteInfo?.type === 'Manual' && quoteInfo.styleType === 1 && !form.view.inline

/** Whether a quote has filled the form from the cards of this field. */
export const isChosenFrom = (item: AnyElement, quote?: FillingQuote): boolean =>
  quote?.functionId === item.quoteInfo?.functionId && quote?.fireUn === fieldKey(item)

/** The field's sources besides its cards. Only their data is cleared when the cards show other records. */
export const sourcesBesideCards = ({ quoteInfo }: AnyElement): QuoteInfo['quoteArr'] =>
  quoteInfo?.quoteArr?.filter(({ functionId }) => functionId !== quoteInfo.functionId) ?? []

const keyOf = (name: string) => (name.includes('subform') ? name.replace('.', '-') : name)

/** The quote of each element, and for each field the elements whose quote cards depend on it. */
export function initQuoteData(records: QuoteFunctionRecord[]) {
  const infos: Record<string, QuoteInfo> = {}
  const triggers: Record<string, string[]> = {}
  for (const record of records) {
    const config = parseJson<QuoteConfig>(record.config, {})
    if (!config.bindElement) continue
    const key = keyOf(config.bindElement)
    const known = infos[key]
    if (known) (known.quoteArr ??= []).push({ functionId: record.id, title: record.srcFormName })
    else infos[key] = quoteInfo(record, config)

    const names = typeof config.uniqueNames === 'string' ? config.uniqueNames.split(',') : (config.uniqueNames ?? [])
    if (Number(config.styleType) === 1) names.filter(Boolean).forEach((name) => (triggers[name] ??= []).push(key))
  }
  return { infos, triggers }
}

function quoteInfo(record: QuoteFunctionRecord, config: QuoteConfig): QuoteInfo {
  if (config.logicModel === 'Auto') {
    return { type: 'Auto', icon: 'arrow-down-circle-3quarters', functionId: record.id, fuzzyQuery: Boolean(config.fuzzyQuery) }
  }
  const styleType = Number(config.styleType ?? 0)
  const quoteArr = [{ functionId: record.id, title: record.srcFormName }]
  const info: QuoteInfo = { type: 'Manual', icon: 'arrow-down-rect-half', styleType, quoteArr }
  return styleType ? { ...info, functionId: record.id, tileConfig: parseJson(config.tileConfig, undefined) } : info
}
