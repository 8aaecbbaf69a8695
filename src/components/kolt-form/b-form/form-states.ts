import { toast } from '@/shell/notices'
import { begin } from '@/utils/begin'
import { markRaw } from 'vue'
import { sameValue } from '../formUtils'
import type { AnyElement, FormBefore, StandingForm, StandingRows } from '../host'
import { Giving } from '../giving'
import { noteQuoted, wasQuoted } from '../quotes'
import type { FormDataRecord, FormDefinition, FunctionRecord } from '../types'
import type { RecordForm } from './newer-record'

/** A form as somebody has left it, and the record that he began with. */
export interface LeftForm {
  standing: StandingForm
  record: Partial<FormDataRecord>
}

/** The form as it is defined by now, and what shows that one. */
interface DefinedForm {
  functionData: FunctionRecord
  formDefinition?: FormDefinition
  show: () => void
}

/** The form as it stands, to go back to while it is open, or to outlive the app. */
export class FormStates {
  /** Comes back as soon as the form stands anew. */
  private left?: LeftForm

  constructor(private readonly form: RecordForm) {}

  private of(items: AnyElement[]): StandingForm {
    const { fields, tasks, giving } = this.form
    const quoted = items.filter(({ formElements }) => wasQuoted(formElements)).map(({ un }) => un)
    const tables = [...fields].flatMap(([un, field]): [string, unknown][] => (field.standing ? [[un, field.standing()]] : []))
    const values = items.map(({ formElements }) => formElements)
    return { values, quoted, tables, unfollowed: [], tasks: tasks.open, given: giving.standing() }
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
  /** Brings an earlier state back, with what has been entered since. */
  restore({ values, quoted, tables, changed, given, tasks }: FormBefore): void {
    const { form } = this
    const before = Math.max(0, ...given.map(([, moment]) => moment))
    const since = form.list.filter(({ un }) => form.giving.isOwnSince(un, before)).map(({ formElements }) => formElements)
    form.giving = markRaw(new Giving(given, form.giving.now))
    for (const value of values) {
      const item = form.listMap[value.un]
      if (!item) continue
      Object.assign(item, { formElements: value, changed: changed.includes(item.un) })
      form.formData[item.un] = value.rv
      if (quoted.includes(item.un)) noteQuoted(value)
      form.hasValChange(item)
    }
    for (const [un, standing] of tables) form.fields.get(un)?.bringBack?.(standing)
    form.tasks.takeOver(tasks)
    for (const value of since) {
      form.input(value, value.un)
      form.fieldLeft(form.listMap[value.un]!)
    }
  }

  /** What has been filled in, as plain data that outlives the form. */
  standing(): StandingForm {
    const { form } = this
    if (form.isShow()) return { values: [], quoted: [], tables: [], unfollowed: [], tasks: [], given: [] }
    const changed = form.list.filter((item) => item.changed)
    return { ...this.of(changed), unfollowed: form.unfollowed() }
  }
  /** Only what had no answer then is asked for again: what was typed over an answer stays. */
  bringBack({ values, tables, quoted, unfollowed, tasks, given }: StandingForm): void {
    const { form } = this
    for (const value of values) {
      const item = form.listMap[value.un]
      if (!item) continue
      form.input(value, item.un)
      if (quoted.includes(item.un)) noteQuoted(value)
      form.hasValChange(item)
    }
    form.giving = markRaw(new Giving(given, form.giving.now))
    for (const [un, standing] of tables) form.fields.get(un)?.bringBack?.(standing)
    form.tasks.takeOver(tasks)
    form.tasks.retry()
    for (const [un, { unfollowed: cells = [] }] of tables as [string, Partial<StandingRows>][])
      for (const [cell, key] of cells) form.fields.get(un)?.followTyped?.(cell, key)
    for (const item of unfollowed.map((un) => form.listMap[un]).filter((it) => it !== undefined)) {
      // Differs from whatever stands there.
      form.seen.set(item.un, NaN)
      form.fieldLeft(item)
    }
  }

  leave(): LeftForm {
    return { standing: this.standing(), record: this.form.record }
  }
  goOnWith({ standing, record }: LeftForm): void {
    this.bringBack(standing)
    // What others have stored since is not his: he is asked. The form itself stays as it is.
    if (record) this.form.record = markRaw(record)
  }
  /** The form may have changed since it was opened, and ask for what can't be filled in: then it is shown anew, with what was typed. */
  async renew(read: () => Promise<DefinedForm | undefined>): Promise<void> {
    const { functionData, formDefinition } = this.form
    const now = await read()
    if (!now || sameValue([now.functionData.config, now.formDefinition], [functionData.config, formDefinition])) return
    this.left = this.leave()
    now.show()
  }
  /** To be called when the form stands; `true`: it was shown anew. */
  comeBack(goOnWith: (left: LeftForm) => void): boolean {
    const { left } = this
    this.left = undefined
    if (left) goOnWith(left)
    return Boolean(left)
  }
}
