/*
 * Turns a laid-out graph into one HTML string: an SVG with the shapes and lines, followed by a
 * paragraph per labelled or tappable node. `draw` goes through the nodes once, collects path data
 * by layer and look, and writes one path element for each combination in use. Positions and routes
 * must have been computed before, as they are only read here.
 */
import type { Mark } from './elements'
import type { FlowEdge, FlowGraph, FlowNode } from './graph'
import { sizeWithLabel, type Bounds } from './layout'
import { pictures } from './pictures'
import { labelGap, labelOf, sizeOf } from './shapes'

const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
/**
 * Leaves the apostrophe alone, so attributes with escaped text must be put in double quotes.
 */
export const escape = (text: string): string => text.replace(/[&<>"]/g, (sign) => escapes[sign]!)

const radius = 8
const stateNames: Record<Mark, string> = { passed: '已处理', active: '处理中', 'not-passed': '未处理' }
const round = (value: number): number => Math.round(value * 10) / 10

/** The path of an edge, with rounded corners. */
function lineOf({ route }: FlowEdge): string {
  // The defaults make an edge without a route a harmless `M0 0`.
  const [[x, y] = [0, 0], ...rest] = route
  let line = `M${round(x)} ${round(y)}`
  rest.forEach(([toX, toY], i) => {
    // `rest` lacks the first point, so index `i` in `route` is the point before this one.
    const [fromX, fromY] = route[i]!
    const next = rest[i + 1]
    if (!next) return void (line += `L${round(toX)} ${round(toY)}`)
    const before = Math.hypot(toX - fromX, toY - fromY)
    const after = Math.hypot(next[0] - toX, next[1] - toY)
    // At most half of each adjoining segment, so that the curves of two neighbouring corners can't
    // overlap. Segments of 10 and 40 give min(8, 5, 20) = 5.
    const bend = Math.min(radius, before / 2, after / 2)
    // The point on the way to (x, y) where the curve begins or ends. A length of 0 gives the
    // corner itself instead of a division by zero.
    const towards = (x: number, y: number, length: number) =>
      `${round(toX + (length && ((x - toX) / length) * bend))} ${round(toY + (length && ((y - toY) / length) * bend))}`
    line += `L${towards(fromX, fromY, before)}Q${round(toX)} ${round(toY)} ${towards(...next, after)}`
  })
  return line
}

/** The start and gateways have no state of their own: they are passed if an outgoing edge is passed or active. */
function lookOf(node: FlowNode): Mark | undefined {
  if (node.mark !== 'not-passed' || (node.type !== 'start' && node.type !== 'wNode')) return node.mark
  return node.outs.some(({ mark }) => mark === 'passed' || mark === 'active') ? 'passed' : node.mark
}

/**
 * Two half circles, because a single arc can't end where it starts. Like the shapes below, it is
 * relative to the node's centre, to which `draw` moves first.
 */
const circle = (r: number) => `m-${r} 0a${r} ${r} 0 1 1 ${2 * r} 0a${r} ${r} 0 1 1-${2 * r} 0z`
const box = 'm-15-30h30a15 15 0 0 1 15 15v30a15 15 0 0 1-15 15h-30a15 15 0 0 1-15-15v-30a15 15 0 0 1 15-15z'
const plain = 'm-15-15h30v30h-30z'
const signs: Partial<Record<string, string>> = { wNode: 'm-3 0h6m-3-3v6', jNode: 'm-2-3 3 3-3 3' }

/** The paths of a node's shapes, by layer. */
function shapesOf(node: FlowNode, isEditing: boolean): Record<string, string | undefined> {
  const { type, data } = node
  if (type === 'mNode') {
    const nodeType = data.data?.nodeType ?? ''
    // Types other than 1 and 2, and a missing one, share picture 3.
    return { box, picture: pictures[/^[12]$/.test(nodeType) ? nodeType : 3] }
  }
  if (type === 'start' || type === 'end') return { ring: circle(24), picture: pictures[type] }
  // Joints are only there for adding nodes, so they are invisible when the chart isn't edited.
  if (type === 'optNode') return isEditing ? { ring: circle(6.5) } : {}
  return type ? { ring: circle(6.5), sign: signs[type] } : { ring: plain }
}

/** The tappable area of a node, with its label. */
function labelled(node: FlowNode, { left, top }: Bounds, isEditing: boolean): string {
  const { type, data } = node
  const { lines } = labelOf(node)
  // Without a paragraph there is nothing to tap, so when the chart isn't edited, gateways and
  // joints without a label get none.
  if (!lines.length && type !== 'mNode' && !isEditing) return ''
  const size = sizeOf(node, isEditing)
  const { width, half } = sizeWithLabel(node, isEditing)
  const look = lookOf(node)
  const classes = escape([type, look && `${look}-ele`].filter(Boolean).join(' '))
  const place = `left:${round(node.x - left - width / 2)}px;top:${round(node.y - top - size / 2)}px;width:${round(width)}px`
  // The padding keeps the space of the shape free, so the text starts below it; the gap is added
  // only if there is text.
  const room = `height:${half + size / 2}px;padding-top:${size + (lines.length && labelGap)}px`
  const name = escape([data.lable, look && stateNames[look]].filter(Boolean).join('，'))
  const role = type === 'mNode' ? ` role="button" aria-label="${name}"` : ''
  return `<p class="${classes}" data-id="${escape(node.id)}"${role} style="${place};${room}">${lines.map(escape).join('<br>')}</p>`
}

const looks = ['', 'not-passed-ele', 'passed-ele', 'active-ele', 'highlight']
const layers = ['line', 'ring', 'box', 'picture', 'sign']

/**
 * The whole chart as HTML. All shapes with the same state form one path, reached ones above the others: browsers render a few long paths
 * several times as fast as hundreds of shapes, and text faster in HTML than in SVG.
 */
export function draw(graph: FlowGraph, bounds: Bounds, isEditing: boolean): string {
  // Every combination is entered up front because a Map keeps the order of insertion, and later
  // paths cover earlier ones. Filling it on demand would let the order of the nodes decide what
  // lies on top.
  const paths = new Map(layers.flatMap((layer) => looks.map((look) => [`${layer} ${look}`, ''] as [string, string])))
  const add = (layer: string, look: string, path: string) => paths.set(`${layer} ${look}`, paths.get(`${layer} ${look}`) + path)
  let labels = ''
  for (const node of graph.all) {
    const mark = lookOf(node)
    // A highlight replaces the look of the state for the shapes, but the label keeps its state
    // class.
    const look = node.highlighted ? 'highlight' : mark ? `${mark}-ele` : ''
    for (const [layer, shape] of Object.entries(shapesOf(node, isEditing)))
      if (shape) add(layer, look, `M${round(node.x)} ${round(node.y)}${shape}`)
    for (const edge of node.outs) add('line', edge.mark ? `${edge.mark}-ele` : '', lineOf(edge))
    labels += labelled(node, bounds, isEditing)
  }
  const { left, top, width, height } = bounds
  // Combinations that no shape used are still empty strings and produce no element.
  const drawn = Array.from(paths, ([classes, d]) => d && `<path class="${classes}" d="${d}"/>`).join('')
  return `<svg width="${width}" height="${height}" viewBox="${left} ${top} ${width} ${height}">${drawn}</svg>${labels}`
}
