/**
 * Turns the codes in a flow chart node's settings into display text, with "--" for a code that is
 * unknown or of the wrong type. Views and roles are resolved separately, and what can't be
 * resolved there is left out or empty.
 */
const types: Record<string, string> = { 1: '协作', 2: '审批', 3: '知会' }
const executionModes: Record<string, string> = { 1: '单人执行', 2: '多人执行', 3: '全体执行', 4: '竞争执行' }
const stepbackModes: Record<string, string> = { 1: '回退到上一节点', 2: '回退到发起人', 3: '回退到指定节点', 4: '每次都询问' }
const states = ['未激活', '已激活', '已处理']

/** The settings of a node contain these codes as strings. */
const createLabelLookup = (texts: Record<string, string>) => (code: unknown) => (typeof code === 'string' && texts[code]) || '--'

export const typeText = createLabelLookup(types)
export const executionText = createLabelLookup(executionModes)
export const stepbackText = createLabelLookup(stepbackModes)
/**
 * Unlike the other codes, a state is a number used as an index: 0 gives 未激活, while "1" or 3 gives
 * "--".
 */
export const stateText = (state: unknown): string => (typeof state === 'number' && states[state]) || '--'

/**
 * Takes the third part: "a|b|c" gives "c", and fewer parts or null give an empty string.
 */
export const viewIdOf = (bindView: unknown): string => String(bindView ?? '').split('|')[2] ?? ''

/** A function is stored under "app:module:group:page:name". */
export const viewText = (groupName = ''): string => groupName.split(':').slice(2, 5).join('/')

interface RoleSources {
  process: { id: string; name: string }[]
  app: { id: string; roleName: string }[]
  /** The person fields of the form. */
  fields?: Record<string, string> | null
}

/** The names of the roles that still exist. */
export function rolesText(ids: unknown, { process, app, fields }: RoleSources): string {
  // The "@" keeps form fields apart from role ids. If a process and an app role share an id, the
  // app's name wins.
  const names = new Map([
    ...process.map(({ id, name }) => [id, name] as const),
    ...app.map(({ id, roleName }) => [id, roleName] as const),
    ...Object.entries(fields ?? {}).map(([field, name]) => [`@${field}`, name] as const),
  ])
  return (Array.isArray(ids) ? ids : []).flatMap((id) => names.get(String(id)) ?? []).join()
}
