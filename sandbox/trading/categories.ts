/*
 * Turns a small table into a flat list of process categories linked by parentId, and works out
 * leaves and region codes.
 */
import type { ProcessCategory } from '../../src/http/groups/trading'

const tree = {
  切削加工: '车削 铣削 磨削 钻孔 滚齿',
  钣金冲压: '激光切割 折弯 冲压 焊接',
  热处理: '淬火 渗碳 调质',
  表面处理: '电镀 喷涂 阳极氧化 抛光',
  模具制造: '注塑模 冲压模 压铸模',
  装配: '',
}

/** The processes that factories offer, in two levels. */
export const categories: ProcessCategory[] = Object.entries(tree).flatMap(([name, children], i) => [
  { id: `k${i + 1}`, name, parentId: '0' },
  ...children
    .split(' ')
    .filter(Boolean)
    .map((child, j) => ({ id: `k${i + 1}${j + 1}`, name: child, parentId: `k${i + 1}` })),
])
/**
 * 装配 has no children, so it counts as a leaf although it is on the top level.
 */
export const leafCategories = categories.filter(({ id }) => !categories.some(({ parentId }) => parentId === id))

/**
 * From narrow to wide, without repeats: 320583 gives itself, 320500, 320000 and 100000, while
 * 320500 gives three codes.
 */
export const regionsAbove = (id: string): string[] =>
  [id, `${id.slice(0, 4)}00`, `${id.slice(0, 2)}0000`, '100000'].filter((it, i, all) => all.indexOf(it) === i)
