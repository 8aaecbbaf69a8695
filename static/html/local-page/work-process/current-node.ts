import type { GraphView } from '../../js/flow-editor/view'

/** Below this zoom, the texts of a chart can't be read. */
const readable = 0.75

/**
 * If a flow is too long to be readable as a whole, a button leads to the active node, and back. With large text, the chart starts there.
 */
export function offerCurrentNode(view: GraphView, largeText: boolean): void {
  const current = view.graph.ofType('mNode').filter(({ mark }) => mark === 'active')
  const button = document.querySelector<HTMLButtonElement>('.look') ?? document.createElement('button')
  button.className = 'look'
  button.type = 'button'
  let next = 0
  const follow = () => {
    const leads = view.isFitted && current.length > 0
    button.textContent = leads ? '当前节点' : '查看全图'
    button.hidden = view.isFitted && (!current.length || view.zoom >= readable)
  }
  button.onclick = () => {
    if (view.isFitted && current.length) view.show(current[next++ % current.length]!)
    else view.fit(true)
  }
  view.moved.add(follow)
  follow()
  document.body.append(button)
  if (largeText && !button.hidden) button.click()
}
