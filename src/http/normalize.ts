/** "id", "orderId", "fileIds", "planIdList": by these pages find and compare records. Phone numbers are no numbers either. */
const namesIds = /((^i|I)d(s|List)?|[pP]hone)$/
/** 0 stands for none. */
const asText = (id: unknown) => (typeof id === 'number' && id !== 0 ? String(id) : id)

const isIdList = (value: unknown): value is unknown[] => Array.isArray(value) && typeof value[0] === 'number'
/** Only what reads the same as a number: "01" is another code than "1". */
const isNumber = (text: string) => /^(0|-?[1-9]\d{0,2})$/.test(text)
/** States, and the codes of enumerations, which stand beside their names. */
const isCode = (name: string, fields: object) => name.endsWith('tatus') || (name === 'key' && 'name' in fields)

/**
 * What every page may rely on, whatever the server sends: ids are texts, codes in digits are numbers, and what is missing is
 * `undefined`, so that defaults hold. What goes back as it came keeps its codes and `null`s.
 */
export const normalize = <Answer>(answer: Answer, asItCame = false): Answer =>
  isIdList(answer) ? (answer.map(asText) as Answer) : tidyFields(answer, asItCame)

/** The fields stay, for whoever lists their names; so do empty places in lists. */
function tidyFields<Answer>(answer: Answer, asItCame: boolean): Answer {
  if (typeof answer !== 'object' || answer === null) return answer
  if (Array.isArray(answer)) {
    for (const entry of answer) tidyFields(entry, asItCame)
    return answer
  }
  const fields = answer as Record<string, unknown>
  for (const name in fields) {
    const value = fields[name]
    if (typeof value === 'number') {
      // The signature of the chat goes on to its host as it came.
      if (namesIds.test(name) && !('userSig' in fields)) fields[name] = asText(value)
    } else if (value === null) {
      if (!asItCame) fields[name] = undefined
    } else if (typeof value === 'string') {
      if (!asItCame && isNumber(value) && isCode(name, fields)) fields[name] = Number(value)
    } else if (isIdList(value) && namesIds.test(name)) fields[name] = value.map(asText)
    else tidyFields(value, asItCame)
  }
  return answer
}
