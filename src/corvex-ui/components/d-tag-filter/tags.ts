export type TagId = string | number
export interface Tag {
  id: TagId
  name: string
}

/** Tags rendered together. */
const size = 60

export const inParts = (tags: Tag[]): Tag[][] =>
  Array.from({ length: Math.ceil(tags.length / size) }, (_, i) => tags.slice(i * size, (i + 1) * size))
