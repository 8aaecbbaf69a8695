import { draw } from './drawing'
import type { FlowGraph, FlowNode } from './graph'
import { boundsOf, placeBoxes, placeLayered, type Bounds } from './layout'

export interface Point {
  x: number
  y: number
}
/** Handles the dragging of an element in the chart. */
export interface Grip {
  move(to: Point): void
  drop(): void
}

const margin = 20
const maxFittingZoom = 1.5
const maxZoom = 3
/** In pixels: up to this movement, a touch is a tap. */
const maxTapMovement = 8
/** In pixels: this much of the chart always stays visible. */
const minVisible = 80

const reducedMotion = matchMedia('(prefers-reduced-motion: reduce)')
const sizeOf = ({ clientWidth: width, clientHeight: height }: Element) => ({ width, height })
const between = (low: number, value: number, high: number): number => Math.max(low, Math.min(value, high))

/** Renders a flow into an element. One finger moves it; two fingers or a wheel zoom it. */
export class GraphView {
  /** Contains the rendered chart, at its own size. */
  readonly paper = document.createElement('div')
  /** The position of the chart's upper left corner in the element, and the zoom. */
  private at = { x: 0, y: 0, zoom: 1 }
  private bounds: Bounds = { left: 0, top: 0, width: 0, height: 0 }
  private fingers = new Map<number, Point>()
  private travelled = 0
  private speed = { x: 0, y: 0, at: 0 }
  private grip?: Grip
  private frame = 0
  /** The whole chart is visible, and stays so when the element is resized. */
  isFitted = true
  private end = new AbortController()
  private resized: ResizeObserver
  /** Of the element. Reading it while the chart is rendered would make the browser calculate the layout twice. */
  private size: { width: number; height: number }

  /** Called for a tap, with the tapped node if there is one. */
  tapped = new Set<(node: FlowNode | undefined, target: Element) => void>()
  moved = new Set<() => void>()
  /** Returns a grip for an element that is dragged itself instead of the chart. */
  grab: (target: Element) => Grip | undefined = () => undefined

  constructor(
    readonly container: HTMLElement,
    readonly graph: FlowGraph,
    readonly isEditing: boolean,
  ) {
    container.replaceChildren(this.paper)
    container.classList.add('flow-chart')
    container.classList.toggle('editing', isEditing)
    this.on('pointerdown', this.press)
    this.on('pointermove', this.drag)
    this.on('pointerup', this.release)
    this.on('pointercancel', this.release)
    this.on('click', this.tap)
    this.on('wheel', this.wheel)
    this.size = sizeOf(container)
    this.resized = new ResizeObserver(() => {
      const before = this.size
      this.size = sizeOf(container)
      const [x, y] = [(this.size.width - before.width) / 2, (this.size.height - before.height) / 2]
      if (!x && !y) return
      // Keeps the same part of the chart in the centre.
      if (this.isFitted) this.fit()
      else this.place({ ...this.at, x: this.at.x + x, y: this.at.y + y })
    })
    this.resized.observe(container)
  }

  /** Adds a listener that is removed with the chart. */
  on<K extends keyof HTMLElementEventMap>(name: K, run: (event: HTMLElementEventMap[K]) => void): void {
    this.container.addEventListener(name, run, { signal: this.end.signal, passive: false })
  }

  get zoom(): number {
    return this.at.zoom
  }

  nodeOf(target: Element): FlowNode | undefined {
    return this.graph.find(target.closest<HTMLElement>('[data-id]')?.dataset.id)
  }

  elementOf(node: FlowNode): HTMLElement | null {
    return this.paper.querySelector(`[data-id="${CSS.escape(node.id)}"]`)
  }

  /** Arranges and renders the flow. If it consists of nested boxes, this is complete when the call returns. */
  async layout(): Promise<void> {
    if (!placeBoxes(this.graph, this.isEditing)) await placeLayered(this.graph, this.isEditing)
    this.bounds = boundsOf(this.graph, this.isEditing)
    this.redraw()
    this.fit()
  }

  redraw(): void {
    this.paper.innerHTML = draw(this.graph, this.bounds, this.isEditing)
  }

  /** Adds an element above the chart, at a node. */
  attach(element: SVGElement, { x, y }: Point): void {
    Object.assign(element.style, { left: `${x - this.bounds.left}px`, top: `${y - this.bounds.top}px` })
    this.paper.append(element)
  }

  /** The zoom at which the whole chart is visible. */
  get fittingZoom(): number {
    const { width, height } = this.bounds
    return between(0.001, Math.min((this.size.width - 2 * margin) / width, (this.size.height - 2 * margin) / height), maxFittingZoom)
  }

  fit(isSmooth = false): void {
    const { width, height } = this.bounds
    this.centre({ x: width / 2, y: height / 2 }, this.fittingZoom, isSmooth, true)
  }

  /** Moves a node to the centre, at a readable size. */
  show({ x, y }: FlowNode, zoom = 1): void {
    this.centre({ x: x - this.bounds.left, y: y - this.bounds.top }, zoom, true, false)
  }

  /** The position on the screen of a point in the chart. */
  toScreen({ x, y }: Point): Point {
    const { left, top } = this.container.getBoundingClientRect()
    return { x: left + this.at.x + (x - this.bounds.left) * this.at.zoom, y: top + this.at.y + (y - this.bounds.top) * this.at.zoom }
  }

  toChart({ x, y }: Point): Point {
    const { left, top } = this.container.getBoundingClientRect()
    return { x: (x - left - this.at.x) / this.at.zoom + this.bounds.left, y: (y - top - this.at.y) / this.at.zoom + this.bounds.top }
  }

