import type { EnumNode } from '@/http/groups/form'
import { valueKindOf } from './elementTypes'
import type { AnyElement } from './form-types'
import type { ElementConfig } from './types'

export interface Option {
  key: string
  value: string
}

const keysOf = (config: ElementConfig): string[] => [config.options_value?.enumKeys ?? ['all']].flat().map(String)

/** The options that a field offers, in the server's order. */
export function optionsOf(config: ElementConfig): Option[] {
  const all: Option[] = config.metaData?.enumValue ?? []
  const keys = keysOf(config)
  return keys[0] === 'all' ? all : all.filter(({ key }) => keys.includes(String(key)))
}

/** The top-level branches that a field offers; `enumKeys` contains paths of allowed nodes, or just their keys. */
export function branchesOf(config: ElementConfig): EnumNode[] {
  const all: EnumNode[] = config.metaData?.tree?.childList ?? []
  const keys = keysOf(config)
  return keys[0] === 'all' ? all : all.filter(({ key }) => keys.some((path) => path.split(':').includes(String(key))))
}

type Field = Pick<AnyElement, 'elementName' | 'elementConfig'>

export const maxChoicesOf = ({ elementConfig }: Field): number => parseInt(elementConfig.select_number, 10) || Infinity

/** Person fields that also accept parts of the organisation, such as departments. */
export const takesMixed = ({ elementName, elementConfig }: Field): boolean =>
  valueKindOf(elementName) === 'persons' && String(elementConfig.format ?? '').includes('混合')

/** Whether the user can select several persons or parts of the organisation. */
export const takesSeveral = (field: Field): boolean => takesMixed(field) || String(field.elementConfig.format ?? '').startsWith('多个')

export const splitKeys = (sv: unknown): string[] => (sv === null || sv === undefined || sv === '' ? [] : String(sv).split(','))

/** Adds the selected options that are no longer offered, so that they can stay selected. */
export function withChosen<Entry extends { key: string }>(options: Entry[], chosen: Entry[]): Entry[] {
  const former = chosen.filter(({ key }) => !options.some((it) => String(it.key) === String(key)))
  return former.length ? [...options, ...former] : options
}

/** The stored and the displayed value for the selected keys, in the order of the list. */
export function choiceValue(options: Option[], keys: string[]): { sv: string; rv: string } {
  const chosen = options.filter(({ key }) => keys.includes(String(key)))
  return { sv: chosen.map(({ key }) => key).join(), rv: chosen.map(({ value }) => value).join() }
}

/** The index of each stored key in its level of the tree, up to the first unknown key. */
export function positionsOf(branches: EnumNode[], sv: unknown): number[] {
  const positions: number[] = []
  let level: EnumNode[] | undefined = branches
  for (const key of sv ? String(sv).split(':') : []) {
    const at: number = level?.findIndex((node) => String(node.key) === key) ?? -1
    if (at < 0) break
    positions.push(at)
    level = level![at]!.childList
  }
  return positions
}
