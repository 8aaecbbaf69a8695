/*
 * Holds one chart together: a graph with the data, a view that draws it and the handlers that
 * connect taps to changes. `init` builds graph and view, then takes one of two ways: with states
 * it marks nodes and edges, without them it binds dialogs, the add menu and the delete button.
 * Handlers that change the structure work on the graph first and call `view.layout()` afterwards;
 * changed node settings only lead to a redraw. `addUserEvent` needs the view that `init` creates,
 * and questions to the user go through `alert` and `confirm`, so that the host can replace them.
 */
import { AddMenu } from './add-menu'
import type { BranchGroupData } from './conditions'
import { isDebugEnv, notCreateNodeArrWithState, testData } from './debug'
import { bindDeleteIcon } from './delete-icon'
import { delNode } from './deletion'
import { modalManager, type DialogFactory, type ModalManager } from './dialogs'
import type { ChartNodeData, FlowChartElements, NodeKind, NodeStateRecord } from './elements'
import { exportFlow, type FlowExport } from './export'
import { FlowGraph, type FlowNode } from './graph'
import { askSettings, defaultNodeSettings, iconOf, insertAt, type GenerateSettings } from './insertion'
import { adjustElesState, sortStates, traversingAllNodes4Show } from './marking'
import { useLargeText } from './shapes'
import { GraphView } from './view'
import { refusalToWrap, wrapStretch } from './wrapping'

export interface Question {
  text: string
  callback: () => void
  cancelCallback?: () => void
}

/** The host's replacements for the browser's own dialogs. */
interface CustomFuncs {
  alert?: (message: string | { text: string }) => void
  confirm?: (question: Question) => void
}

export interface ChartInitSettings {
  /** Nothing can be added: a tap on a joint runs `noFormIDCb`. */
  readOnly?: boolean
  noFormIDCb?: () => void
  /** Nothing can be added or deleted, and `addUserEvent` has no effect. */
  notNormalMode?: boolean
  /** For the large-text mode. */
  largeText?: boolean
  customFuncs?: CustomFuncs
  /** With a mouse: called when the pointer enters a task. A returned element is removed when it leaves. */
  mouseoverCallback?: (node: ChartNodeData, element: Element, zoom: number) => Element | void
}

/** Lets the user edit the condition of a branch. */
export type BranchEditor = (
  title?: string,
  elHtml?: string,
) => Promise<{ elHtml: string; data4Save: string; flow: { title: string } } | undefined>

declare global {
  interface Window {
    /** The chart that is being edited. */
    koltcy?: GraphView
    localAppMain?: { isMobile?: boolean }
  }
}

/** Shows a flow with the progress of its process; without a process, the flow is edited. */
export class FlowEditor {
  view?: GraphView
  private settings: ChartInitSettings = {}
  private modalManager: ModalManager
  private branchEditor?: BranchEditor
  /**
   * Takes the current task handler off the view it was added to; does nothing until there is one.
   */
  private endUserEvents = () => {}

  constructor(
    options: { el?: HTMLElement; modalManager?: ModalManager } = {},
    private generate: GenerateSettings = defaultNodeSettings,
  ) {
    this.modalManager = options.modalManager ?? modalManager
    // Not awaited: the empty flow needs generated settings first, so `view` is still undefined
    // when the constructor returns.
    if (options.el) void this.init(options.el)
  }

  /** With `states`, the chart is read-only. Resolves when it is rendered. */
  async init(
    container: HTMLElement,
    elements?: FlowChartElements | null,
    states?: NodeStateRecord[] | null,
    settings: ChartInitSettings = {},
  ): Promise<void> {
    // Also drops the branch editor, so `addUserEvent` has to be called again after each `init`.
    this.destroy()
    this.settings = settings
    const { largeText = false } = settings
    useLargeText(largeText)
    container.classList.toggle('large-text', largeText)
    // Waits only if no elements are passed. With elements, `view` is already set when the call of
    // `init` returns its promise; without them, only after the settings of start and end have been
    // generated.
    const graph = new FlowGraph(elements ?? (await this.emptyFlow()))
    const view = (this.view = new GraphView(container, graph, !states))
    if (states) this.showStates(view, notCreateNodeArrWithState() ? states : testData(graph))
    else this.edit(view)
    await view.layout()
  }

