/** The functions that nearly every form has. */
export const readFunctions = {
  list: { kind: 'List', name: '列表' },
  show: { kind: 'Show', name: '查看' },
} as const

/** Only heads (主管) may delete. */
export const deleteFunctions = {
  remove: { kind: 'Delete', name: '删除', only: '主管' },
  removeMany: { kind: 'BatchDelete', name: '批量删除', only: '主管' },
} as const
