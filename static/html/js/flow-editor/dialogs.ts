import type { ChartNodeData, NodeKind } from './elements'

/** Makes the dialog in which the settings of a node are edited; it says "update" when they have changed. */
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

/** The one that all charts of a page share. */
export const modalManager = new ModalManager()
