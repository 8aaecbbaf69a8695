import { markRaw, nextTick, reactive, type ComponentCustomProperties, type ComponentPublicInstance, type Raw } from 'vue'
import type { SavedForm } from '@/components/kolt-form/b-form/form-states'
import { RecordSaver } from '@/components/kolt-form/record-saver'
import { persistInput } from '@/recovery/persist-input'
import { trackChanges, type Changes } from '@/recovery/track-changes'
import type { OpenedRecord } from './record'
import { createSaveTarget } from './save-target'

type Host = Pick<ComponentCustomProperties, '$d' | '$page' | 'vCurrentUnit'> & Pick<ComponentPublicInstance, '$watch'>

/** Tracks what the user enters into a record, and restores it after a restart of the app. */
export function trackedInput(host: Host, record: OpenedRecord) {
  const { form } = record

  const input = reactive({
    /** Undefined until the user touches the form. */
    changes: undefined as Changes | undefined,
    /** The input is being checked or saved. */
    isBusy: false,
    /** The fields are locked while their values are submitted. */
    isSubmitting: false,
    /** The record is saved, and nothing more can be done here. */
    isSaved: false,
    /** Another user has deleted the record: the input can only be copied. */
    isRecordDeleted: false,
    /** Remembers a save without a response, so each form that is built gets its own. */
    saver: undefined as Raw<RecordSaver> | undefined,

    hasChanges: (): boolean => !input.isBusy && Boolean(input.changes?.isDirty()),
    /** Values from before the first touch aren't user input. */
    startTracking(): void {
      if (!form() || record.extParam.isEdit === 'Show' || input.isSaved || input.changes) return
      input.changes = markRaw(trackChanges(() => form()?.getFormData()))
      // A position that the form is still locating isn't user input either.
      if (form()?.isLocatingMap()) host.$watch(() => form()?.isLocatingMap(), ignoreFoundPlace, { flush: 'sync', once: true })
    },
    /** `isReady` is false when the form is being built. */
    handleFormReady(isReady: boolean): void {
      // Totals of default values are calculated last: they aren't input, even if the user has touched the form.
      const hasTyped = isReady ? form()!.inputLog.logicalTime > 0 : input.changes?.isDirty()
      const wasTracking = Boolean(input.changes)
      if (!hasTyped) input.changes = undefined
      if (!isReady) return
      prepareEditing()
      // The focus may still be in a field.
      if (wasTracking) input.startTracking()
    },
    handleDeletion(): void {
      input.isRecordDeleted = true
      host.$page.opener.emit('refresh')
    },
  })

  /** The form is about to write the located position. */
  function ignoreFoundPlace(): void {
    const { changes } = input
    if (changes && !changes.isDirty()) void nextTick(() => changes.markSaved())
  }
  function prepareEditing(): void {
    const saver = markRaw(new RecordSaver(createSaveTarget(host, record)))
    Object.assign(input, { isSaved: false, isRecordDeleted: false, saver })
    const read = () => ({ ...form()!.view.states.toSavedForm(), unanswered: saver.unanswered })
    persistInput(host.$page, read, ({ unanswered, ...saved }) => {
      saver.unanswered = unanswered
      restoreInput(saved)
    })
    form()!.view.states.restoreAfterReload(restoreInput)
  }
  function restoreInput(saved: SavedForm): void {
    form()!.view.states.restoreInput(saved, input.startTracking)
  }

  return input
}
