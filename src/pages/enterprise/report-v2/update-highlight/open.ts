/*
 * Opens the editor for a single colouring rule with the report's columns, and passes the saved
 * name, condition and colour to the caller's `onSave`.
 */
import type { ConditionalFormatRule, ReportColumn } from '@/http/groups/report'
import { definePageApi } from '@/shell/page-api'
import type { ConditionRule } from '../rule-edit/open'

export interface HighlightParams {
  colConfig: ReportColumn[]
  edit: 'add' | 'update'
  default?: ConditionalFormatRule
}

export interface HighlightResult {
  name: string
  /**
   * This has the rule editor's form, unlike `default`, which comes in as a
   * `ConditionalFormatRule`.
   */
  rule: ConditionRule
  /** "#rrggbb" */
  showColor: string
}

export const highlightPage = definePageApi<HighlightParams, { acceptDataFromOpenedPage: HighlightResult }>(
  '/pages/enterprise/report-v2/update-highlight/index',
  'acceptDataFromOpenerPage',
)

/** Edits one rule that colours cells. */
export const editHighlight = (params: HighlightParams, onSave: (result: HighlightResult) => void) =>
  highlightPage.open(params, { acceptDataFromOpenedPage: onSave })
