/** The condition of a branch. */
export interface BranchGroupData {
  /** The group id of the branch. */
  id?: string
  /** For the host's editor; never rendered here. */
  elHtml?: string
  /** For the process engine. */
  data4Save?: string
  branchTitle?: string
}

declare global {
  interface Window {
    /** By group id. */
    koltcyGroupData: Record<string, BranchGroupData>
    /** For branches without a task, by the id of the gateway's end. */
    koltcyOutgoing4WNode: Record<string, BranchGroupData>
  }
}

window.koltcyGroupData ??= {}
window.koltcyOutgoing4WNode ??= {}
