import type { FieldValue, FormDataRecord, FormDefinition, FunctionRecord } from '@/components/kolt-form/types'
import { asItCame, asList, type EndpointGroup } from '../endpoints'
import type { PagedReply } from './form'
import type { EnumPair, StoredFile } from './others'

export type AffairCounts = Record<'todo' | 'done' | 'issued' | 'drafts', number>

/** What opens an affair; the rows of all lists carry it. */
export interface AffairKeys {
  bizId: string
  bpmDefId: string
  bpmDefName: string
  instanceId: string
  /** Empty where `taskMap` tells which task is the user's. */
  taskId?: string
  /** Task id to the identity that holds it. */
  taskMap?: Record<string, string>
  /** The name of the current step. */
  processNode: string
  /** Shows and handles a running task. */
  bpmDoneFunctionId: string
  /** Shows a done or issued affair. */
  bpmViewFunctionId: string
  /** Revokes the affair; only for those who may. */
  bpmStopFunctionId?: string
}

/** A to-do as the chat host, chat cards and the affair lists carry it. */
export interface AffairMessage {
  id: string
  businessType: string
  /** The title; spelled so. */
  titile: string
  /** 1 as usual, 2 important, 3 urgent. */
  level: EnumPair<number>
  /** The opinion with which it was handed over. */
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

/** What a draft remembers beside its form; of a to-do also which one. */
export interface DraftExtra {
  opinion?: string
  bpmFiles?: AffairFile[]
  /** A server may not keep it. */
  level?: number
  messageId?: string
  instanceId?: string
  taskId?: string
  bpmViewFunctionId?: string
  /** What the user had changed of the record, by names that the app gives. A server may not keep it. */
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
/** With the values that were typed. */
export interface StoredDraft extends AffairDraft {
  data: { id?: string; version?: string | number | null; formElements: FieldValue[] }
}

export interface NodePerson {
  /** An identity. */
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
  /** 1 one person, 2 several, 3 all, 4 whoever is first. */
  executionMode: 1 | 2 | 3 | 4
  /** Preselected, and stays so. */
  checked: boolean
  /** The branches that are taken with it. */
  trackIdList: string[]
  orgIdentityList: NodePerson[]
}
export interface NodeGroup {
  targetNodeVoList: TargetNode[]
}
/** Where a step can go back to. */
export type BackGroups = Partial<Record<'PreviousNode' | 'StartNode' | 'AssignNode' | 'NextNode', NodeGroup>>

export interface TaskReply {
  id: string
  bpmOpinionId: string
  /** The reply that it answers; empty when it answers the opinion. */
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

/** How far a node is: 0 not reached, 1 current, 2 passed. */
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
  /** `data` is a record as JSON text. Of an affair that starts from a record, its values stand here too. */
  formData: { formId: string; identityId?: string; data?: string } & Partial<FormDataRecord>
  defaultFormData: FormDataRecord
  /** Under which function the form runs; without `function` it is only read. */
  formInfoVo: { authorityId: string; formId: string; function?: Omit<FunctionRecord, 'config'> & { config: object } }
  bpmFormResourceId: string
  /** 1 collaboration, 2 approval, 3 to be read, 4 start. */
  nextNodeInfo: NodeGroup & { currentNodeType: 1 | 2 | 3 | 4 }
  bpmCurrentNodeVo: BackGroups
  bpmTaskOpinionVoList: TaskOpinion[]
  bpmFileList: AffairFile[]
  /** The file id of a picture of the form as a document; empty without one. */
  pdfStream: string
  /** Only the commands for the flow chart answer these two. */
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

export interface AffairAnswers {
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
    asItCame(['getProcessData', '/bizs/run_{0}/functions/{1}/excuter']),
    asItCame(['getBpmDraftss', '/bpm/run_drafts/bpmDraftss/{0}']),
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
