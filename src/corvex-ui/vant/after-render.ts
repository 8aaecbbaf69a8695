import { getCurrentInstance, onMounted, onUpdated, type SetupContext } from 'vue'

type Setup = (props: object, context: SetupContext) => unknown

/** Lets `work` see to the element of every such Vant member whenever it has been drawn. */
export function afterRender(member: object, work: (element: HTMLElement) => void): void {
  const it = member as { setup: Setup }
  const { setup } = it
  it.setup = (props, context) => {
    const { proxy } = getCurrentInstance()!
    const run = () => work(proxy!.$el as HTMLElement)
    onMounted(run)
    onUpdated(run)
    return setup(props, context)
  }
}