  destroy(): void {
    cancelAnimationFrame(this.frame)
    this.end.abort()
    this.resized.disconnect()
    this.paper.remove()
  }

  private centre(point: Point, zoom: number, isSmooth: boolean, isFitted: boolean): void {
    const from = this.at
    const to = { x: this.size.width / 2 - point.x * zoom, y: this.size.height / 2 - point.y * zoom, zoom }
    cancelAnimationFrame(this.frame)
    if (!isSmooth || reducedMotion.matches) return this.place(to, isFitted)
    const start = performance.now()
    const step = () => {
      const time = between(0, (performance.now() - start) / 320, 1)
      const share = 1 - (1 - time) ** 3
      // Equal factors look like an even zoom; the centre moves in a straight line.
      const now = from.zoom * (zoom / from.zoom) ** share
      const way = zoom === from.zoom ? share : (now - from.zoom) / (zoom - from.zoom)
      this.place({ x: from.x + (to.x - from.x) * way, y: from.y + (to.y - from.y) * way, zoom: now }, isFitted)
      if (time < 1) this.frame = requestAnimationFrame(step)
    }
    step()
  }

  private place(to: { x: number; y: number; zoom: number }, isFitted = false): void {
    const stay = (place: number, length: number, room: number) =>
      between(Math.min(minVisible, room / 2) - length * to.zoom, place, room - Math.min(minVisible, room / 2))
    this.at = {
      x: stay(to.x, this.bounds.width, this.size.width),
      y: stay(to.y, this.bounds.height, this.size.height),
      zoom: to.zoom,
    }
    this.isFitted = isFitted
    this.paper.style.transform = `translate(${this.at.x}px, ${this.at.y}px) scale(${this.at.zoom})`
    for (const told of this.moved) told()
  }

  private zoomAt(point: Point, factor: number): void {
    const zoom = between(Math.min(this.fittingZoom, 1), this.at.zoom * factor, maxZoom)
    const scale = zoom / this.at.zoom
    this.place({ x: point.x - (point.x - this.at.x) * scale, y: point.y - (point.y - this.at.y) * scale, zoom })
  }

  private inside({ clientX, clientY }: MouseEvent): Point {
    const { left, top } = this.container.getBoundingClientRect()
    return { x: clientX - left, y: clientY - top }
  }

  private press = (event: PointerEvent): void => {
    cancelAnimationFrame(this.frame)
    if (!this.fingers.size) {
      this.travelled = 0
      this.grip = this.grab(event.target as Element)
    }
    this.fingers.set(event.pointerId, this.inside(event))
    this.speed = { x: 0, y: 0, at: event.timeStamp }
  }

  private drag = (event: PointerEvent): void => {
    const before = this.fingers.get(event.pointerId)
    if (!before) return
    const now = this.inside(event)
    const [x, y] = [now.x - before.x, now.y - before.y]
    const isTrembling = this.travelled < maxTapMovement && this.fingers.size === 1
    this.travelled = Math.max(this.travelled, Math.hypot(x, y))
    if (isTrembling && this.travelled < maxTapMovement) return
    this.container.setPointerCapture(event.pointerId)
    this.fingers.set(event.pointerId, now)
    if (this.grip) return this.grip.move(this.toChart({ x: event.clientX, y: event.clientY }))
    const other = [...this.fingers].find(([id]) => id !== event.pointerId)?.[1]
    const time = Math.max(1, event.timeStamp - this.speed.at)
    this.speed = { x: x / time, y: y / time, at: event.timeStamp }
    if (!other) return this.place({ ...this.at, x: this.at.x + x, y: this.at.y + y })
    // With two fingers, it is neither a tap nor a swipe, whatever the last finger does.
    this.travelled = Infinity
    const apart = (point: Point) => Math.max(1, Math.hypot(point.x - other.x, point.y - other.y))
    this.place({ ...this.at, x: this.at.x + x / 2, y: this.at.y + y / 2 })
    this.zoomAt({ x: (now.x + other.x) / 2, y: (now.y + other.y) / 2 }, apart(now) / apart(before))
  }

  private release = (event: PointerEvent): void => {
    if (!this.fingers.delete(event.pointerId) || this.fingers.size) return
    const { grip, speed } = this
    this.grip = undefined
    if (grip) {
      if (this.travelled >= maxTapMovement) grip.drop()
    } else if (this.travelled >= maxTapMovement && this.travelled < Infinity && event.timeStamp - speed.at < 60 && !reducedMotion.matches)
      this.glide(speed.x, speed.y)
  }

  /** After a swipe, the chart slows down gradually. */
  private glide(x: number, y: number): void {
    let last = performance.now()
    const step = () => {
      const now = performance.now()
      const time = now - last
      last = now
      this.place({ ...this.at, x: this.at.x + x * time, y: this.at.y + y * time })
      const left = Math.exp(-time / 300)
      x *= left
      y *= left
      if (Math.hypot(x, y) > 0.03) this.frame = requestAnimationFrame(step)
    }
    this.frame = requestAnimationFrame(step)
  }

  private tap = (event: MouseEvent): void => {
    // A screen reader clicks without a touch.
    if (event.detail && this.travelled >= maxTapMovement) return
    const target = event.target as Element
    const node = this.nodeOf(target)
    for (const told of this.tapped) told(node, target)
  }

  private wheel = (event: WheelEvent): void => {
    event.preventDefault()
    this.zoomAt(this.inside(event), Math.exp(-event.deltaY * (event.ctrlKey ? 0.01 : 0.001)))
  }
}
