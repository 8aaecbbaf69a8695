/** Web addresses, without the signs that end a sentence, and phone numbers. */
const link =
  /(https?:\/\/[\w\-.~:/?#[\]@!$&'()*+,;=%]*[\w\-~/#&=%]|(?<![\w.-])(?:1[3-9]\d{9}|0\d{2,3}-\d{7,8}|400-?\d{3}-?\d{4})(?![\w.-]*\w))/i

/** A text in parts: every second one leads somewhere. */
export const partsOf = (text = ''): string[] => text.split(link)
