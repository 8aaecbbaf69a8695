/*
 * Moves a single button to whichever deletable node the pointer enters, and hides it with a delay
 * when the pointer goes elsewhere. The handlers share `node`, which is set only while the button
 * is shown.
 */
import type { FlowNode } from './graph'
import type { GraphView } from './view'

/** A delete button beside the node under the pointer. */
export function bindDeleteIcon(view: GraphView, canDelete: (node: FlowNode) => boolean, deleted: (node: FlowNode) => void): void {
  const icon = document.createElement('button')
  icon.type = 'button'
  icon.className = 'iconfont icon-shanchuguanxi del-icon'
  icon.setAttribute('aria-label', '删除')
  let node: FlowNode | undefined
  let timer: ReturnType<typeof setTimeout> | undefined

  const place = () => {
    if (!node) return
    const { left, top } = view.container.getBoundingClientRect()
    const { x, y } = view.toScreen(node)
    // Never on the node, even at a small zoom.
    const away = Math.max(24, (node.type === 'mNode' ? 30 : 22) * view.zoom)
    // To the upper right of a task, to the upper left of other nodes. At zoom 0.5 a task gives 15,
    // so the minimum of 24 pixels applies.
    Object.assign(icon.style, { left: `${x - left + (node.type === 'mNode' ? away : -away)}px`, top: `${y - top - away}px` })
  }
  const hide = () => {
    node = undefined
    icon.remove()
  }
  // The button isn't part of the drawing, so it has to be placed again whenever the view moves.
  view.moved.add(place)
  view.on('pointerover', ({ target }) => {
    clearTimeout(timer)
    if (target === icon) return
    const over = view.nodeOf(target as Element)
    // Time to move the pointer to the button.
    if (!over || !canDelete(over)) return void (timer = setTimeout(hide, 400))
    node = over
    icon.dataset.id = over.id
    view.container.append(icon)
    place()
  })
  icon.addEventListener('click', (event) => {
    event.stopPropagation()
    // Read before `hide` clears it.
    const chosen = node
    hide()
    if (chosen && view.graph.find(chosen.id) === chosen) deleted(chosen)
  })
}
