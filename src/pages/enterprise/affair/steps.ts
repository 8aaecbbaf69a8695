import { markRaw, nextTick, reactive } from 'vue'
import { quiet } from '@/http/endpoints'
import { serverMessageOf, type ApiError } from '@/http/envelope'
import { interactions } from '@/shell/interactions'
import { showError } from '@/utils/show-error'
import type { Affair, Host } from './affair'
import { NodeType, StepType } from './codes'
import type { FlowRecord } from './components/AffairForm.vue'
import { processKeys } from './params'
import { isHandledElsewhere, awaitOrShowRejection, describeRejection, type Step } from './submit-step'

/**
 * Checks the form of an affair and then shows the part of the page on which a step is finished. `leave` is called if another user has
 * handled the affair.
 */
export function createSteps(host: Host, affair: Affair, leave: () => void) {
  const { $page } = host
  const { api } = host.$d
  const { params } = affair
  let formScrollTop = 0

  const steps = reactive({
    /** The step for which the form is being checked. */
    checking: undefined as StepType | undefined,
    /** The last opened step. */
    current: undefined as Step | undefined,
    /** The step is shown instead of the form. */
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
    /** Shows the form again, at its last scroll position. */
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

  /** The form's values, if the form and the server accept them. */
  async function validateForm(): Promise<FlowRecord | undefined> {
    const form = affair.form!
    if (!(await form.validate())) {
      if (!affair.showsDocument) return
      affair.showsDocument = false
      return void form.showInvalid()
    }
    const record = form.getFormData()
    const { functionId } = affair.pageInfo.value!.form.extParam
    const fields = { bizId: params.bizId, formData: JSON.stringify(record), functionId, acture: 'formDataValid', proceed: false }
    await awaitOrShowRejection(host, affair, api.form.saveForm(fields, [params.bizId, functionId], quiet), { leave, includesForm: true })
    return record
  }

  async function loadNextNodes(step: Step) {
    const parameters = step.form && { formDataJson: JSON.stringify(step.form) }
    try {
      const nodes = await api.affair.getNextNodeInfo(parameters, processKeys(params, affair.pageInfo.value!.bpmDefId), quiet)
      // Opens nothing if the user has done something else meanwhile. There may be no nodes if others have to decide first.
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
