import type { PageRouter, RecordSaveReply } from '@/http/groups/form'

interface AfterSave {
  /** The next page. */
  address?: string
  query?: Record<string, unknown>
  /** Why no page follows although the function has a next step. */
  msg?: string
}

/** What follows after a record was saved: a page with the server's message, the next step of its function, or nothing. */
export async function afterSave(
  { $d }: { $d: HelperObject },
  [bizId, functionId]: [bizId: string, functionId: string],
  dataId: string | undefined,
  { outPageAlert }: RecordSaveReply,
  { nextButtonName }: PageRouter,
): Promise<AfterSave> {
  const query = { outPageAlert, nextButtonName, dataId, bizId, functionId }
  if (outPageAlert) return { address: '/pages/enterprise/form-interim/index', query }
  if (!nextButtonName) return {}
  const parameters = { dataId, acture: 'nextFuncPageUrl' }
  const next = await $d.api.form
    .getFormLink<{ url?: string; msg?: string } | null>(parameters, [bizId, functionId])
    .catch(() => ({ url: '', msg: '数据已保存，下一步没有打开' }))
  return next?.url ? { address: next.url.slice(next.url.indexOf('#') + 1) } : { msg: next?.msg }
}
