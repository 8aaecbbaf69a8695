/*
 * Follows a shown value to the records that it was made from. `doPenetrate` builds the target from
 * the configuration, `openTargetRecords` asks for the matching rows, and their number decides the
 * way on: a message, the list page or the single record. Before a single record opens,
 * `findShowFunction` settles which function displays it.
 */
import { defineComponent } from 'vue'
import { parseJson } from '@/components/kolt-form/formUtils'
import { isEmpty } from '@/components/kolt-form/collected-values'
import { pageOf } from '@/components/kolt-paging/paged-list'
import type { PagedReply, PenetrateFunction } from '@/http/groups/form'
import { openRecord } from '@/pages/enterprise/form-page/open'
import { toast } from '@/shell/notices'

export interface PenetrateTarget {
  bizId: string
  functionId: string
  tarFuncId?: string
  formDataId?: string
  /** Index of the sub-form row. */
  chooseNo?: number
  conditionData?: string
}

/** Parameters of a drill-down, whose results are loaded page by page. */
export const penetrateQuery = ({ formDataId, chooseNo, conditionData }: PenetrateTarget, pageNum = 1, pageSize = 50, context = '') => ({
  acture: 'penetrate',
  pageSize,
  pageNum,
  searchContent: '',
  context,
  formDataId: formDataId ?? '',
  ...(chooseNo !== undefined && { chooseNo }),
  ...(conditionData !== undefined && { conditionData }),
})

/** Drill-down from a value to the records behind it. */
export const penetrateMixin = defineComponent({
  methods: {
    doPenetrate(
      shown: unknown,
      penetrate: PenetrateFunction,
      target: Omit<PenetrateTarget, 'functionId'>,
      failed?: (failure: unknown) => void,
    ) {
      if (isEmpty(shown)) return
      const { tarFuncId } = parseJson<{ tarFuncId?: string }>(penetrate.config, {})
      return this.openTargetRecords({ ...target, functionId: penetrate.id, tarFuncId }, failed)
    },
    async openTargetRecords(target: PenetrateTarget, failed?: (failure: unknown) => void): Promise<void> {
      try {
        // With a `failed` callback, the caller takes over the reporting, so the request's own
        // message is switched off.
        const response = await this.$d.api.form.getFormData<PagedReply<{ id: string }>>(
          penetrateQuery(target),
          [target.bizId, target.functionId],
          { no500Tips: Boolean(failed) },
        )
        const { rows } = pageOf(response)
        // The user may have left the page meanwhile.
        if (!this.$page.isTop) return
        // Only none, one or several matters here. With 3 rows, the list page gets the target
        // instead of the rows.
        if (!rows.length) toast('未查询到数据')
        else if (rows.length > 1)
          await this.$pages.open('/pages/enterprise/penetrate-list/index', { ...target, systemId: this.$page.access.systemid })
        else await this.openResult(target, rows[0]!.id)
      } catch (failure) {
        // Errors from opening a page or finding the function also end up here. The promise still
        // resolves, so a caller learns of a failure only through `failed`.
        failed?.(failure)
      }
    },
    async openResult(target: PenetrateTarget, dataId: string): Promise<void> {
      const { bizId } = target
      const functionId = await this.findShowFunction(target)
      const { systemid: systemId } = this.$page.access
      // Checked again, because finding the function may have taken another request.
      if (this.$page.isTop) await openRecord({ bizId, functionId, dataId, fromPage: 'penetrate', systemId })
    },
    /** A report doesn't know which function shows a record; the drill-down's configuration does. */
    async findShowFunction({ bizId, functionId, tarFuncId, conditionData }: PenetrateTarget): Promise<string | undefined> {
      // Compares with `undefined`, so an empty `conditionData` still counts as a report's and asks
      // the server.
      if (conditionData === undefined) return tarFuncId
      const { config } = await this.$d.api.report.getReportPenetrateFormInfo([bizId, functionId])
      return parseJson<{ showFuncId?: string }>(config, {}).showFuncId
    },
  },
})
