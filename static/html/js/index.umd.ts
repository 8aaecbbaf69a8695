import './index.umd.css'
import { FlowEditor } from './flow-editor/FlowEditor'

declare global {
  interface Window {
    Kolt_Flow_Editor: FlowEditor & { base: typeof FlowEditor }
  }
}

window.Kolt_Flow_Editor = Object.assign(new FlowEditor(), { base: FlowEditor })
