import type { FlowNode } from './graph'

/** Large labels have shorter lines: otherwise the chart would grow and be scaled down again. */
const fonts = {
  normal: { size: 14, line: 17, mNode: 120, jNode: 140 },
  large: { size: 20, line: 24, mNode: 84, jNode: 100 },
}
let font = fonts.normal
export const lineHeight = (): number => font.line
export function useLargeText(isLarge: boolean): void {
  font = isLarge ? fonts.large : fonts.normal
}
/** The distance between a shape and its label. */
export const labelGap = 10

const sizes: Record<string, number> = { start: 48, end: 48, mNode: 60, optNode: 13, wNode: 13, jNode: 13 }
/** In a read-only chart, joints have no function: they are dots on their line. */
export const sizeOf = ({ type }: FlowNode, isEditing: boolean): number => (type === 'optNode' && !isEditing ? 2 : (sizes[type ?? ''] ?? 30))

const widthOf = (letter: string): number =>
  letter > '\u2e7f' ? 1 : /[A-Z@%&mw]/.test(letter) ? 0.76 : /[ .,:;!'|ijltfrI()-]/.test(letter) ? 0.36 : 0.58

/** Breaks a text at any character when the line is full. */
export function wrap(text: string, width: number): { lines: string[]; width: number } {
  const lines: string[] = []
  let line = ''
  let length = 0
  let longest = 0
  for (const letter of text.trim().replace(/\s+/g, ' ')) {
    const step = widthOf(letter) * font.size
    if (length + step > width) {
      lines.push(line)
      line = ''
      length = 0
    }
    line += letter
    length += step
    longest = Math.max(longest, length)
  }
  if (line) lines.push(line)
  return { lines, width: longest }
}

const wrapped = new Map<string, ReturnType<typeof wrap>>()

/** The text under a node. */
export function labelOf({ type, data }: FlowNode): ReturnType<typeof wrap> {
  const [text, width] = type === 'mNode' ? [data.lable, font.mNode] : [type === 'jNode' && data.title, font.jNode]
  const key = `${width} ${text || ''}`
  const known = wrapped.get(key) ?? wrap(text || '', width)
  wrapped.set(key, known)
  return known
}
