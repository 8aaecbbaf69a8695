/*
 * Shows three buttons around a joint and reports what the user does with them. The view passes
 * pointer input in two ways: taps arrive through `tap`, drags through the `Grip` that `grip`
 * returns. `joint` is the state they share: it is set while the menu is open, and without it both
 * ignore the input. The graph isn't changed here; the `chosen` and `dropped` callbacks do that.
 */
import type { FlowNode } from './graph'
import type { Kind } from './insertion'
import type { GraphView, Grip, Point } from './view'

/**
 * Offsets from the joint, in the chart's coordinates. The stem in `show` is drawn to the same
 * three points, so both have to change together.
 */
const places: Record<Kind, Point> = { 1: { x: 40, y: -40 }, 2: { x: 40, y: 0 }, 3: { x: 40, y: 40 } }
const names: Record<Kind, string> = { 1: '添加节点', 2: '添加带空分支的网关', 3: '添加两个分支的网关' }
const signs: Record<Kind, string> = {
  1: 'M-4 0H4M0-4V4',
  2: 'M-5 0H-3M-3-4V4M-3-4H1M-3 4H5M2-6H6V-2H2Z',
  3: 'M-5 0H-3M-3-4V4M-3-4H1M-3 4H1M2-6H6V-2H2ZM2 2H6V6H2Z',
}
/** Maximum distance from a joint at which a button is dropped on it. */
const dropDistance = 20

/** The buttons at a tapped joint. A tap adds something there; dragging one to a later joint puts the nodes between them into a gateway. */
export class AddMenu {
  joint?: FlowNode
  private element?: SVGSVGElement

  constructor(
    private view: GraphView,
    private chosen: (joint: FlowNode, kind: Kind) => void,
    /** Returns `false` if refused: the menu stays. */
    private dropped: (joint: FlowNode, kind: Kind, target: FlowNode) => boolean,
  ) {
    // Registers the menu as the view's only source of grips, since `grab` holds a single function.
    view.grab = (target) => this.grip(target)
  }

  show(joint: FlowNode): void {
    // Removes the menu of an earlier joint, so that at most one is open.
    this.hide()
    this.joint = joint
    this.element = document.createElementNS('http://www.w3.org/2000/svg', 'svg')
    this.element.classList.add('add-menu')
    const button = (kind: Kind) =>
      `<g class="adder" data-kind="${kind}" role="button" aria-label="${names[kind]}"><rect class="touch" x="-19" y="-19" width="38" height="38"/>` +
      `<rect x="-11" y="-11" width="22" height="22" rx="7"/><path d="${signs[kind]}"/></g>`
    this.element.innerHTML = `<path class="stem" d="M0 0Q0-40 40-40M0 0H40M0 0Q0 40 40 40"/><circle r="9"/>${([1, 2, 3] as const).map(button).join('')}`
    this.view.attach(this.element, joint)
    for (const kind of [1, 2, 3] as const) this.move(kind, places[kind])
  }

  hide(): void {
    this.element?.remove()
    this.joint = undefined
    this.mark()
  }

  /** Returns `true` if the tap was on the menu. */
  tap(target: Element): boolean {
    const { joint } = this
    if (!joint || !target.closest('.add-menu')) return false
    const kind = kindOf(target)
    // Clears `this.joint`, which is why the joint was read before. A tap on the menu between its
    // buttons closes it without adding anything.
    this.hide()
    if (kind) this.chosen(joint, kind)
    return true
  }

  private grip(target: Element): Grip | undefined {
    const kind = kindOf(target)
    const { joint } = this
    if (!kind || !joint) return
    let near: FlowNode | undefined
    return {
      move: ({ x, y }) => {
        // The pointer's position is in chart coordinates, but the menu is attached at the joint,
        // so the joint's position is subtracted.
        this.move(kind, { x: x - joint.x, y: y - joint.y })
        const joints = this.view.graph
          .ofType('optNode')
          .filter((it) => Math.abs(it.x - x) < dropDistance && Math.abs(it.y - y) < dropDistance)
        // The nearest candidate wins: with the pointer at (100, 100), joints at (115, 100) and
        // (100, 110) are both within 20, and the second is taken at a distance of 10 instead of
        // 15.
        near = joints.sort((a, b) => Math.hypot(a.x - x, a.y - y) - Math.hypot(b.x - x, b.y - y))[0]
        this.mark(near)
      },
      drop: () => {
        this.mark()
        // A refused button returns to its place. Dropped away from all joints, it closes the menu
        // without a call of `dropped`.
        if (near && !this.dropped(joint, kind, near)) this.move(kind, places[kind])
        else this.hide()
      },
    }
  }

  private move(kind: Kind, { x, y }: Point): void {
    this.element?.querySelector(`[data-kind="${kind}"]`)?.setAttribute('transform', `translate(${x} ${y})`)
  }

  /** Highlights the joint under the button. */
  private mark(joint?: FlowNode): void {
    for (const marked of this.view.paper.querySelectorAll('.fire')) marked.classList.remove('fire')
    if (joint) this.view.elementOf(joint)?.classList.add('fire')
  }
}

/**
 * Outside a button, `Number(undefined)` is `NaN`, which `||` turns into undefined.
 */
const kindOf = (target: Element): Kind | undefined =>
  (Number(target.closest<SVGElement>('.adder')?.dataset.kind) || undefined) as Kind | undefined
