type Values<T> = T[keyof T]

/** The status of an affair for the user. */
export const AffairState = { todo: 0, start: 1, handled: 2, issued: 3, draft: 4 } as const
export type AffairState = Values<typeof AffairState>

/** What the user has to do at the current node. The urgency can only be set at the start. */
export const NodeType = { collaboration: 1, approval: 2, notice: 3, start: 4 } as const

/** back: return or reject; forward: submit or approve; read: confirm a notice. */
export const StepType = { back: 0, forward: 1, read: 3 } as const
export type StepType = Values<typeof StepType>
