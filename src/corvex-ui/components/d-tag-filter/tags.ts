/**
 * Cuts a tag list into consecutive parts, in order.
 */
export type TagId = string | number
export interface Tag {
  id: TagId
  name: string
}

/** Tags rendered together. */
const partSize = 60

/**
 * 130 tags give parts of 60, 60 and 10; an empty list gives none.
 */
export const splitTags = (tags: Tag[]): Tag[][] =>
  Array.from({ length: Math.ceil(tags.length / partSize) }, (_, i) => tags.slice(i * partSize, (i + 1) * partSize))
