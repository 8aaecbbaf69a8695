/** Fields that become texts: ids, such as "id", "orderId", "fileIds" and "planIdList", and phone numbers. */
const idFieldPattern = /((^i|I)d(s|List)?|[pP]hone)$/
/** 0 means that there is no id. */
const asText = (id: unknown) => (typeof id === 'number' && id !== 0 ? String(id) : id)

const isIdList = (value: unknown): value is unknown[] => Array.isArray(value) && typeof value[0] === 'number'
/** Up to three digits, without leading zeros: "01" isn't the code 1. */
const isNumber = (text: string) => /^(0|-?[1-9]\d{0,2})$/.test(text)
/** Status fields, and the keys of enumerations, which have a `name` beside them. */
const isCode = (name: string, fields: object) => name.endsWith('tatus') || (name === 'key' && 'name' in fields)

/**
 * Makes responses uniform for all pages: ids become texts, numeric codes numbers, and `null` becomes `undefined`, so that defaults apply.
 * `asReceived` keeps codes and `null`.
 */
export const normalize = <Data>(response: Data, asReceived = false): Data =>
  isIdList(response) ? (response.map(asText) as Data) : normalizeFields(response, asReceived)

/** Keeps all fields, because some code lists their names, and `null` in lists. */
function normalizeFields<Data>(response: Data, asReceived: boolean): Data {
  if (typeof response !== 'object' || response === null) return response
  if (Array.isArray(response)) {
    for (const entry of response) normalizeFields(entry, asReceived)
    return response
  }
  const fields = response as Record<string, unknown>
  for (const name in fields) {
    const value = fields[name]
    if (typeof value === 'number') {
      // The chat host needs the chat's signature unchanged.
      if (idFieldPattern.test(name) && !('userSig' in fields)) fields[name] = asText(value)
    } else if (value === null) {
      if (!asReceived) fields[name] = undefined
    } else if (typeof value === 'string') {
      if (!asReceived && isNumber(value) && isCode(name, fields)) fields[name] = Number(value)
    } else if (isIdList(value) && idFieldPattern.test(name)) fields[name] = value.map(asText)
    else normalizeFields(value, asReceived)
  }
  return response
}
