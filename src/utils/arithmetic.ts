/** A missing number adds nothing. */
const add = (a: number, b: number): number => (Number.isNaN(a) ? b : a + (b || 0))

/**
 * The value of an arithmetic expression with + - * / and brackets; `undefined` if the text isn't one. `0/0` stands for a missing number: sums
 * ignore it, a product with it has no value, and dividing by it is like dividing by 0.
 */
export function evaluate(text: string): number | undefined {
  let at = 0
  const next = () => {
    while (/\s/.test(text[at] ?? '')) at++
    return text[at]
  }
  const chain = (operators: string, operand: () => number): number => {
    let value = operand()
    for (let sign = next(); sign && operators.includes(sign); sign = next()) {
      at++
      const right = operand()
      if (sign === '*') value *= right
      else value = sign === '/' ? value / (right || 0) : add(value, sign === '+' ? right : -right)
    }
    return value
  }
  const sum = (): number => chain('+-', () => chain('*/', factor))
  const factor = (): number => {
    const sign = next()
    if (sign === '+' || sign === '-') at++
    if (next() === '(') {
      at++
      const inner = sum()
      if (next() !== ')') throw new SyntaxError()
      at++
      return sign === '-' ? -inner : inner
    }
    const number = /^(\d+(\.\d*)?|\.\d+)/.exec(text.slice(at))
    if (!number) throw new SyntaxError()
    at += number[0].length
    return sign === '-' ? -Number(number[0]) : Number(number[0])
  }
  try {
    const value = sum()
    return next() === undefined ? value : undefined
  } catch (failure) {
    if (failure instanceof SyntaxError) return undefined
    throw failure
  }
}
