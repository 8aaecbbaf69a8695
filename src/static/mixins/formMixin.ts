import { defineComponent, markRaw, type PropType } from 'vue'
import type { AnyElement, FieldComponent, FieldRule, FormHost, OcrParam } from '@/components/kolt-form/host'
import { findFailure, rulesFor, type Trigger } from '@/corvex-ui/components/d-form/rules'
import { readableFormula } from '@/components/kolt-form/formula'
import { sameFieldValue } from '@/components/kolt-form/formUtils'
import { fieldKey } from '@/components/kolt-form/rights'
import type { CalculateConfig, ExtParam, FieldValue, FormElementRecord, SubformColumn } from '@/components/kolt-form/types'
import { quiet } from '@/http/endpoints'
import { readEnvelope } from '@/http/envelope'
import { hideLoading, showLoading, toast } from '@/shell/notices'
import type { MapPickupValue } from '@/utils/map-service'

const pages: Record<string, [front: string, back: string]> = {
  身份证: ['身份证正面', '身份证反面'],
  驾驶证: ['驾驶证主页', '驾驶证副页'],
  行驶证: ['行驶证主页', '行驶证副页'],
  车牌: ['车牌', '车牌'],
}

/** What the form of a record and the form of one sub-form row share. */
export const formMixin = defineComponent({
  props: {
    extParam: { type: Object as PropType<ExtParam>, required: true },
  },
  data: () => ({
    list: [] as AnyElement[],
    listMap: {} as Record<string, AnyElement>,
    /** The shown value of every field: what the rules test. */
    formData: {} as Record<string, any>,
    rules: markRaw<Record<string, FieldRule[]>>({}),
    /** Why a value does not pass, by field. */
    failures: {} as Record<string, string>,
    fields: markRaw(new Map<string, FieldComponent>()),
    inGetLocationMap: {} as Record<string, boolean>,
    mapEnds: [] as (MapPickupValue | undefined)[],
    /** Number fields that formulas name. */
    numberElements: [] as AnyElement[],
    calculateArray: [] as FormElementRecord[],
  }),
  methods: {
    isNew(): boolean {
      return this.extParam.isEdit === 'New'
    },
    isUpdate(): boolean {
      return this.extParam.isEdit === 'Update'
    },
    isShow(): boolean {
      return this.extParam.isEdit === 'Show'
    },
    idOf(un: string): string {
      return `field-${this.$.uid}-${un}`
    },
    pushRules(un: string, rules: FieldRule[]): void {
      this.rules[un] = rules
    },
    /** A value that was stored before may be older than the rules. One that the server has masked nobody has typed. */
    isEntered(un: string): boolean {
      const { changed, wasChanged, formElements } = (this.listMap[un] ?? {}) as Partial<SubformColumn>
      const isMasked = (value: unknown) => typeof value === 'string' && value.includes('*')
      if (isMasked(formElements?.rv) && !isMasked(formElements!.sv)) return false
      if (changed || wasChanged) return true
      return this.extParam.bpmDraft ? !isMasked(formElements?.rv) : this.isNew()
    },
    /** Without a trigger every rule counts. */
    checkField(un: string, trigger: Trigger | '' = '', forSave = false): string {
      const isEntered = this.isEntered(un)
      const rules = this.rules[un]?.filter(({ isAdvice, isForm }) => !(forSave && isAdvice) && (isEntered || !isForm))
      if (!rules) return ''
      // While a failure shows, any change may have mended it.
      const failure = findFailure(this.failures[un] ? rules : rulesFor(rules, trigger), this.formData[un], this.formData)
      if (failure !== (this.failures[un] ?? '')) this.failures[un] = failure
      return failure
    },
    /** Checks every field and answers the first one that does not pass. */
    findInvalid(): AnyElement | undefined {
      return this.list.filter(({ un }) => this.checkField(un, '', true))[0]
    },
    initFormData(): void {
      this.formData = Object.fromEntries(this.list.map(({ un, formElements }) => [un, formElements.rv]))
    },
    /** A field's new value, entered by the user. */
    input(value: FieldValue, un: string): void {
      const item = this.listMap[un]
      if (!item) return
      if (!sameFieldValue(value, item.formElements)) item.changed = true
      item.formElements = value
      ;(this as unknown as FormHost).noteGiven(item)
      this.formData[un] = value.rv
      this.checkField(un, 'change')
    },
    hasMapInGetLocation(): boolean {
      return Object.values(this.inGetLocationMap).some(Boolean)
    },
    mapGetLocation(un: string, loading: boolean): void {
      this.inGetLocationMap[un] = loading
    },
    /** Formulas that fill this field: each is shown as an icon at its label. */
    formulasOf(item: AnyElement): CalculateConfig[] {
      const key = fieldKey(item as SubformColumn)
      const fills = item.calculate?.some((config) => config.main_variable === key || config.minor_variable === key)
      return fills ? item.calculate! : []
    },
    showCalculateInfo(item: AnyElement, config: CalculateConfig): void {
      const isMain = config.main_variable === fieldKey(item as SubformColumn)
      toast(readableFormula(isMain ? config.minor_formula : config.main_formula))
    },
    /** Lets the server read documents and returns what it found; the answers in the order of the pictures. */
    async recognise({ un, ocrType, front, back, successCallBack, showToast }: OcrParam): Promise<FieldValue[]> {
      const sides = [
        { spaceId: front, side: true },
        { spaceId: back, side: false },
      ].filter(({ spaceId }) => spaceId)
      showLoading('识别中...')
      try {
        const answers = await Promise.all(
          sides.map(({ spaceId, side }) =>
            this.$d.api.form.recognitionImg(
              { ocrType, uniqueName: un, spaceId, side, formId: (this as unknown as FormHost).formId },
              [],
              quiet,
              { originalData: true },
            ),
          ),
        )
        const envelopes = answers.map((answer) => readEnvelope<FieldValue[]>(answer))
        const failed = sides.filter((_, i) => envelopes[i]!.code !== 0).map(({ side }) => pages[ocrType]?.[side ? 0 : 1] ?? '')
        if (failed.length) showToast(`${failed.join('、')}识别失败`)
        else successCallBack()
        const found = envelopes.flatMap(({ code, data }) => (code === 0 ? (data ?? []) : []))
        return [...new Map(found.map((value) => [value.un, value])).values()]
      } finally {
        hideLoading()
      }
    },
  },
})
