import type { StageEvent, StageEventDetail } from '@/http/groups/order'
import type { CellField } from '@/components/market/cell-info/cell'

/** What was before the order is nobody's concern any more. */
const hiddenTypes = new Set(['COLLABORATE_START', 'COLLABORATE_CHANGE', 'COLLABORATE_CANCEL', 'COLLABORATE_CONFIRM'])

export interface ShownEvent {
  event: StageEvent
  /** Its element; the number counts the hidden ones too. */
  id: string
}

export const toShownEvents = (events: readonly StageEvent[]): ShownEvent[] =>
  events
    .map((event, i) => ({ event, id: `event-${event.stageId ?? ''}-${i}` }))
    .filter(({ event }) => !hiddenTypes.has(event.eventType?.key))

const toField = ({ name, info, type = '' }: StageEventDetail): CellField => {
  const kind = type.toLowerCase()
  return { label: name, text: info, type: kind === 'pic' ? 'image' : kind }
}

export const hasDetails = ({ detailInfo }: StageEvent): boolean => Object.values(detailInfo ?? {}).some((details) => details?.length)

/** What an event tells; the parts of a submission stand under their titles. */
export const fieldsOf = ({ eventType, detailInfo }: StageEvent): CellField[] =>
  Object.entries(detailInfo ?? {}).flatMap(([title, details]) => [
    ...(eventType?.key === 'SUBMIT'
      ? [{ label: title, text: ' ', hideMaohao: true, labelCustomStyle: { color: 'var(--text)', fontWeight: 600 } }]
      : []),
    ...(details ?? []).map(toField),
  ])
