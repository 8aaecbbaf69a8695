import type { FieldValue, FormDataRecord, FormDefinition, FunctionRecord } from '@/components/kolt-form/types'
import { asReceived, asList, type EndpointGroup } from '../endpoints'
import type { PagedReply } from './form'
import type { EnumPair, StoredFile } from './others'

export type AffairCounts = Record<'todo' | 'done' | 'issued' | 'drafts', number>

/** The ids that open an affair; the rows of all lists contain them. */
export interface AffairKeys {
  bizId: string
  bpmDefId: string
  bpmDefName: string
  instanceId: string
  /** Empty if `taskMap` contains the user's task. */
  taskId?: string
  /** Task id to the identity that handles it. */
  taskMap?: Record<string, string>
  /** The name of the current step. */
  processNode: string
  /** Shows and handles a running task. */
  bpmDoneFunctionId: string
  /** Shows an affair that the user has handled or started. */
  bpmViewFunctionId: string
  /** Revokes the affair; missing if the user may not. */
  bpmStopFunctionId?: string
}

/** A to-do in the chat host, on chat cards and in the affair lists. */
export interface AffairMessage {
  id: string
  businessType: string
  /** The title; the server spells it so. */
  titile: string
  /** 1 normal, 2 important, 3 urgent. */
  level: EnumPair<number>
  /** The opinion entered in the previous step. */
  summary: string
  senderName: string
  senderLogoId: string
  senderIdentityId: string
  /** Set when the sender belongs to another enterprise. */
  orgName?: string
  /** The `systemid` of its enterprise. */
  sysId: string
  url: { pcUrl: string; mobileUrl: string }
  /** "yyyy-MM-dd HH:mm:ss" */
  gmtCreate: string
  gmtModified: string
  data: AffairKeys
}

export interface IssuedAffair extends AffairKeys {
  id: string
  /** The title. */
  nodeName: string
  level: EnumPair<number>
  createrOpinion: string
  senderName: string
  senderLogoId: string
  gmtCreate: string
  gmtModified: string
}

export interface FinishedAffair extends AffairKeys {
  id: string
  nodeName: string
  level: number
  createName: string
  senderLogoId: string
  gmtCreate: string
}

/** A file with the person who added it; `size` in bytes. */
export interface AffairFile extends StoredFile {
  size: number
  createTime: string
  name: string
  logo: string
}

/** What a draft contains besides its form; for a to-do, also its ids. */
export interface DraftExtra {
  opinion?: string
  bpmFiles?: AffairFile[]
  /** Some servers don't save it. */
  level?: number
  messageId?: string
  instanceId?: string
  taskId?: string
  bpmViewFunctionId?: string
  /** The changed fields, joined by ",", under names that the app gives. Some servers don't save it. */
  changed?: string
}

export interface AffairDraft {
  id: string
  biz: string
  bpmDefId: string
  bpmDefName: string
  formDefName: string
  /** Opens the draft: the start function, or the one that handles its to-do. */
  functionId: string
  ext: DraftExtra
  senderName: string
  senderLogoId: string
  gmtCreate: string
  gmtModified: string
}
/** With its form values. */
export interface StoredDraft extends AffairDraft {
  data: { id?: string; version?: string | number | null; formElements: FieldValue[] }
}

export interface NodePerson {
  /** The id of an identity. */
  id: string
  name: string
  masterDep: string
  masterPost: string
  /** Preselected. */
  checked: boolean
}

export interface TargetNode {
  /** "end" ends the affair and has no persons. */
  nodeId: string
  nodeName: string
  branchName: string
  /** 1 one person, 2 several, 3 all, 4 the first one to handle it. */
  executionMode: 1 | 2 | 3 | 4
  /** Preselected, and can't be deselected. */
  checked: boolean
  /** The ids of the branches that lead to it. */
  trackIdList: string[]
  orgIdentityList: NodePerson[]
}
export interface NodeGroup {
  targetNodeVoList: TargetNode[]
}
/** The steps to which a task can be returned. */
export type BackGroups = Partial<Record<'PreviousNode' | 'StartNode' | 'AssignNode' | 'NextNode', NodeGroup>>

export interface TaskReply {
  id: string
  bpmOpinionId: string
  /** The id of the reply that it refers to; empty if it refers to the opinion. */
  parentId: string
  senderId: string
  senderName: string
  senderLogo?: string
  logo?: string
  receiverName: string
  message: string
  gmtCreate: string
}
export interface TaskOpinion {
  opinionId: string
  taskId: string
  /** The author. */
  identityId: string
  name: string
  logo: string
  nodeName: string
  /** 1 started, 2 submitted, 3 sent back, 4 approved, 5 refused or revoked, 6 read, 7 handed on, 8 taken back. */
  type: EnumPair<number>
  opinion: string
  gmtCreate: string
  bpmTaskReplyVos: TaskReply[]
}

/** `state`: 0 not reached, 1 current, 2 passed. */
export interface NodeState {
  id: string
  state: 0 | 1 | 2
  /** "BlankNode" stands for a branch of a gateway. */
  type: string
  outgoing: { id: string }[]
}

