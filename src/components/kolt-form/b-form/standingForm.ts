/*
 * Turns the state of an open form into data and puts it back, by two routes that share `stateOf`.
 * `snapshot` waits for the form to settle and covers the listed fields except sub-form elements,
 * and `restore` overwrites the form with that data, then enters again what the user gave since.
 * `standing` takes just the changed fields, without waiting, and `bringBack` feeds them through
 * `input` as if they were entered anew.
 */
import { defineComponent } from 'vue'
import { noteQuoted, wasQuoted } from '@/components/kolt-form/quotes'
import type { AnyElement, FormBefore, StandingForm } from '@/components/kolt-form/host'
import { begin } from '@/utils/begin'
import { chosenQuotes } from './chosenQuotes'

/** The form as it stands, to go back to while it is open, or to outlive the app. */
export const standingForm = defineComponent({
  mixins: [chosenQuotes],
  methods: {
    stateOf(items: AnyElement[]): StandingForm {
      const quoted = items.filter(({ formElements }) => wasQuoted(formElements)).map(({ un }) => un)
      const tables = [...this.fields].flatMap(([un, field]): [string, unknown][] => (field.standing ? [[un, field.standing()]] : []))
      const values = items.map(({ formElements }) => formElements)
      return { values, quoted, tables, missed: this.missed.list, given: this.giving.standing() }
    },
    async snapshot(): Promise<FormBefore | undefined> {
      const isNewest = begin(this, 'snapshot')
      await this.similar.ended()
      if (this.queue.isBusy && this.hasMapInGetLocation()) this.$page.frame?.toast('地图正在定位中，请稍等。')
      // Asked after the waits, because another call may have begun meanwhile; the caller then gets
      // `undefined`, as it does when nothing is chosen or the form doesn't become idle.
      if (!this.similar.hasChosen() || !(await this.idle()) || !isNewest()) return
      const items = this.list.filter(({ elementName }) => elementName !== 'subform')
      const changed = items.filter((item) => item.changed).map(({ un }) => un)
      return { ...this.stateOf(items), changed, openTasks: this.queue.open }
    },
    restore({ values, quoted, tables, missed, changed, given, openTasks }: FormBefore): void {
      // The latest moment in the snapshot: 100 and 250 give 250. The 0 covers an empty list, for
      // which `Math.max` would return -Infinity.
      const before = Math.max(0, ...given!.map(([, moment]) => moment))
      // Must be collected before the loop below, which replaces `formElements` on the items; these
      // references keep the later entries.
      const since = this.list.filter(({ un }) => this.giving.isOwnSince(un, before)).map(({ formElements }) => formElements)
      this.reverts++
      this.giving.bringBack(given!)
      for (const value of values) {
        const item = this.listMap[value.un]
        if (!item) continue
        Object.assign(item, { formElements: value, changed: changed.includes(item.un) })
        // This bypasses `input`, so the item and `formData` must both be set here.
        this.formData[item.un] = value.rv
        if (quoted!.includes(item.un)) noteQuoted(value)
        this.hasValChange(item)
      }
      for (const [un, standing] of tables) this.fields.get(un)?.bringBack?.(standing)
      this.missed.list = missed!
      this.queue.takeOver(openTasks!)
      // Comes last, so that the user's later entries win over the restored values.
      for (const value of since) {
        this.input(value, value.un)
        this.fieldLeft(this.listMap[value.un]!)
      }
    },
    /** What has been filled in, as plain data that outlives the form. */
    standing(): StandingForm {
      if (this.isShow()) return { values: [], tables: [] }
      const changed = this.list.filter((item) => item.changed)
      return { ...this.stateOf(changed), unfollowed: this.unfollowed(), openTasks: this.queue.open }
    },
    /** Only what had no answer then is asked for again: what was typed over an answer stays. */
    bringBack({ values, tables, quoted = [], missed = [], unfollowed = [], openTasks, given = [] }: StandingForm): void {
      for (const value of values) {
        const item = this.listMap[value.un]
        if (!item) continue
        this.input(value, item.un)
        if (quoted.includes(item.un)) noteQuoted(value)
        this.hasValChange(item)
      }
      this.giving.bringBack(given)
      this.queue.takeOver(openTasks ?? { quotes: [], computations: [] })
      // A missed quote whose trigger is in `unfollowed` is left out, because that field goes
      // through `fieldLeft` below.
      for (const task of missed) if (!unfollowed.includes(task.triggerUn)) this.queue.addQuote(task)
      for (const [un, standing] of tables) this.fields.get(un)?.bringBack?.(standing)
      for (const item of unfollowed.map((un) => this.listMap[un]).filter((it) => it !== undefined)) {
        // Differs from whatever stands there.
        this.seen.set(item.un, NaN)
        this.fieldLeft(item)
      }
    },
  },
})
