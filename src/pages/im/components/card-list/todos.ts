import type { AffairMessage } from '@/http/groups/affair'
import { datetime } from '@/utils/datetime'

const sources: Record<string, string> = {
  AFFAIR_BIZ_NAME: '加入组织',
  RELATION_ORG_BIZ_NAME: '关联组织',
  BIZ_SERVICE_OUTER_ENT_ROLE_ENTRY: '入驻审批',
  AFFAIR_BPM_NAME: '流程待办',
}
export const sourceOf = (businessType: string): string => (Object.hasOwn(sources, businessType) ? sources[businessType]! : '事务处理')

export type Todo = AffairMessage & { time: number }

/** Adds a page of older to-dos above the others. New to-dos may have moved some to this page: those aren't added twice. */
export function prependPage(shown: Todo[], page: AffairMessage[]): Todo[] {
  const fresh = page.filter(({ id }) => !shown.some((todo) => todo.id === id))
  const timeOf = ({ gmtCreate }: AffairMessage) => new Date(datetime.formatStr2DateObj(gmtCreate) ?? 0).getTime() || 0
  return [...fresh.map((row) => ({ ...row, time: timeOf(row) })), ...shown]
}
