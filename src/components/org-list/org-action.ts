/**
 * Numeric codes for actions; `switch` is 0 and therefore falsy, so compare with `undefined` to
 * detect a missing action.
 */
export const orgAction = { switch: 0, share: 1, relate: 2, join: 3, choose: 5 } as const
