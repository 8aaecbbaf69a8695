import type { PaymentInfo } from './qfPay'
import type {
  FieldValue,
  FormDataRecord,
  FormDefinition,
  FunctionRecord,
  QuoteFunctionRecord,
  SubformRowValue,
} from '@/components/kolt-form/types'
import { asReceived, asList, type EndpointGroup } from '../endpoints'

/** A drill-down of a list; `config` says which field offers it and how the records open. */
export interface PenetrateFunction {
  id: string
  /** JSON text. */
  config?: string
}

export interface PaymentState {
  code: 'noneToPay' | 'completed' | string
  /** Why it can't be paid now. */
  msg: string
}

/** What users with the link see of a meeting. */
export interface MeetingInfo {
  state: string
  meetingName: string
  beginTime: string
  endTime: string
  /** It can still be joined. */
  effective: boolean
}

/** Where to download the app. */
export interface DownloadInfo {
  ios: string
  android: string
  /** The URL scheme that opens the installed app. */
  product: string
  downloadName: string
}

export interface FormResponses {
  meetingInfo: MeetingInfo
  downloadUrl: DownloadInfo
  getFormQuoteData: QuoteFunctionRecord[]
  payCode: string
  payInfo: PaymentState
  qfPayInfo: Partial<PaymentInfo>
  qfState: string
  getPageData: PageRecord
  getFormDef: ListDefinition
  getPenetrateList: PenetrateFunction[]
  getFormFunctionData: FunctionRecord
  purviewCheckOne: boolean
}

export const form = {
  gets: [
    asReceived(['getFormData', '/bizs/run_{0}/functions/{1}/excuter']),
    ['getFormFunctionData', '/bizs/{0}/functions/{1}/info'],
    asList(['getFormQuoteData', '/bizs/run_{0}/resources/{1}/quotefuncsearchlist']),
    ['getPageData', '/bizs/run_{0}/pages/{1}/info'],
    asList(['getFormFunctionsOwnedByUser', '/bizs/run_{0}/pages/{1}/purview']),
    asReceived(['getFormDef', '/bizs/run_{0}/functions/{1}/excuter']),
    ['getNextPageData', '/bizs/run_{0}/pages/{1}/router'],
    ['getEnumBatch', '/sys_enum/batch'],
    ['getCascadeBatch', '/sys_enum/batch/tree'],
    asReceived(['commongQuoteGET', '/bizs/run_{0}/functions/{1}/excuter', 'quote']),
    ['payCode', '/plugin/payment/shorturl'],
    ['getShortUrl', '/s/{0}'],
    ['payInfo', '/plugin/payment/{0}/to_pay/info'],
    ['payInfoWithoutLogin', '/plugin/payment/{0}/to_pay/info_withoutlogin'],
    ['qfPayInfo', '/plugin/qf_payment/{0}/{1}/qf_runtime_info'],
    ['getBarcodeContent', '/barcode/getContent'],
    ['purviewCheckOne', '/bizs/run_{0}/purviewtree_check_one'],
    ['getFormRoles', '/form/{0}/form_elements'],
    ['purviewOuterChain', '/bizs/run_{0}/pages/{1}/purview'],
    ['meetingInfo', '/im_redirect/share_info/{0}'],
    ['downloadUrl', '/download/getUrl'],
    asList(['getPenetrateList', '/bizs/run_{0}/resources/{1}/func_{2}/list']),
    ['outerChainInfo', '/biz_ext/{0}/menus/{1}/short_url'],
    asReceived(['commonActure', '/bizs/run_{0}/functions/{1}/excuter']),
    ['qfState', '/clear/payment/actions/id/state_info?actionId={0}'],
    ['getMapInstance', '/bizs/run/getMapInstance'],
    asReceived(['getFormLink', '/bizs/run_{0}/functions/{1}/excuter']),
  ],
  posts: [
    asReceived(['saveForm', '/bizs/run_{0}/functions/{1}/excuter']),
    ['pdaValid', '/pda/checkFieldFormula'],
    asReceived(['commonQuote', '/bizs/run_{0}/functions/{1}/excuter', 'quote']),
    ['recognitionImg', '/ocr/recognitionImg'],
    ['getLock', '/form/data/lock/get'],
    ['cancelLock', '/form/data/lock/down'],
    ['addLock', '/form/data/lock/add/time'],
  ],
} as const satisfies EndpointGroup

