type Values<T> = T[keyof T]

/** Where an affair stands for the user. */
export const AffairState = { todo: 0, start: 1, handled: 2, issued: 3, draft: 4 } as const
export type AffairState = Values<typeof AffairState>

/** What its current node asks of him; only a start lets him say how urgent it is. */
export const NodeType = { collaboration: 1, approval: 2, notice: 3, start: 4 } as const

/** What he does: he sends it back or refuses it, takes it further, or has read it. */
export const StepType = { back: 0, forward: 1, read: 3 } as const
export type StepType = Values<typeof StepType>
