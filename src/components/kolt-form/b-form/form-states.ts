import { toast } from '@/shell/notices'
import { trackLatest } from '@/utils/track-latest'
import { valueKindOf } from '../elementTypes'
import { sameValue } from '../formUtils'
import type { AnyElement, FormBefore, SerializedForm } from '../form-types'
import { InputLog } from '../input-log'
import { noteQuoted, wasQuoted } from '../quotes'
import type { FieldValue, FormDataRecord, FormDefinition, FunctionRecord } from '../types'
import type { RecordForm, RecordView } from './record-form'

/** A form as somebody has left it, and the record that he began with. */
export interface SavedForm {
  standing: SerializedForm
  record: Partial<FormDataRecord>
  /** With which a new one began; older versions of the app have not kept them. */
  dates?: FieldValue[]
}

/** The form as it is defined by now, and what shows that one. */
interface DefinedForm {
  functionData: FunctionRecord
  formDefinition?: FormDefinition
  show: () => void
}

const nothing: SerializedForm = { values: [], quoted: [], tables: [], cards: [], scanners: [], unfollowed: [], tasks: [], given: [] }

/** The form as it stands, to go back to while it is open, or to outlive the app. */
export class FormStates {
  /** Comes back as soon as the form stands anew. */
  private savedForm?: SavedForm
  private cameBack = () => {}

  constructor(private readonly view: RecordView) {}

  private get form(): RecordForm {
    return this.view.form!
  }
  private of(items: AnyElement[]): SerializedForm {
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
    for (const [un, standing] of tables) form.tables.get(un)?.deserialize(standing)
    for (const [un, standing] of cards) form.cards.get(un)?.deserialize(standing)
  }
  /**
   * The form as it is once nothing is on its way that would change it; nothing when the user has to choose or has asked for
   * something else meanwhile.
   */
  async snapshot(): Promise<FormBefore | undefined> {
    const { form } = this
    const isNewest = trackLatest(this, 'snapshot')
    await form.tasks.waitForSearches()
    if (form.tasks.isBusy && form.hasMapInGetLocation()) toast('地图正在定位中，请稍等。')
    if (!form.hasChosenSearchResults() || !(await form.waitUntilIdle()) || !isNewest()) return
    const items = form.list.filter(({ elementName }) => elementName !== 'subform')
    const changed = items.filter((item) => item.changed).map(({ un }) => un)
    return { ...this.of(items), changed }
  }
  private put(value: FieldValue, changed = false): void {
    const { listMap, formData, followUps } = this.form
    const item = listMap[value.un]
    if (!item) return
    Object.assign(item, { formElements: value, changed })
    formData[item.un] = value.rv
    followUps.hasValChange(item)
  }
  /** Brings an earlier state back, with what has been entered since. */
  restore(before: FormBefore): void {
    const { form } = this
    const { values, quoted, changed, given, tasks } = before
    const last = Math.max(0, ...given.map(([, moment]) => moment))
    const since = form.list.filter(({ un }) => form.inputLog.hasUserEntrySince(un, last)).map(({ formElements }) => formElements)
    form.inputLog = new InputLog(given, form.inputLog.logicalTime)
    for (const value of values) {
      this.put(value, changed.includes(value.un))
      if (quoted.includes(value.un)) noteQuoted(value)
    }
    this.deserializeParts(before)
    form.tasks.replaceTasks(tasks)
    for (const value of since) {
      form.input(value, value.un)
      form.followUps.fieldLeft(form.listMap[value.un]!)
    }
  }

  /** What has been filled in, as plain data that outlives the form. */
  serialize(): SerializedForm {
    const { form } = this
    if (form.isShow()) return nothing
    // Defaults may be other ones by then: only with those that are on their way a new record is known again.
    const isSent = form.isNew() && form.view.$page.isSubmitting
    const isKept = ({ changed, elementName }: AnyElement) => changed || (isSent && elementName !== 'subform')
    return { ...this.of(form.list.filter(isKept)), unfollowed: form.followUps.pendingFields() }
  }
  /** Only what had no answer then is asked for again: what was typed over an answer stays. */
  deserialize(standing: SerializedForm): void {
    const { form } = this
    const { values, tables, quoted, unfollowed, tasks, given, scanners } = standing
    for (const value of values) {
      const item = form.listMap[value.un]
      if (!item) continue
      form.input(value, item.un)
      if (quoted.includes(item.un)) noteQuoted(value)
      form.followUps.hasValChange(item)
    }
    form.inputLog = new InputLog(given, form.inputLog.logicalTime)
    this.deserializeParts(standing)
    form.tasks.replaceTasks(tasks)
    form.tasks.retry()
    for (const [un, rows] of tables) for (const cell of rows.unfollowed) form.tables.get(un)?.runFollowUps(...cell)
    for (const un of unfollowed) if (form.listMap[un]) form.followUps.run(form.listMap[un])
    for (const [un, standing] of scanners) form.scanners.get(un)?.deserialize(standing)
  }

  /** Of a new form they are those of its first moment: nobody has typed them, but they were seen. A draft has its own. */
  private dates(): FieldValue[] {
    const { form } = this
    if (!form.isNew() || form.extParam.bpmDraft) return []
    const isDate = ({ changed, elementName, funcInfo }: AnyElement) => !changed && valueKindOf(elementName) === 'time' && funcInfo.canEdit
    return form.list.filter(isDate).map(({ formElements }) => formElements)
  }

  toSavedForm(): SavedForm {
    return this.savedForm ?? { standing: this.serialize(), record: this.form.record, dates: this.dates() }
  }
  /** `startTracking`: what stands there by then was not typed. */
  restoreInput({ standing, record, dates = [] }: SavedForm, startTracking = () => {}): void {
    // What others have stored since is not his: he is asked. The form itself stays as it is.
    if (record) this.form.record = record
    for (const value of dates) this.put(value)
    startTracking()
    this.deserialize(standing)
  }
  /**
   * The form may have changed since it was opened, and ask for what can't be filled in: then it is shown anew, with what was typed.
   * Until that stands there, whatever else is entered would be lost.
   */
  async reloadIfRedefined(read: () => Promise<DefinedForm | undefined>): Promise<void> {
    const { functionData, formDefinition } = this.view
    const now = await read()
    if (!now || sameValue([now.functionData.config, now.formDefinition], [functionData.config, formDefinition])) return
    this.savedForm = this.toSavedForm()
    const cameBack = new Promise<void>((done) => (this.cameBack = done))
    now.show()
    await cameBack
  }
  /** To be called when the form stands; `true`: it was shown anew. */
  restoreAfterReload(restoreInput: (left: SavedForm) => void): boolean {
    const { savedForm } = this
    this.savedForm = undefined
    if (savedForm) restoreInput(savedForm)
    this.cameBack()
    return Boolean(savedForm)
  }
}
