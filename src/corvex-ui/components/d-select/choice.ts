export type Entry = Record<string, unknown>
export type SelectMode = 'single-column' | 'mutil-column' | 'mutil-column-auto'
/** A list, a list of lists or a tree, depending on the mode. */
export type SelectList = readonly Entry[] | readonly (readonly Entry[])[]

/** The entries of every wheel; in a tree `undefined` if the parent has no children. */
export type Wheels = readonly (readonly Entry[] | undefined)[]

export interface Choice {
  value: unknown
  label: unknown
  extra?: unknown
}

export interface FieldNames {
  value: string
  label: string
  child: string
}

const childrenOf = (entry: Entry | undefined, { child }: FieldNames): Entry[] | undefined =>
  Array.isArray(entry?.[child]) ? (entry[child] as Entry[]) : undefined

/** The number of wheels for the deepest branch. An empty list of children counts as a level. */
function depthOfTree(list: readonly Entry[], names: FieldNames): number {
  const depthOf = (entry: Entry): number => {
    const children = childrenOf(entry, names)
    return children ? 1 + Math.max(1, ...children.map(depthOf)) : 1
  }
  return Math.max(1, ...list.map(depthOf))
}

export function fillWheels(mode: SelectMode, list: SelectList, names: FieldNames, indexes: readonly number[]): Wheels {
  if (mode === 'mutil-column') return list as readonly (readonly Entry[])[]
  const tree = list as readonly Entry[]
  if (mode === 'single-column') return [tree]
  const wheels: (readonly Entry[] | undefined)[] = [tree]
  const depth = depthOfTree(tree, names)
  for (let i = 1; i < depth; i++) wheels.push(childrenOf(wheels[i - 1]?.[indexes[i - 1] ?? 0], names))
  return wheels
}

/** Initial positions; 0 if there is no entry, for example for a value that isn't in the list. */
export function initialIndexes(mode: SelectMode, list: SelectList, names: FieldNames, initialValues: readonly unknown[]): number[] {
  const indexes: number[] = []
  for (let i = 0; i < fillWheels(mode, list, names, indexes).length; i++) {
    const index = Number(initialValues[i])
    indexes.push(index in (fillWheels(mode, list, names, indexes)[i] ?? []) ? index : 0)
  }
  return indexes
}

/** The positions after one wheel was turned. In a tree, all later wheels return to 0. */
export function indexesAfterTurn(mode: SelectMode, indexes: readonly number[], wheel: number, index: number): number[] {
  return indexes.map((old, i) => (i === wheel ? index : mode === 'mutil-column-auto' && i > wheel ? 0 : old))
}

/** The selected entry of every wheel. An empty `extra` is included only if a wheel was turned. */
export function readChoice(wheels: Wheels, indexes: readonly number[], names: FieldNames, isTurned: boolean): Choice[] {
  return wheels.flatMap((entries, i) => {
    if (!entries) return []
    const entry = entries[indexes[i] ?? 0]
    const choice: Choice = { value: entry?.[names.value] ?? null, label: entry?.[names.label] ?? null }
    return entry && (isTurned ? 'extra' in entry : entry.extra) ? { ...choice, extra: entry.extra } : choice
  })
}
