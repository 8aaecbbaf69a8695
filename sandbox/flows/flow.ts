import type { SampleMenu } from '../apps'
import type { Fields, Tenant } from '../forms/fields'
import type { Form, Kind, FieldName, RecordReader } from '../forms/form'
import type { Membership } from '../records'
import { picture } from '../pictures'

export const startStep = 'start'

/** Finds the members who may handle a step, the most suitable first. */
export interface AssigneeRule {
  role: string
  find: (tenant: Tenant, starter: Membership) => Membership[]
}

export interface Step {
  id: string
  name: string
  kind: 'start' | 'work' | 'approve' | 'read'
  assigneeRule: AssigneeRule
  /** Handled by one person, several, all, or the first to act. */
  mode: 'one' | 'several' | 'all' | 'first'
  /** Where it may be sent back to: the previous step, the start, the step in `returnStepId`, or any of these. */
  returnTo: 'before' | 'starter' | 'named' | 'ask'
  returnStepId?: string
  /** Fields that are filled in at this step; without them the form is read-only. */
  fields?: string[]
  /** Fields with a payment that is due at this step. */
  paymentFields?: string[]
}

/** Branches that run in parallel; those with a condition only if it holds. */
export interface Fork {
  id: string
  branches: Branch[]
}
export interface Branch {
  id: string
  title: string
  when?: (read: RecordReader) => boolean
  /** The previous assignee decides whether the branch is taken. */
  isManual?: boolean
  sequence: Sequence
}
export type Sequence = (Step | Fork)[]
export const isFork = (part: Step | Fork): part is Fork => 'branches' in part
export const stepsIn = (sequence: Sequence): Step[] =>
  sequence.flatMap((part) => (isFork(part) ? part.branches.flatMap((branch) => stepsIn(branch.sequence)) : [part]))

export interface Flow {
  id: string
  name: string
  form: Form
  sequence: Sequence
  /** The starter may revoke it while it runs. */
  isRevocable: boolean
  /** Its form is shown as a document. */
  isDocument: boolean
  titleOf: (read: RecordReader) => string
  /** Label of the button that starts the flow on a stored record. */
  button?: string
  /** The form field `at` shows the affair's status with these texts. */
  stateField?: { at: string; running: string; done: string; stopped: string }
}

type StepParts = Partial<Pick<Step, 'mode' | 'returnTo' | 'returnStepId' | 'fields' | 'paymentFields'>>
const step =
  (kind: Step['kind'], mode: Step['mode']) =>
  (id: string, name: string, assigneeRule: AssigneeRule, more: StepParts = {}): Step => ({
    id,
    name,
    kind,
    assigneeRule,
    mode,
    returnTo: 'before',
    ...more,
  })
export const work = step('work', 'one')
export const approve = step('approve', 'one')
/** Only informs people: the affair doesn't wait for them. */
export const read = step('read', 'all')
export const fork = (id: string, ...branches: Omit<Branch, 'id'>[]): Fork => ({
  id,
  branches: branches.map((branch, i) => ({ ...branch, id: `${id}-${i + 1}` })),
})

/** Id of the function with which the affair pages start, handle, view or revoke an affair. */
export const functionOf = ({ form }: Flow, kind: Kind): string => `${form.id}-${kind.toLowerCase()}`
/** Id of the function that shows the form at a step. */
export const formAt = (step: string): string => `${step}-form`
const functionNames = { Start: '发起', Handle: '处理', Follow: '查看', Revoke: '撤销' } as const

export function flow<F extends Fields>(
  form: Form<F>,
  sequence: Sequence,
  more: Pick<Flow, 'titleOf'> & Partial<Omit<Flow, 'stateField'>> & { stateField?: Flow['stateField'] & { at: FieldName<F> } },
): Flow {
  const newFlow: Flow = { id: `${form.id}-flow`, name: form.title, form, sequence, isRevocable: false, isDocument: false, ...more }
  for (const [kind, name] of Object.entries(functionNames) as [Kind, string][]) {
    const id = functionOf(newFlow, kind)
    form.functions[id] = { id, kind, name }
  }
  const payments = Object.keys(form.fields).filter((name) => form.fields[name]!.elementName.startsWith('payment_'))
  for (const { id, name, fields, paymentFields } of stepsIn(sequence)) {
    const hides = payments.filter((payment) => !paymentFields?.includes(payment))
    form.functions[formAt(id)] = { id: formAt(id), kind: fields ? 'Fill' : 'Read', name, fields: fields ?? [], hides }
  }
  if (newFlow.button) {
    const id = `${form.id}-emit`
    form.functions[id] = { id, kind: 'UpOrDelForBpm', name: newFlow.button, starts: functionOf(newFlow, 'Start') }
  }
  return newFlow
}

export const startMenu = (flow: Flow, name = flow.name): SampleMenu => ({
  id: `${flow.id}-menu`,
  name,
  icon: picture('logo', flow.form.icon, name),
  opens: 'affair',
  pageId: `${flow.id}-page`,
  functionId: functionOf(flow, 'Start'),
})
