import type { OrderTechnology } from '@/http/groups/trading'

export interface ProgressRow {
  technologyId: string
  shownName?: string
  feedbackNum: number
  /** The remaining quantity. */
  total: number
  /** The quantity reported before. */
  done: number
}

/**
 * The rows of a new report, with quantities that the user has already entered. Before the first report the processed quantity may be
 * missing.
 */
export const toProgressRows = (technologies: readonly OrderTechnology[], typed: readonly ProgressRow[] = []): ProgressRow[] =>
  technologies.map(({ technologyId, shownName, semiFinishedProductsQuantity: all, feedbackQuantityPerformed }) => {
    const done = Number(feedbackQuantityPerformed ?? 0)
    const feedbackNum = typed.find((row) => row.technologyId === technologyId)?.feedbackNum ?? 0
    return { technologyId, shownName, feedbackNum, total: all - done, done }
  })
