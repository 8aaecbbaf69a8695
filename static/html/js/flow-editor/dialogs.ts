import type { ChartNodeData, NodeKind } from './elements'

/** Creates the dialog for the settings of a node; it emits "update" when they have changed. */
export type DialogFactory = (node: ChartNodeData) => HTMLDialogElement | undefined

export class ModalManager {
  private factories = new Map<NodeKind, DialogFactory>()

  register(types: NodeKind | NodeKind[], factory: DialogFactory): void {
    for (const type of [types].flat()) this.factories.set(type, factory)
  }

  triggertype(node: ChartNodeData, done: () => void): void {
    const dialog = node.type && this.factories.get(node.type)?.(node)
    if (!dialog) return
    document.body.append(dialog)
    dialog.addEventListener('close', () => dialog.remove())
    dialog.addEventListener('update', () => {
      dialog.close()
      done()
    })
    dialog.showModal()
  }
}

/** Shared by all charts of a page. */
export const modalManager = new ModalManager()
