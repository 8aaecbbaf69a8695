/** Web addresses without closing punctuation, and phone numbers. */
const link =
  /(https?:\/\/[\w\-.~:/?#[\]@!$&'()*+,;=%]*[\w\-~/#&=%]|(?<![\w.-])(?:1[3-9]\d{9}|0\d{2,3}-\d{7,8}|400-?\d{3}-?\d{4})(?![\w.-]*\w))/i

/** Splits a text: every second part is a link. */
export const partsOf = (text = ''): string[] => text.split(link)