/** What the page of an affair shows. */
export interface AffairItem {
  bpmDefId: string
  bpmDefName: string
  formDefinition: FormDefinition
  /** `data` is the record as JSON text. If the affair starts from a record, its values are also here. */
  formData: { formId: string; identityId?: string; data?: string } & Partial<FormDataRecord>
  defaultFormData: FormDataRecord
  /** The function that the form uses; without `function`, the form is read-only. */
  formInfoVo: { authorityId: string; formId: string; function?: Omit<FunctionRecord, 'config'> & { config: object } }
  bpmFormResourceId: string
  /** 1 collaboration, 2 approval, 3 to be read, 4 start. */
  nextNodeInfo: NodeGroup & { currentNodeType: 1 | 2 | 3 | 4 }
  bpmCurrentNodeVo: BackGroups
  bpmTaskOpinionVoList: TaskOpinion[]
  bpmFileList: AffairFile[]
  /** The file id of a picture of the form as a document; empty without one. */
  pdfStream: string
  /** Like `originalJson`, only in responses for the flow chart. */
  bpmProcessDiagramVo?: {
    bpmDefName: string
    verson: string
    /** JSON text: `nodes` is a list of `NodeState`. */
    processJson: string
  }
  originalJson?: { nodes: { data: object }[]; edges: { data: object }[] }
}

/** Who handled a node, and when. */
export interface NodeHandling {
  assigneeName: string
  assigneeNamePost: string
  assigneeNameDept: string
  assigneeNameUnit: string
  receiveTime: string
  completeTime: string
  completeState: string
  opinion: string
  elapsedTime: string
}

/** The process forms of an app. */
export interface AffairForms {
  id: string
  name: string
  list: { id: string; name: string }[]
}

export interface AffairResponses {
  affairList: PagedReply<AffairMessage>
  imAffairs: PagedReply<AffairMessage>
  sentList: PagedReply<IssuedAffair>
  draftssList: PagedReply<AffairDraft>
  finishedList: PagedReply<FinishedAffair>
  getFormList: AffairForms[]
  allMsgNum: AffairCounts
  bizMsgNum: AffairCounts
  getProcessData: AffairItem
  getBpmDraftss: StoredDraft
  getBpmNodeRoles: { id: string; name: string }[]
  getBpmNodeDealwith: PagedReply<NodeHandling>
  getAffairInfo: AffairMessage
  getTaskOpinion: TaskOpinion
  /** The identities that entrusted their tasks to the user. */
  entrustParty: string[]
  getNextNodeInfo: NodeGroup
}

export const affair = {
  gets: [
    ['sent', '/bpm/run_ext/bpmRun/instances/issued_num'],
    ['affairList', '/affair/affairs/org/'],
    ['sentList', '/bpm/run_ext/bpmRun/instances/issued_list'],
    ['draftssList', '/bpm/run_drafts/bpmDraftss/'],
    ['finishedList', '/bpm/run_ext/bpmRun/instances/finished_list'],
    asList(['getFormList', '/bpm/run_ext/bpmRun/instances/app_form_info']),
    ['affairCount', '/affair/affairs/org/count'],
    ['allMsgNum', '/aggregation/message/num'],
    ['bizMsgNum', '/aggregation/message/{0}/num'],
    asReceived(['getProcessData', '/bizs/run_{0}/functions/{1}/excuter']),
    asReceived(['getBpmDraftss', '/bpm/run_drafts/bpmDraftss/{0}']),
    asList(['getBpmNodeRoles', '/bpm/define_ext/bpmDefinitions/relativeRoles']),
    ['getBpmNodeDealwith', '/bpm/run_ext/bpmRun/def_{0}/{1}/{2}/'],
    ['getAffairInfo', '/affair/affairs/{0}/state_info'],
    ['getTaskOpinion', '/bpm/run_ext/bpmRun/taskOpinion/{0}/'],
    asList(['entrustParty', '/bpm/run_ext/bpmRun/trust/entrustParty']),
    ['imAffairs', '/affair/affairs/'],
  ],
  posts: [
    ['setRead', '/affair/affairs/{0}/done'],
    ['deleteBpmDraftss', '/bpm/run_drafts/bpmDraftss/{0}'],
    ['batchDel', '/bpm/run_drafts/bpmDraftss/batch/del'],
    ['saveProcess', '/bizs/run_{0}/functions/{1}/excuter'],
    ['getNextNodeInfo', '/bpm/run_ext/bpmRun/def_{0}/{1}/{2}/nextNodeInfo'],
    ['saveBpmDraftss', '/bpm/run_drafts/bpmDraftss/'],
    ['editBpmDraftss', '/bpm/run_drafts/bpmDraftss/{0}/info'],
    ['transform', '/bpm/run_ext/bpmRun/def_{0}/{1}/{2}/transformation'],
    ['msgComment', '/bpm/run_ext/bpmRun/taksReply/createBpmTaskReply/'],
    ['deleteComment', '/bpm/run_ext/bpmRun/taksReply/deleteMessage'],
    ['bpmSaveFile', '/bpm/run_ext/bpmRun/instance/saveFile/'],
  ],
} as const satisfies EndpointGroup
