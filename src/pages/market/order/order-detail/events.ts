import type { StageEvent, StageEventDetail } from '@/http/groups/order'
import type { CellField } from '@/components/market/cell-info/cell'

/** Events from before the order. */
const hiddenTypes = new Set(['COLLABORATE_START', 'COLLABORATE_CHANGE', 'COLLABORATE_CANCEL', 'COLLABORATE_CONFIRM'])

export interface ShownEvent {
  event: StageEvent
  /** Id of its element. The number in it counts hidden events too. */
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

/** The details of an event. Those of a submission are grouped under titles. */
export const fieldsOf = ({ eventType, detailInfo }: StageEvent): CellField[] =>
  Object.entries(detailInfo ?? {}).flatMap(([title, details]) => [
    ...(eventType?.key === 'SUBMIT'
      ? [{ label: title, text: ' ', hideMaohao: true, labelCustomStyle: { color: 'var(--text)', fontWeight: 600 } }]
      : []),
    ...(details ?? []).map(toField),
  ])
