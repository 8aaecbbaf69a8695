import { computed, toRaw } from 'vue'

const isMissing = (entry: unknown) => entry === null || entry === undefined

/** `setup: safeLists('list')`: whatever a server gives in place of that list, `null` above all, counts as an empty one; so does `null` among its entries. */
export const safeLists =
  (...names: string[]) =>
  (props: object): object =>
    Object.fromEntries(
      names.map((name) => [
        name,
        computed(() => {
          const list: unknown = props[name as keyof typeof props]
          if (!Array.isArray(list)) return []
          // Read plainly: following every row of a long list costs more than drawing it.
          return toRaw(list).some(isMissing) ? list.filter((entry) => !isMissing(entry)) : list
        }),
      ]),
    )
