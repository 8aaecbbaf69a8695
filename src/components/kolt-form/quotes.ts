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
/** Notes that a quote has written a value; a row takes it along when it is opened and saved. */
export const noteQuoted = (value: FieldValue): unknown => quotedValues.add(toRaw(value))
export const wasQuoted = (value: FieldValue): boolean => quotedValues.has(toRaw(value))

/** Its records stand as cards under the field; a handheld terminal has no room for them between the rows. */
export const hasCards = ({ quoteInfo }: AnyElement, form: FormModel): boolean =>
  quoteInfo?.type === 'Manual' && quoteInfo.styleType === 1 && !form.view.inline

/** Whether a quote has brought what was chosen from the cards of this field. */
export const isChosenFrom = (item: AnyElement, quote?: FillingQuote): boolean =>
  quote?.functionId === item.quoteInfo?.functionId && quote?.fireUn === fieldKey(item)

/** What a field has taken over from its own cards stays when they offer other records; what further sources have filled does not. */
export const sourcesBesideCards = ({ quoteInfo }: AnyElement): QuoteInfo['quoteArr'] =>
  quoteInfo?.quoteArr?.filter(({ functionId }) => functionId !== quoteInfo.functionId) ?? []

const keyOf = (name: string) => (name.includes('subform') ? name.replace('.', '-') : name)

/** Which quote fills which element, and which elements a change of a field sends back to their cards. */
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
