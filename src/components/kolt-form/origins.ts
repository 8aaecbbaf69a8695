import type { AnyElement, FillingQuote, WriteOrigin } from './form-types'
import { fieldKey } from './rights'
import type { SubformColumn } from './types'

/** What to request after a value was written, by the value's origin: the field's quote, and what depends on the field. */
const requestsByOrigin: Record<WriteOrigin, { quote?: true; dependents?: true }> = {
  quote: { quote: true, dependents: true },
  fuzzyQuote: { quote: true, dependents: true },
  pda: { quote: true, dependents: true },
  computed: { quote: true },
  fireComputed: { dependents: true },
}

/** A quote doesn't start itself again. */
export function requestsCausedBy(
  origin: WriteOrigin | undefined,
  item: AnyElement,
  by?: FillingQuote,
): { quote: boolean; dependents: boolean } {
  const { quote = false, dependents = false } = origin ? requestsByOrigin[origin] : {}
  const hasQuote = item.quoteInfo?.type === 'Auto' && by?.fireUn !== fieldKey(item as SubformColumn)
  return { quote: quote && hasQuote, dependents }
}
