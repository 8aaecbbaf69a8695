import { getCurrentInstance, onMounted, onUpdated, type SetupContext } from 'vue'

type Setup = (props: object, context: SetupContext) => unknown

/** Calls `callback` with the element of every instance of a Vant component after each rendering. */
export function afterRender(member: object, callback: (element: HTMLElement) => void): void {
  const component = member as { setup: Setup }
  const { setup } = component
  component.setup = (props, context) => {
    const { proxy } = getCurrentInstance()!
    const run = () => callback(proxy!.$el as HTMLElement)
    onMounted(run)
    onUpdated(run)
    return setup(props, context)
  }
}