  /** Reports tapped tasks, and sets the editor for the conditions of branches. A later call replaces what it passes. */
  addUserEvent(branchEditor?: BranchEditor, taskHandler?: (task: ChartNodeData) => void): void {
    const { view } = this
    if (!view || this.settings.notNormalMode) return
    this.branchEditor = branchEditor ?? this.branchEditor
    if (!taskHandler) return
    // Without this, a tap on a task would reach the earlier handler as well as the new one.
    this.endUserEvents()
    const told = (node?: FlowNode) => node?.type === 'mNode' && taskHandler(node.data)
    view.tapped.add(told)
    this.endUserEvents = () => view.tapped.delete(told)
  }

  /**
   * Applies from the next insertion on, because `bindAddMenu` reads `this.generate` when something
   * is added. Existing nodes keep their settings.
   */
  setGenNodeFn(generate: GenerateSettings): void {
    this.generate = generate
  }

  /** Sets the dialog for the settings of these nodes. */
  register(types: NodeKind | NodeKind[], factory: DialogFactory): void {
    this.modalManager.register(types, factory)
  }

  /**
   * Returns the function detached from `customFuncs`, so `alert` and `confirm` call it without a
   * `this`. Undefined means that the browser's dialog is used.
   */
  getCustomFunc<K extends keyof CustomFuncs>(name: K): CustomFuncs[K] {
    return this.settings.customFuncs?.[name]
  }

  alert(message: string | { text: string }): void {
    const alert = this.getCustomFunc('alert')
    if (alert) alert(message)
    else window.alert(typeof message === 'string' ? message : message.text)
  }

  /**
   * The answer comes through the callbacks and not as a return value, so a host's dialog can
   * answer later.
   */
  confirm(question: Question): void {
    const confirm = this.getCustomFunc('confirm')
    if (confirm) confirm(question)
    else if (window.confirm(question.text)) question.callback()
    else question.cancelCallback?.()
  }

  /** The chart as it is stored. */
  elements(): FlowChartElements | undefined {
    return this.view?.graph.toElements()
  }

  /** The flow in the format of the process engine. */
  data(): FlowExport | undefined {
    return this.view && exportFlow(this.view.graph)
  }

  destroy(): void {
    // Another editor may have published its own view in the meantime; that one must stay.
    if (window.koltcy === this.view) window.koltcy = undefined
    this.view?.destroy()
    this.view = this.branchEditor = undefined
  }

  /**
   * The smallest flow that can be edited: start, one joint and end. Without the joint there would
   * be no place to tap for adding the first task.
   */
  private async emptyFlow(): Promise<FlowChartElements> {
    const node = (id: string, type: NodeKind, data?: ChartNodeData['data']) => ({
      data: { id, type, groupId: 'init', data, lable: data?.nodeDesc },
      grabbable: false,
    })
    const edge = (source: string, target: string) => ({ data: { source, target } })
    return {
      nodes: [
        node('start', 'start', await this.generate('start')),
        node('start-1', 'optNode'),
        node('end', 'end', await this.generate('end')),
      ],
      edges: [edge('start', 'start-1'), edge('start-1', 'end')],
    }
  }

  private showStates(view: GraphView, list: NodeStateRecord[]): void {
    const { graph } = view
    // If an id occurs twice in the list, its last state counts.
    const states = new Map(list.map(({ id, state }) => [id, state]))
    for (const node of graph.all) {
      node.mark = 'not-passed'
      for (const edge of node.outs) edge.mark = 'not-passed'
      if (node.data.data && states.has(node.id)) node.data.data.state = states.get(node.id)
    }
    // Has to follow the loop above, which would otherwise overwrite marks set here with
    // `not-passed`.
    traversingAllNodes4Show(graph, sortStates(list))
    adjustElesState(graph)
    // Only an explicit `false` counts: if `localAppMain` or its `isMobile` is absent, nothing is
    // bound.
    if (window.localAppMain?.isMobile === false) this.bindHover(view)
    if (isDebugEnv()) this.bindNodeDialogs(view)
  }

  private edit(view: GraphView): void {
    window.koltcy = view
    // Bound before the check of `notNormalMode`, so node settings can be opened in that mode too,
    // while adding, deleting and editing branches are left out.
    this.bindNodeDialogs(view)
    if (this.settings.notNormalMode) return
    this.bindAddMenu(view)
    view.tapped.add((node) => void this.editBranch(view, node))
    // The condition is evaluated anew whenever the pointer enters something, so branches become
    // deletable once `addUserEvent` has set an editor, even though that happens after this
    // binding.
    bindDeleteIcon(
      view,
      ({ type }) => type === 'mNode' || (type === 'jNode' && Boolean(this.branchEditor)),
      (node) =>
        this.confirm({
          text: node.type === 'jNode' ? '是否要删除当前分支？' : '是否要删除当前节点？',
          callback: () => {
            delNode(view.graph, node)
            void view.layout()
          },
        }),
    )
  }

