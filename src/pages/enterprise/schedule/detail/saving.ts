import { defineComponent } from 'vue'
import { CallError } from '@/http/envelope'
import type { ScheduleRow, ScheduleTask } from '@/http/groups/schedule'
import { bus } from '@/shell/events'
import { firstDay, toTask, type SchedulePerson, type TaskForm } from './task'

type SentTask = ReturnType<typeof toTask>

const quiet = { noNeedShowLoading: true }

/** Sends and deletes the task of the page. */
export const saveTask = defineComponent({
  data: () => ({
    form: {} as TaskForm,
    persons: [] as SchedulePerson[],
    /** The task as loaded; a new one has none. */
    option: undefined as ScheduleTask | undefined,
    isSending: false,
    /** A new task that was sent without an answer: the server may have it. */
    unanswered: undefined as SentTask | undefined,
  }),
  methods: {
    /** Calendars ask again whatever came out of it: the change may have arrived though its answer did not. */
    async send(work: () => Promise<unknown>) {
      if (this.isSending) return
      this.isSending = true
      try {
        await work()
        this.$page.leave()
      } catch (failure) {
        this.isSending = false
        if (!(failure instanceof CallError)) throw failure
      } finally {
        bus.emit('updateSchedule')
      }
    },
    save() {
      return this.send(async () => {
        const { new: save } = this.$d.api.schedule
        if (this.unanswered) this.option = await this.findSent(this.unanswered)
        this.unanswered = undefined
        const task = toTask(this.form, this.persons)
        const { taskId: id, createIdentity } = this.option ?? {}
        await save({ ...task, ...(id && { id, createIdentity }) }).catch((failure) => {
          if (!id && failure instanceof CallError && failure.answer.code === undefined) this.unanswered = task
          throw failure
        })
      })
    },
    remove() {
      return this.send(() => this.$d.api.schedule.delete({ taskId: this.option!.taskId }))
    },
    async findSent(task: SentTask): Promise<ScheduleTask | undefined> {
      const { schedule } = this.$d.api
      const asked = {
        day: firstDay(task),
        project: task.project,
        hideDelaySchedule: false,
        startTimeDesc: false,
        pageNum: 1,
        pageSize: 999,
      }
      const { aaData } = await schedule.getScheduleByDayFromHome<{ aaData: ScheduleRow[] }>(asked, quiet)
      const row = aaData.find(
        ({ project, startTimeThis, endTimeThis }) =>
          project === task.project && startTimeThis.endsWith(task.startTime) && endTimeThis.endsWith(task.endTime),
      )
      return row && schedule.getScheduleById<ScheduleTask>({ id: row.id }, quiet)
    },
  },
})
