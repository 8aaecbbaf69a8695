import type { Mark } from './elements'
import type { FlowEdge, FlowGraph, FlowNode } from './graph'
import { pictures } from './pictures'
import { fontSize, labelGap, labelOf, lineHeight, sizeOf } from './shapes'

const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
export const escape = (text: string): string => text.replace(/[&<>"]/g, (sign) => escapes[sign]!)

const radius = 8
const stateNames: Record<Mark, string> = { passed: '已处理', active: '处理中', 'not-passed': '未处理' }
const round = (value: number): number => Math.round(value * 10) / 10

/** The line of an edge, its corners rounded. */
function lineOf({ route }: FlowEdge): string {
  const [[x, y] = [0, 0], ...rest] = route
  let line = `M${round(x)} ${round(y)}`
  rest.forEach(([toX, toY], i) => {
    const [fromX, fromY] = route[i]!
    const next = rest[i + 1]
    if (!next) return void (line += `L${round(toX)} ${round(toY)}`)
    const before = Math.hypot(toX - fromX, toY - fromY)
    const after = Math.hypot(next[0] - toX, next[1] - toY)
    const bend = Math.min(radius, before / 2, after / 2)
    const towards = (x: number, y: number, length: number) =>
      `${round(toX + (length && ((x - toX) / length) * bend))} ${round(toY + (length && ((y - toY) / length) * bend))}`
    line += `L${towards(fromX, fromY, before)}Q${round(toX)} ${round(toY)} ${towards(...next, after)}`
  })
  return line
}

/** Events and gateways have no state of their own: they look like the line that goes through them. */
function lookOf(node: FlowNode): Mark | undefined {
  if (node.mark !== 'not-passed' || (node.type !== 'start' && node.type !== 'wNode')) return node.mark
  return node.outs.some(({ mark }) => mark === 'passed' || mark === 'active') ? 'passed' : node.mark
}

const picture = (name: string, size: number): string =>
  `<path class="picture" transform="translate(${-size / 2} ${-size / 2}) scale(${round((size / 256) * 1000) / 1000})" d="${pictures[name]}"/>`

function shapeOf(node: FlowNode, isEditing: boolean): string {
  const { type = 'other', data } = node
  const radius = sizeOf(node, isEditing) / 2
  const circle = `<circle r="${radius}"/>`
  if (type === 'start' || type === 'end') return circle + picture(type, 22)
  if (type === 'wNode') return `${circle}<path class="sign" d="M-3 0H3M0-3V3"/>`
  if (type === 'jNode') return `${circle}<path class="sign" d="M-2-3L1 0L-2 3"/>`
  if (type === 'optNode') return circle
  const rounded = `<rect x="${-radius}" y="${-radius}" width="${2 * radius}" height="${2 * radius}" rx="${radius / 2}"/>`
  if (type !== 'mNode') return rounded
  const nodeType = data.data?.nodeType ?? ''
  return rounded + picture(nodeType === '1' || nodeType === '2' ? nodeType : '3', 32)
}

function textOf(node: FlowNode, isEditing: boolean): string {
  const { lines } = labelOf(node)
  if (!lines.length) return ''
  const top = sizeOf(node, isEditing) / 2 + labelGap + fontSize * 0.86
  return `<text>${lines.map((line, i) => `<tspan x="0" y="${top + i * lineHeight}">${escape(line)}</tspan>`).join('')}</text>`
}

function nodeOf(node: FlowNode, isEditing: boolean): string {
  const look = lookOf(node)
  const classes = escape([node.type ?? 'other', look && `${look}-ele`, node.highlighted && 'highlight'].filter(Boolean).join(' '))
  const label =
    node.type === 'mNode'
      ? `role="button" aria-label="${escape([node.data.lable, look && stateNames[look]].filter(Boolean).join('，'))}" `
      : ''
  const place = `translate(${round(node.x)} ${round(node.y)})`
  return `<g class="${classes}" data-id="${escape(node.id)}" ${label}transform="${place}">${shapeOf(node, isEditing)}${textOf(node, isEditing)}</g>`
}

/** The whole chart as one text: what the process has gone through lies above the rest. */
export function draw(graph: FlowGraph, isEditing: boolean): string {
  const lines = new Map<Mark | undefined, string>([
    [undefined, ''],
    ['not-passed', ''],
    ['passed', ''],
    ['active', ''],
  ])
  for (const edge of graph.edges) lines.set(edge.mark, lines.get(edge.mark)! + lineOf(edge))
  const nodes = isEditing ? graph.all : graph.all.filter(({ type }) => type !== 'optNode')
  return (
    Array.from(lines, ([mark, d]) => d && `<path class="line${mark ? ` ${mark}-ele` : ''}" d="${d}"/>`).join('') +
    nodes.map((node) => nodeOf(node, isEditing)).join('')
  )
}
