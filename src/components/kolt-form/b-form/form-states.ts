import { begin } from '@/utils/begin'
import type { AnyElement, FormBefore, StandingForm } from '../host'
import { noteQuoted, wasQuoted } from '../quotes'
import type { serverValues } from './serverValues'

/** The form as it stands, to go back to while it is open, or to outlive the app. */
export class FormStates {
  constructor(private readonly form: InstanceType<typeof serverValues>) {}

  private of(items: AnyElement[]): StandingForm {
    const { fields, missed, giving } = this.form
    const quoted = items.filter(({ formElements }) => wasQuoted(formElements)).map(({ un }) => un)
    const tables = [...fields].flatMap(([un, field]): [string, unknown][] => (field.standing ? [[un, field.standing()]] : []))
    const values = items.map(({ formElements }) => formElements)
    return { values, quoted, tables, missed: missed.list, given: giving.standing() }
  }
  /**
   * The form as it is once nothing is on its way that would change it; nothing when the user has to choose or has asked for
   * something else meanwhile.
   */
  async snapshot(): Promise<FormBefore | undefined> {
    const { form } = this
    const isNewest = begin(this, 'snapshot')
    await form.similar.ended()
    if (form.queue.isBusy && form.hasMapInGetLocation()) form.$page.frame?.toast('地图正在定位中，请稍等。')
    if (!form.similar.hasChosen() || !(await form.idle()) || !isNewest()) return
    const items = form.list.filter(({ elementName }) => elementName !== 'subform')
    const changed = items.filter((item) => item.changed).map(({ un }) => un)
    return { ...this.of(items), changed, openTasks: form.queue.open }
  }
  /** Brings an earlier state back, with what has been entered since. */
  restore({ values, quoted, tables, missed, changed, given, openTasks }: FormBefore): void {
    const { form } = this
    const before = Math.max(0, ...given!.map(([, moment]) => moment))
    const since = form.list.filter(({ un }) => form.giving.isOwnSince(un, before)).map(({ formElements }) => formElements)
    form.reverts++
    form.giving.bringBack(given!)
    for (const value of values) {
      const item = form.listMap[value.un]
      if (!item) continue
      Object.assign(item, { formElements: value, changed: changed.includes(item.un) })
      form.formData[item.un] = value.rv
      if (quoted!.includes(item.un)) noteQuoted(value)
      form.hasValChange(item)
    }
    for (const [un, standing] of tables) form.fields.get(un)?.bringBack?.(standing)
    form.missed.list = missed!
    form.queue.takeOver(openTasks!)
    for (const value of since) {
      form.input(value, value.un)
      form.fieldLeft(form.listMap[value.un]!)
    }
  }

  /** What has been filled in, as plain data that outlives the form. */
  standing(): StandingForm {
    const { form } = this
    if (form.isShow()) return { values: [], tables: [] }
    const changed = form.list.filter((item) => item.changed)
    return { ...this.of(changed), unfollowed: form.unfollowed(), openTasks: form.queue.open }
  }
  /** Only what had no answer then is asked for again: what was typed over an answer stays. */
  bringBack({ values, tables, quoted = [], missed = [], unfollowed = [], openTasks, given = [] }: StandingForm): void {
    const { form } = this
    for (const value of values) {
      const item = form.listMap[value.un]
      if (!item) continue
      form.input(value, item.un)
      if (quoted.includes(item.un)) noteQuoted(value)
      form.hasValChange(item)
    }
    form.giving.bringBack(given)
    form.queue.takeOver(openTasks ?? { quotes: [], computations: [] })
    for (const task of missed) if (!unfollowed.includes(task.triggerUn)) form.queue.addQuote(task)
    for (const [un, standing] of tables) form.fields.get(un)?.bringBack?.(standing)
    for (const item of unfollowed.map((un) => form.listMap[un]).filter((it) => it !== undefined)) {
      // Differs from whatever stands there.
      form.seen.set(item.un, NaN)
      form.fieldLeft(item)
    }
  }
}
