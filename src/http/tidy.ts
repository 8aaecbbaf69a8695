/** "id", "orderId", "fileIds", "planIdList": by these pages find and compare records. Phone numbers are no numbers either. */
const namesIds = /((^i|I)d(s|List)?|[pP]hone)$/
/** 0 stands for none. */
const asText = (id: unknown) => (typeof id === 'number' && id !== 0 ? String(id) : id)

/**
 * What every page may rely on, whatever the server sends: ids are texts, and what is missing is `undefined`, so that defaults hold.
 * The fields stay, for whoever lists their names; so do empty places in lists.
 */
export function tidy<Answer>(answer: Answer, keepsNulls = false): Answer {
  if (typeof answer !== 'object' || answer === null) return answer
  if (Array.isArray(answer)) {
    for (const entry of answer) tidy(entry, keepsNulls)
    return answer
  }
  const fields = answer as Record<string, unknown>
  for (const name in fields) {
    const value = fields[name]
    if (typeof value === 'number') {
      // The signature of the chat goes on to its host as it came.
      if (namesIds.test(name) && !('userSig' in fields)) fields[name] = asText(value)
    } else if (value === null) {
      if (!keepsNulls) fields[name] = undefined
    } else if (Array.isArray(value) && typeof value[0] === 'number' && namesIds.test(name)) fields[name] = value.map(asText)
    else tidy(value, keepsNulls)
  }
  return answer
}
