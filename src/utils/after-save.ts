import type { PageRouter, RecordSaveReply } from '@/http/groups/form'

interface AfterSave {
  /** The page that follows. */
  address?: string
  query?: Record<string, unknown>
  /** Why there is none although the function has a next step. */
  msg?: string
}

/** Where a saved record leads: to what the server says of it, to the next step of its function, or nowhere. */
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
