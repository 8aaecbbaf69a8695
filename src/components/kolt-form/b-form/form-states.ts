import { toast } from '@/shell/notices'
import { trackLatest } from '@/utils/track-latest'
import { valueKindOf } from '../elementTypes'
import { sameValue } from '../formUtils'
import type { AnyElement, FormSnapshot, SerializedForm } from '../form-types'
import { InputLog } from '../input-log'
import { noteQuoted, wasQuoted } from '../quotes'
import type { FieldValue, FormDataRecord, FormDefinition, FunctionRecord } from '../types'
import type { RecordForm, RecordView } from './record-form'

/** The state in which the user left a form, and the record that it is based on. */
export interface SavedForm {
  standing: SerializedForm
  record: Partial<FormDataRecord>
  /** The initial dates of a new form; older versions of the app saved none. */
  dates?: FieldValue[]
}

/** The current definition of the form, and a function that shows it. */
interface DefinedForm {
  functionData: FunctionRecord
  formDefinition?: FormDefinition
  show: () => void
}

const nothing: SerializedForm = { values: [], quoted: [], tables: [], cards: [], scanners: [], unfollowed: [], tasks: [], given: [] }

/** Saves and restores the state of a form, while it is open or after a restart of the app. */
export class FormStates {
  /** Restored as soon as the form has been rebuilt. */
  private savedForm?: SavedForm
  private onRestored = () => {}

  constructor(private readonly view: RecordView) {}

  private get form(): RecordForm {
    return this.view.form!
  }
  private serializeItems(items: AnyElement[]): SerializedForm {
    const { tables, cards, scanners, tasks, inputLog } = this.form
    return {
      values: items.map(({ formElements }) => formElements),
      quoted: items.filter(({ formElements }) => wasQuoted(formElements)).map(({ un }) => un),
      tables: [...tables].map(([un, table]) => [un, table.serialize()]),
      cards: [...cards].map(([un, it]) => [un, it.serialize()]),
      scanners: [...scanners].map(([un, it]) => [un, it.serialize()]),
      unfollowed: [],
      tasks: tasks.openTasks,
      given: inputLog.serialize(),
    }
  }
  private deserializeParts({ tables, cards }: SerializedForm): void {
    const { form } = this
    for (const [un, saved] of tables) form.tables.get(un)?.deserialize(saved)
    for (const [un, saved] of cards) form.cards.get(un)?.deserialize(saved)
  }
  /**
   * Returns the state when no pending request can change it any more; `undefined` if the user has to select a search result first, or has
   * started something else.
   */
  async snapshot(): Promise<FormSnapshot | undefined> {
    const { form } = this
    const isNewest = trackLatest(this, 'snapshot')
    await form.tasks.waitForSearches()
    if (form.tasks.isBusy && form.isLocatingMap()) toast('地图正在定位中，请稍等。')
    if (!form.hasChosenSearchResults() || !(await form.waitUntilIdle()) || !isNewest()) return
    const items = form.list.filter(({ elementName }) => elementName !== 'subform')
    const changed = items.filter((item) => item.changed).map(({ un }) => un)
    return { ...this.serializeItems(items), changed }
  }
  private writeValue(value: FieldValue, changed = false): void {
    const { listMap, formData, followUps } = this.form
    const item = listMap[value.un]
    if (!item) return
    Object.assign(item, { formElements: value, changed })
    formData[item.un] = value.rv
    followUps.checkForChange(item)
  }
  /** Restores an earlier state, with the values that the user has entered since. */
  restore(before: FormSnapshot): void {
    const { form } = this
    const { values, quoted, changed, given, tasks } = before
    const lastInputTime = Math.max(0, ...given.map(([, moment]) => moment))
    const newerValues = form.list
      .filter(({ un }) => form.inputLog.hasUserEntrySince(un, lastInputTime))
      .map(({ formElements }) => formElements)
    form.inputLog = new InputLog(given, form.inputLog.logicalTime)
    for (const value of values) {
      this.writeValue(value, changed.includes(value.un))
      if (quoted.includes(value.un)) noteQuoted(value)
    }
    this.deserializeParts(before)
    form.tasks.replaceTasks(tasks)
    for (const value of newerValues) {
      form.input(value, value.un)
      form.followUps.fieldLeft(form.listMap[value.un]!)
    }
  }

