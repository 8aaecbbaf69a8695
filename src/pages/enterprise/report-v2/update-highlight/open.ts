import type { ConditionalFormatRule, ReportColumn } from '@/http/groups/report'
import { openWith } from '@/shell/opening'
import type { ConditionRule } from '../rule-edit/open'

export interface HighlightParams {
  colConfig: ReportColumn[]
  edit: 'add' | 'update'
  default?: ConditionalFormatRule
}

export interface HighlightAnswer {
  name: string
  rule: ConditionRule
  /** "#rrggbb" */
  showColor: string
}

/** Edits one rule that colours cells. */
export async function editHighlight(params: HighlightParams, saved: (answer: HighlightAnswer) => void): Promise<void> {
  const on = { acceptDataFromOpenedPage: saved }
  const page = await openWith<{ acceptDataFromOpenedPage: HighlightAnswer }>('/pages/enterprise/report-v2/update-highlight/index', { on })
  page.emit('acceptDataFromOpenerPage', params)
}
