import type { ConditionalFormatRule, ReportColumn } from '@/http/groups/report'
import { definePageApi } from '@/shell/page-api'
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

export const highlight = definePageApi<HighlightParams, { acceptDataFromOpenedPage: HighlightAnswer }>(
  '/pages/enterprise/report-v2/update-highlight/index',
  'acceptDataFromOpenerPage',
)

/** Edits one rule that colours cells. */
export const editHighlight = (params: HighlightParams, saved: (answer: HighlightAnswer) => void) =>
  highlight.open(params, { acceptDataFromOpenedPage: saved })