  private bindAddMenu(view: GraphView): void {
    const { graph } = view
    // Runs a change and lays out the chart afterwards. The work can take a while, and `init` or
    // `destroy` may have replaced the view by then; the old view is not laid out again.
    const change = async (work: () => Promise<void>) => {
      try {
        await work()
        if (this.view === view) await view.layout()
      } catch (failure) {
        // The host couldn't create the settings: the flow is unchanged.
        console.error(failure)
      }
    }
    const menu = new AddMenu(
      view,
      (joint, kind) =>
        void change(async () => {
          const settings = await askSettings(kind, this.generate)
          // The joint may have been removed while the settings were being asked for. Comparing the
          // objects also rules out another node with the same id.
          if (graph.find(joint.id) === joint) insertAt(graph, joint, kind, settings)
        }),
      (joint, kind, target) => {
        const refusal = refusalToWrap(joint, target)
        if (refusal) this.alert(refusal)
        else void change(() => wrapStretch(graph, joint, target, kind, this.generate))
        // Tells the menu whether it may close. The wrapping itself may still be running, since
        // `change` isn't awaited.
        return !refusal
      },
    )
    // The menu sees the tap first, so that one on its buttons isn't treated as a tap on the chart.
    // A tap beside all nodes closes the menu, a tap on a joint opens it there, and other nodes
    // leave it as it is.
    view.tapped.add((node, target) => {
      if (menu.tap(target)) return
      if (!node) menu.hide()
      if (node?.type !== 'optNode') return
      if (this.settings.readOnly) this.settings.noFormIDCb?.()
      else menu.show(node)
    })
  }

  private bindNodeDialogs(view: GraphView): void {
    view.tapped.add((node) => {
      if (!node || !['mNode', 'start', 'end'].includes(node.type ?? '')) return
      const { data } = node
      this.modalManager.triggertype(data, () => {
        // The spread also turns missing settings into an empty object, which the next line relies
        // on.
        data.data = { ...data.data }
        // Icon and label are derived from the settings, so they must be renewed with them; start
        // and end keep theirs.
        if (node.type === 'mNode') Object.assign(data, { icon: iconOf(data.data), lable: data.data.nodeDesc })
        view.redraw()
      })
    })
  }

  private async editBranch(view: GraphView, node?: FlowNode): Promise<void> {
    if (!this.branchEditor || (node?.type !== 'jNode' && node?.type !== 'wNode')) return
    const { koltcyGroupData, koltcyOutgoing4WNode } = window
    const known = (koltcyGroupData[node.group] ??= {})
    // For a gateway, a tap does no more than make sure that its group has a record.
    if (node.type !== 'jNode') return
    const answer = await this.branchEditor(known.branchTitle, known.elHtml)
    // No answer means that the user cancelled. The branch may also have been deleted while the
    // editor was open, and its record must not come back.
    if (!answer || view.graph.find(node.id) !== node) return
    const { elHtml, data4Save, flow } = answer
    // Looks the record up again instead of using `known`, since the entry may have changed during
    // the wait. Fields that aren't assigned here, such as an existing `id`, are kept.
    const record: BranchGroupData = Object.assign((koltcyGroupData[node.group] ??= {}), { elHtml, data4Save, branchTitle: flow.title })
    record.id ??= node.group
    node.data.title = flow.title
    // Skips the branch's joint. If the gateway's end follows at once, the branch is empty and the
    // same record is also stored under the id of that end: `node1-2`, `node1-2-1`, `node1e` gives
    // an entry for `node1e`.
    const behind = node.successors[0]?.successors[0]
    if (behind?.isGatewayEnd) koltcyOutgoing4WNode[behind.id] = record
    await view.layout()
  }

  private bindHover(view: GraphView): void {
    let shown: Element | void
    let over: FlowNode | undefined
    view.on('pointerover', ({ target }) => {
      const node = view.nodeOf(target as Element)
      // The event also fires between the parts of one node; without this check the host's element
      // would be removed and created again each time.
      if (node === over) return
      shown?.remove()
      over = node
      shown = node?.type === 'mNode' ? this.settings.mouseoverCallback?.(node.data, view.elementOf(node)!, view.zoom) : undefined
    })
  }
}
