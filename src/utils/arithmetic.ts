/** The value of an arithmetic expression with + - * / and brackets; `undefined` if the text isn't one. */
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
      value = sign === '+' ? value + right : sign === '-' ? value - right : sign === '*' ? value * right : value / right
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
