import { markRaw, nextTick, reactive } from 'vue'
import { quiet } from '@/http/endpoints'
import { serverMessageOf, type ApiError } from '@/http/envelope'
import { interactions } from '@/shell/interactions'
import { showError } from '@/utils/show-error'
import type { Affair, Host } from './affair'
import { NodeType, StepType } from './codes'
import type { FlowRecord } from './components/AffairForm.vue'
import { processKeys } from './params'
import { isHandledElsewhere, orShowRejection, describeRejection, type Step } from './submit-step'

/** The way from the form of an affair, which is checked first, to the face of the page on which a step is finished. `leave`: a colleague was faster. */
export function createSteps(host: Host, affair: Affair, leave: () => void) {
  const { $page } = host
  const { api } = host.$d
  const { params } = affair
  let formScrollTop = 0

  const steps = reactive({
    /** The one for which the form is being checked. */
    checking: undefined as StepType | undefined,
    /** The one that was begun last. */
    current: undefined as Step | undefined,
    /** It stands in place of the form. */
    isOpen: false,

    async begin(step: Step): Promise<void> {
      if (step.type !== StepType.forward) return open(step)
      steps.checking = step.type
      const isApproval = affair.nodeType === NodeType.approval
      try {
        const form = isApproval ? undefined : await validateForm()
        if (form || isApproval) await loadNextNodes({ ...step, form })
      } catch (failure) {
        showError(failure)
      }
      steps.checking = undefined
    },
    /** The form shows again, where it was left. */
    showForm(top = formScrollTop): void {
      steps.isOpen = false
      void scrollTo(top)
    },
  })

  async function scrollTo(top: number) {
    await nextTick()
    if ($page.scroller) $page.scroller.scrollTop = top
  }
  function open(step: Step) {
    formScrollTop = $page.scroller?.scrollTop ?? 0
    Object.assign(steps, { current: markRaw(step), isOpen: true })
    void scrollTo(0)
  }

  /** What the form holds, once it and the server agree to it. */
  async function validateForm(): Promise<FlowRecord | undefined> {
    const form = affair.form!
    if (!(await form.validate())) {
      if (!affair.isPdfShown) return
      affair.isPdfShown = false
      return void form.showInvalid()
    }
    const record = form.getFormData()
    const { functionId } = affair.pageInfo.value!.form.extParam
    const fields = { bizId: params.bizId, formData: JSON.stringify(record), functionId, acture: 'formDataValid', proceed: false }
    await orShowRejection(host, affair, api.form.saveForm(fields, [params.bizId, functionId], quiet), { leave, includesForm: true })
    return record
  }

  async function loadNextNodes(step: Step) {
    const parameters = step.form && { formDataJson: JSON.stringify(step.form) }
    try {
      const nodes = await api.affair.getNextNodeInfo(parameters, processKeys(params, affair.pageInfo.value!.bpmDefId), quiet)
      // Whoever has turned to something else taps again. Where others have to decide first, there may be no nodes.
      if (!interactions.isStale()) open({ ...step, nodes: nodes ?? { targetNodeVoList: [] } })
    } catch (failure) {
      const content = describeRejection(host, affair, serverMessageOf(failure))
      if (!content || (failure as ApiError).isReported) throw failure
      const confirm = () => isHandledElsewhere(content) && leave()
      const contentStyle = { textAlign: 'left', wordBreak: 'break-all' } as const
      $page.frame?.showConfirm({ content, contentStyle, showCancelButton: false, confirm })
    }
  }

  return steps
}
export type Steps = ReturnType<typeof createSteps>