export interface PagedReply<Row> {
  aaData?: Row[]
  iTotalRecords: number
  iTotalDisplayRecords: number
}

/** `pageRouter` in a function's configuration: settings of the pages that it opens. */
export interface PageRouter {
  title?: string
  /** `buttonShowType` 1: slide to save, 2: tap. */
  pageButtonList?: { pageButtonName: string; buttonShowType: 1 | 2 }[]
  /** The label of the next step, if there is one. */
  nextButtonName?: string
  /** "REFRESH" stays on the page after a save. */
  pageSaveType?: string
}

export interface PageRecord {
  /** `groupName` is three parts joined by ":", the third the page title. */
  bizFunctionVos: { id: string; groupName: string }[]
  pdaQueryUniqueName?: string
  pdaQueryFunction?: FunctionRecord
}

/** The parts of a picture card by number; 1 picture, 2 title, 3 tip, 4 line below, 5 detail, the rest tags. */
export type TileConfig = Record<string, { value: string | string[] }>
export interface MenuTab {
  id: string
  name: string
  /** "defaulte" is the menu's own list, which has no tab. */
  type: string
  isShow: number
  showMode?: 'LIST' | 'TILE'
  tileConfig?: TileConfig
}

export interface SearchField {
  uniqueName: string
  aliasName: string
  elementName: string
  /** The value type in conditions on this field. */
  type: string
  conditionOperators: string[]
  /** Of a choice field: stored key to shown text. */
  value?: Record<string, string>
}

export interface RecommendMenu {
  menuId: string
  bizId: string
  pageId: string
  functionIds: string[]
  menuName: string
  menuLogo?: string
  openCreateWindow?: boolean
}

export interface ListDefinition {
  formDefinition: FormDefinition
  /** Unique names in column order. */
  sortRule: string[]
  searchDef: SearchField[]
  recommendMenus: RecommendMenu[]
}

export interface ListRecord {
  id: string
  version: number
  /** Another user is editing it. */
  lock: boolean
  formElements: FieldValue[]
  subFormRowNoVersion: Record<string, number>
}
export interface ListReply extends PagedReply<ListRecord> {
  /** Record id to access code. */
  authCodeMap: Record<string, string>
}

export interface RecordLoadReply {
  formDefinition: FormDefinition
  formData: FormDataRecord | null
  defaultFormData?: FormDataRecord
  /** A picture of the record as a document. */
  pdfStream?: string
  inPageAlert?: string
}
export interface RecordSaveReply {
  formData: { id: string }[]
  /** The text of the page that opens after the save. */
  outPageAlert?: string
}

export interface QuoteSource {
  /** 2: several records, 3: one record with its rows, else one record. */
  selectMode: number
  secondFilter: SearchField[]
  formDefinition: FormDefinition
  sortElement: string[]
}
/** Field key to value; a row of a sub-form has its id under "subform1.id". */
export type QuoteRow = Record<string, { sv: unknown; rv: unknown }>
export interface QuoteReply {
  /** JSON text: the values to fill in. */
  formDataJson?: string
  /** Sub-form to indexes in its `selectDatas`. */
  updateSubDatas?: Record<string, number[]>
  insertSubDatas?: Record<string, number[]>
}

export type PenetrateReply = PagedReply<{ id: string } & Pick<SubformRowValue, 'formElements'>>

export type EnumBatch = Record<string, { enumValue: { key: string; value: string }[] }>
export interface EnumNode {
  key: string
  value: string
  childList?: EnumNode[]
}
export type CascadeBatch = Record<string, { tree: { childList: EnumNode[] } }>
