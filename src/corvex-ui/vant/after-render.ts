import { getCurrentInstance, onMounted, onUpdated, type SetupContext } from 'vue'

type Setup = (props: object, context: SetupContext) => unknown

/** Calls `work` with the element of every instance of a Vant component after each rendering. */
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
