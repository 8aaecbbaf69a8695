import { CallError } from '@/http/envelope'

/** Plates load without a veil and tell inside themselves what went wrong. */
export const quiet = { no500Tips: true, noNeedShowLoading: true, noUIFeedback: true }

/** What the server said about a call that failed; nothing when no answer came. */
export const refusalOf = (failure: unknown): string => (failure instanceof CallError && failure.answer.msg) || ''
