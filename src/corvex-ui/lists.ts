import { computed } from 'vue'

/** `setup: lists('list')`: whatever a server gives in place of that list, `null` above all, counts as an empty one. */
export const lists =
  (...names: string[]) =>
  (props: object): object =>
    Object.fromEntries(
      names.map((name) => [
        name,
        computed(() => {
          const list = props[name as keyof typeof props]
          return Array.isArray(list) ? list : []
        }),
      ]),
    )
