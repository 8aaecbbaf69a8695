import type { ComponentCustomProperties } from 'vue'
import { quiet } from '@/http/endpoints'
import { readEnvelope } from '@/http/envelope'
import type { FieldValue } from '../types'
import { documents } from './documents'

interface Photos {
  /** The plug-in that reads them. */
  uniqueName: string
  formId?: string
  ocrType: string
  /** File ids, front and back. */
  images: string[]
}

/** Recognises the photos of a document on the server; returns the values, and the names of unreadable pages. */
export async function recognise(
  { $d }: Pick<ComponentCustomProperties, '$d'>,
  { images, ocrType, ...about }: Photos,
): Promise<{ found: FieldValue[]; failed: string[] }> {
  const pages = documents[ocrType] ?? []
  const sides = images.flatMap((spaceId, i) => {
    const name = pages.length > 1 ? pages[i]!.caption : ocrType
    return spaceId ? { spaceId, side: i === 0, name } : []
  })
  const responses = await Promise.all(
    sides.map(({ spaceId, side }) => $d.api.form.recognitionImg({ ...about, ocrType, spaceId, side }, [], quiet, { originalData: true })),
  )
  const envelopes = responses.map((response) => readEnvelope<FieldValue[]>(response))
  const failed = sides.filter((_, i) => envelopes[i]!.code !== 0).map(({ name }) => name)
  // If both pages contain a value, the back page counts.
  const found = new Map(envelopes.flatMap(({ code, data }) => (code === 0 ? (data ?? []) : [])).map((value) => [value.un, value]))
  return { found: [...found.values()], failed }
}
