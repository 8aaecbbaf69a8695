/*
 * Builds a form field component for one kind of organisation picker. `choose` opens the picker
 * with the current value as its selection, and the callback stores a changed result and then
 * starts the computations and quotes that follow from it. The kind decides the stored format, so
 * reading in `choose` and writing in `storedValue` must stay in step.
 */
import { defineComponent } from 'vue'
import { takesMixed, takesSeveral } from './choices'
import { parseJson } from './formUtils'
import { choosePersons, parseChosen, type PickerResult, type PickerKind, type PickerParams } from '@/pages/enterprise/person-select/open'
import { elementMixin } from '@/static/mixins/elementMixin'

/** Persons are stored as records, all others as ids. */
function storedValue(kind: PickerKind, { ids, objs }: PickerResult): string {
  // An empty selection of persons is stored as an empty string, not as "[]".
  return kind !== 'staff' ? ids.join() : objs.length ? JSON.stringify(objs) : ''
}

/** A field whose value is selected from the organisation. */
export const organisationField = (kind: PickerKind) =>
  defineComponent({
    mixins: [elementMixin],
    methods: {
      setRules() {
        if (this.item.funcInfo.notNull)
          this.parent.pushRules(this.item.un, [{ required: true, message: '请选择数据', trigger: ['change'] }])
      },
      choose() {
        const { item, parent } = this
        // `manualquote` is called first, even for a field that can't be edited; if it returns a
        // truthy value, the picker stays closed.
        if (this.manualquote() || !item.funcInfo.canEdit) return
        const { range } = item.elementConfig
        const { systemid, fromPage } = parent.extParam
        const params: PickerParams = {
          selectType: kind,
          multiple: takesSeveral(item),
          resourceType: String(range || '本组织').split(','),
          chosen:
            kind === 'staff'
              ? parseJson(item.formElements.sv, [])
              : parseChosen(String(item.formElements.sv ?? ''), item.formElements.rv ?? ''),
          fromPage,
          ...(kind === 'staff' && { mix: takesMixed(item) }),
          ...(systemid && { systemId: systemid, orgIdentityId: this.vUnits.find(({ uniqueCode }) => uniqueCode === systemid)?.id }),
        }
        // The ids are compared in order: choosing "2,1" where "1,2" was stored counts as a change
        // and is written.
        void choosePersons(params, (selection) => {
          // The selection is unchanged: writing it again could change the stored format.
          if (selection.ids.join() === params.chosen!.map(({ sourceId }) => sourceId).join()) return
          // The value is set before `doComputedAndQuote` is called, so that what follows starts
          // from the new selection.
          this.setValue(storedValue(kind, selection), selection.names.join())
          this.doComputedAndQuote()
        })
      },
    },
  })
