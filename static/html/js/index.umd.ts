/*
 * Publishes one editor instance as a global, with the graph operations copied onto it and the
 * class itself as `base`, so that hosts can reach all three through one object.
 */
import './index.umd.css'
import * as debug from './flow-editor/debug'
import * as deletion from './flow-editor/deletion'
import { FlowEditor } from './flow-editor/FlowEditor'
import * as marking from './flow-editor/marking'
import * as walks from './flow-editor/walks'

/** For hosts that change the flow in `koltcy` themselves. */
const operations = { ...debug, ...deletion, ...marking, ...walks }

declare global {
  interface Window {
    Kolt_Flow_Editor: FlowEditor & typeof operations & { base: typeof FlowEditor }
  }
}

window.Kolt_Flow_Editor = Object.assign(new FlowEditor(), operations, { base: FlowEditor })
