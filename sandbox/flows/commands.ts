import { affairs } from '../affairs'
import type { Commands, FormCall } from '../forms/command'
import { findRecord } from '../forms/commands/record'
import { create, update } from '../forms/commands/save'
import type { Call } from '../frame'
import { flowOf } from './catalogue'
import { startStep } from './flow'
import { atStep, newItem, runningItem } from './item'
import { affairOf, taskOf } from './mine'
import { handle, recordOf, start, type Destinations, type Words } from './steps'

const list = (text = '') => text.split(',').filter(Boolean)
const wordsOf = ({ fields }: Call): Words => ({ opinion: fields.opinion, files: list(fields.bpmFiles) })
const chosenIn = ({ fields }: Call): Destinations | undefined => fields.destinationJson && JSON.parse(fields.destinationJson)

/** The form of a step with what was typed into it. */
const withForm = (call: FormCall, step: string): FormCall => {
  const at = atStep(call, step)
  return { ...at, fields: { ...at.fields, formData: call.fields.formDataJson! } }
}

export default {
  'GET dataCreateFunctionShowBpmDef': {
    by: ['Start'],
    run: (call) => newItem(call, call.fields.formDataId ? findRecord(call, call.fields.formDataId) : undefined),
  },
  'GET dataDoneFunctionShowBpmDef': {
    by: ['Handle', 'Follow'],
    run: (call) => {
      const affair = affairOf(call)
      return runningItem(call, affair, call.fn.kind === 'Handle' ? taskOf(call, affair) : undefined)
    },
  },

  'POST dataCreateFunctionSaveBpmData': {
    by: ['Start'],
    run: (call) => {
      const flow = flowOf(call.fn.id)
      const saved = create(withForm(call, startStep))
      const record = findRecord(call, saved.formData[0]!.id)
      affairs(call.world).push(start(call, flow, record, call.seat.id, Number(call.fields.level) || 1, wordsOf(call), chosenIn(call)))
    },
  },
  'POST dataDoneFunctionSaveBpmData': {
    by: ['Handle'],
    run: (call) => {
      const affair = affairOf(call)
      const task = taskOf(call, affair)
      const at = withForm(call, task.step)
      const record = recordOf(call, affair)
      const before = structuredClone(record)
      try {
        if (call.fields.formDataJson && at.grants.editable.length) update(at)
        handle(call, affair, task, wordsOf(call), chosenIn(call))
      } catch (refusal) {
        Object.assign(record, before)
        throw refusal
      }
    },
  },
} satisfies Commands
