/** When a branch is taken. */
export interface BranchGroupData {
  /** The group of the branch. */
  id?: string
  /** As the host's editor shows it. Never drawn here. */
  elHtml?: string
  /** As it is evaluated. */
  data4Save?: string
  branchTitle?: string
}

declare global {
  interface Window {
    /** Of all branches, by their group. */
    koltcyGroupData: Record<string, BranchGroupData>
    /** Of branches without a task, by the end of their gateway. */
    koltcyOutgoing4WNode: Record<string, BranchGroupData>
  }
}

window.koltcyGroupData ??= {}
window.koltcyOutgoing4WNode ??= {}
