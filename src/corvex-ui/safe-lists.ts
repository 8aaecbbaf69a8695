import { computed, toRaw } from 'vue'

const isMissing = (entry: unknown) => entry === null || entry === undefined

/** `setup: safeLists('list')`: a list prop that isn't an array becomes an empty list, and `null` entries are removed. Servers send both. */
export const safeLists =
  (...names: string[]) =>
  (props: object): object =>
    Object.fromEntries(
      names.map((name) => [
        name,
        computed(() => {
          const list: unknown = props[name as keyof typeof props]
          if (!Array.isArray(list)) return []
          // Without reactivity: tracking every row of a long list costs more than rendering it.
          return toRaw(list).some(isMissing) ? list.filter((entry) => !isMissing(entry)) : list
        }),
      ]),
    )
