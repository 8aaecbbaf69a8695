import { toast } from '@/shell/notices'
import { begin } from '@/utils/begin'
import { heldBy } from '../elementTypes'
import { sameValue } from '../formUtils'
import type { AnyElement, FormBefore, StandingForm } from '../host'
import { Giving } from '../giving'
import { noteQuoted, wasQuoted } from '../quotes'
import type { FieldValue, FormDataRecord, FormDefinition, FunctionRecord } from '../types'
import type { RecordForm, RecordView } from './record-form'

/** A form as somebody has left it, and the record that he began with. */
export interface LeftForm {
  standing: StandingForm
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

const nothing: StandingForm = { values: [], quoted: [], tables: [], cards: [], scanners: [], unfollowed: [], tasks: [], given: [] }

/** The form as it stands, to go back to while it is open, or to outlive the app. */
export class FormStates {
  /** Comes back as soon as the form stands anew. */
  private left?: LeftForm
  private cameBack = () => {}

  constructor(private readonly view: RecordView) {}

  private get form(): RecordForm {
    return this.view.form!
  }
  private of(items: AnyElement[]): StandingForm {
    const { tables, cards, scanners, tasks, giving } = this.form
    return {
      values: items.map(({ formElements }) => formElements),
      quoted: items.filter(({ formElements }) => wasQuoted(formElements)).map(({ un }) => un),
      tables: [...tables].map(([un, table]) => [un, table.standing()]),
      cards: [...cards].map(([un, it]) => [un, it.standing()]),
      scanners: [...scanners].map(([un, it]) => [un, it.standing()]),
      unfollowed: [],
      tasks: tasks.open,
      given: giving.standing(),
    }
  }
  private bringBackParts({ tables, cards }: StandingForm): void {
    const { form } = this
    for (const [un, standing] of tables) form.tables.get(un)?.bringBack(standing)
    for (const [un, standing] of cards) form.cards.get(un)?.bringBack(standing)
  }
  /**
   * The form as it is once nothing is on its way that would change it; nothing when the user has to choose or has asked for
   * something else meanwhile.
   */
  async snapshot(): Promise<FormBefore | undefined> {
    const { form } = this
    const isNewest = begin(this, 'snapshot')
    await form.tasks.searched()
    if (form.tasks.isBusy && form.hasMapInGetLocation()) toast('地图正在定位中，请稍等。')
    if (!form.hasChosen() || !(await form.idle()) || !isNewest()) return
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
    const since = form.list.filter(({ un }) => form.giving.isOwnSince(un, last)).map(({ formElements }) => formElements)
    form.giving = new Giving(given, form.giving.now)
    for (const value of values) {
      this.put(value, changed.includes(value.un))
      if (quoted.includes(value.un)) noteQuoted(value)
    }
    this.bringBackParts(before)
    form.tasks.takeOver(tasks)
    for (const value of since) {
      form.input(value, value.un)
      form.followUps.fieldLeft(form.listMap[value.un]!)
    }
  }

  /** What has been filled in, as plain data that outlives the form. */
  standing(): StandingForm {
    const { form } = this
    if (form.isShow()) return nothing
    // Defaults may be other ones by then: only with those that are on their way a new record is known again.
    const isSent = form.isNew() && form.view.$page.isSending
    const isKept = ({ changed, elementName }: AnyElement) => changed || (isSent && elementName !== 'subform')
    return { ...this.of(form.list.filter(isKept)), unfollowed: form.followUps.unfollowed() }
  }
  /** Only what had no answer then is asked for again: what was typed over an answer stays. */
  bringBack(standing: StandingForm): void {
    const { form } = this
    const { values, tables, quoted, unfollowed, tasks, given, scanners } = standing
    for (const value of values) {
      const item = form.listMap[value.un]
      if (!item) continue
      form.input(value, item.un)
      if (quoted.includes(item.un)) noteQuoted(value)
      form.followUps.hasValChange(item)
    }
    form.giving = new Giving(given, form.giving.now)
    this.bringBackParts(standing)
    form.tasks.takeOver(tasks)
    form.tasks.retry()
    for (const [un, rows] of tables) for (const cell of rows.unfollowed) form.tables.get(un)?.followTyped(...cell)
    for (const un of unfollowed) if (form.listMap[un]) form.followUps.follow(form.listMap[un])
    for (const [un, standing] of scanners) form.scanners.get(un)?.bringBack(standing)
  }

  /** Of a new form they are those of its first moment: nobody has typed them, but they were seen. A draft has its own. */
  private dates(): FieldValue[] {
    const { form } = this
    if (!form.isNew() || form.extParam.bpmDraft) return []
    const isDate = ({ changed, elementName, funcInfo }: AnyElement) => !changed && heldBy(elementName) === 'time' && funcInfo.canEdit
    return form.list.filter(isDate).map(({ formElements }) => formElements)
  }

  leave(): LeftForm {
    return this.left ?? { standing: this.standing(), record: this.form.record, dates: this.dates() }
  }
  /** `noteTouch`: what stands there by then was not typed. */
  goOnWith({ standing, record, dates = [] }: LeftForm, noteTouch = () => {}): void {
    // What others have stored since is not his: he is asked. The form itself stays as it is.
    if (record) this.form.record = record
    for (const value of dates) this.put(value)
    noteTouch()
    this.bringBack(standing)
  }
  /**
   * The form may have changed since it was opened, and ask for what can't be filled in: then it is shown anew, with what was typed.
   * Until that stands there, whatever else is entered would be lost.
   */
  async renew(read: () => Promise<DefinedForm | undefined>): Promise<void> {
    const { functionData, formDefinition } = this.view
    const now = await read()
    if (!now || sameValue([now.functionData.config, now.formDefinition], [functionData.config, formDefinition])) return
    this.left = this.leave()
    const cameBack = new Promise<void>((done) => (this.cameBack = done))
    now.show()
    await cameBack
  }
  /** To be called when the form stands; `true`: it was shown anew. */
  comeBack(goOnWith: (left: LeftForm) => void): boolean {
    const { left } = this
    this.left = undefined
    if (left) goOnWith(left)
    this.cameBack()
    return Boolean(left)
  }
}
