/*
 * Maps an audit state to a CSS colour variable; undecided and missing states share the warning
 * colour.
 */
import type { DeviceMaintenance } from '@/http/groups/wasteOil'

type AuditState = DeviceMaintenance['auditStatus']['key']

export const auditColour = (key?: AuditState): string =>
  key === 'PASS' ? 'var(--primary-text)' : key === 'UNPASS' ? 'var(--error-text)' : 'var(--warning-text)'
