import type { InjectionKey } from 'vue'
import type { CollectOptions } from './record'
import type { ExtParam, FormElementRecord, SubformColumn, SubformValue } from './types'

export type AnyElement = FormElementRecord | SubformColumn

/** Where a written value came from; it decides what the value sets off next. */
export type WriteOrigin = 'quote' | 'computed' | 'fuzzyQuote' | 'pda' | 'revert' | 'fireComputed'

export interface WriteExtra {
  updateSubDatas?: Record<string, number[]>
  insertSubDatas?: Record<string, number[]>
  /** Key of the field whose quote wrote the value. */
  fireUn?: string
  isManual?: boolean
  functionId?: string
}

export interface FieldRule {
  required?: boolean
  message: string
  trigger: ('change' | 'blur')[]
  validator?: (rule: unknown, value: unknown) => boolean
}

export interface OcrParam {
  inSubform?: boolean
  un: string
  ocrType: string
  front?: string
  back?: string
  successCallBack: () => void
  showToast: (text: string) => void
}

/** What a field finds in the form that holds it: the main form, or the form of one sub-form row. */
export interface FormHost {
  extParam: ExtParam
  formData: Record<string, any>
  listMap: Record<string, AnyElement>
  numberElements: AnyElement[]
  isSubform?: boolean
  actionFrom?: string
  pushRules(un: string, rules: FieldRule[]): void
  updateVal(un: string, sv: any, rv: any, origin?: WriteOrigin, extra?: WriteExtra, isCalculate?: boolean): void
  addQuote(item: AnyElement, rowNoId?: string): void
  quote(item: AnyElement): void
  clearManualQuote(item: AnyElement): void
  doTriOtherWigQ(names: string[]): void
  doOCR(param: OcrParam): Promise<void>
  mapGetLocation(un: string, loading: boolean): void
  /** The fields that can go on after the form has written to them. */
  fields: Map<string, FieldComponent>
}

/** What the form asks of a field that it has written to. */
export interface FieldComponent {
  continueQuoteComputed(origin?: WriteOrigin, fireUn?: string, isCalculate?: boolean): void
  // The table of a sub-form:
  getFormData?(options: CollectOptions): SubformValue
  reRenderSubform?(value: SubformValue, origin?: WriteOrigin, extra?: WriteExtra): void
  getRowNoByRowNoId?(rowNoId: string): number | undefined
  // The quote cards under a field:
  refreshData?(): void
}

export const formHost: InjectionKey<FormHost> = Symbol('form host')
