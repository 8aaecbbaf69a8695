import type { OrderTechnology } from '@/http/groups/trading'

export interface ProgressRow {
  technologyId: string
  shownName?: string
  feedbackNum: number
  /** What is left to do. */
  total: number
  /** What was done before. */
  done: number
}

/** What a report begins with; what was typed for a technology stays. Before the first report the server may not say what is done. */
export const toProgressRows = (technologies: readonly OrderTechnology[], typed: readonly ProgressRow[] = []): ProgressRow[] =>
  technologies.map(({ technologyId, shownName, semiFinishedProductsQuantity: all, feedbackQuantityPerformed }) => {
    const done = Number(feedbackQuantityPerformed ?? 0)
    const feedbackNum = typed.find((row) => row.technologyId === technologyId)?.feedbackNum ?? 0
    return { technologyId, shownName, feedbackNum, total: all - done, done }
  })