  /** The user's input as plain data, for a restart of the app. */
  serialize(): SerializedForm {
    const { form } = this
    if (form.isShow()) return nothing
    // Defaults may differ after a restart: a new record that is being submitted can only be recognised on the server with its current ones.
    const isSubmitting = form.isNew() && form.view.$page.isSubmitting
    const isIncluded = ({ changed, elementName }: AnyElement) => changed || (isSubmitting && elementName !== 'subform')
    return { ...this.serializeItems(form.list.filter(isIncluded)), unfollowed: form.followUps.pendingFields() }
  }
  /** Repeats only requests without a response: input that has replaced a response must stay. */
  deserialize(saved: SerializedForm): void {
    const { form } = this
    const { values, tables, quoted, unfollowed, tasks, given, scanners } = saved
    for (const value of values) {
      const item = form.listMap[value.un]
      if (!item) continue
      form.input(value, item.un)
      if (quoted.includes(item.un)) noteQuoted(value)
      form.followUps.checkForChange(item)
    }
    form.inputLog = new InputLog(given, form.inputLog.logicalTime)
    this.deserializeParts(saved)
    form.tasks.replaceTasks(tasks)
    form.tasks.retry()
    for (const [un, rows] of tables) for (const cell of rows.unfollowed) form.tables.get(un)?.runFollowUps(...cell)
    for (const un of unfollowed) if (form.listMap[un]) form.followUps.run(form.listMap[un])
    // Deleting the row also updates the total, which may include its default values.
    for (const [un, { untouched }] of tables) if (untouched) form.tables.get(un)?.deleteRows([untouched])
    for (const [un, saved] of scanners) form.scanners.get(un)?.deserialize(saved)
    // The cards were loaded for the initial values, not for the restored ones.
    for (const cards of form.cards.values()) void cards.refreshData()
  }

  /**
   * The initial dates of a new form: not entered by the user, but seen, so they must not change after a restart. A draft contains its own.
   */
  private dates(): FieldValue[] {
    const { form } = this
    if (!form.isNew() || form.extParam.bpmDraft) return []
    const isDate = ({ changed, elementName, funcInfo }: AnyElement) => !changed && valueKindOf(elementName) === 'time' && funcInfo.canEdit
    return form.list.filter(isDate).map(({ formElements }) => formElements)
  }

  toSavedForm(): SavedForm {
    return this.savedForm ?? { standing: this.serialize(), record: this.form.record, dates: this.dates() }
  }
  /** Restores the user's input. Calls `startTracking` before that, so that the other values don't count as input. */
  restoreInput({ standing, record, dates = [] }: SavedForm, startTracking = () => {}): void {
    // Replaces only the base record, not the displayed values: if others have changed the record since, the next save asks the user.
    if (record && !this.form.isShow()) this.form.record = record
    for (const value of dates) this.writeValue(value)
    startTracking()
    this.deserialize(standing)
  }
  /**
   * If the form's definition has changed, it may require fields that the open form lacks: shows the new form with the user's input, and
   * resolves when that is restored. Anything entered before then is lost.
   */
  async reloadIfRedefined(read: () => Promise<DefinedForm | undefined>): Promise<void> {
    const { functionData, formDefinition } = this.view
    const newForm = await read()
    if (!newForm || sameValue([newForm.functionData.config, newForm.formDefinition], [functionData.config, formDefinition])) return
    this.savedForm = this.toSavedForm()
    const restored = new Promise<void>((done) => (this.onRestored = done))
    newForm.show()
    await restored
  }
  /** Call this when the form is ready; `true`: it was shown again by `reloadIfRedefined`. */
  restoreAfterReload(restoreInput: (left: SavedForm) => void): boolean {
    const { savedForm } = this
    this.savedForm = undefined
    if (savedForm) restoreInput(savedForm)
    this.onRestored()
    return Boolean(savedForm)
  }
}
