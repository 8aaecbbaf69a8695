import { ensureFound, refuse, type Call } from '../core'
import { findFunction, mayRun } from './catalogue'
import type { FormFunction, Form, Kind } from './form'
import { grantsOf, type Grants } from './rights'

/** A request for a form command, with its form, function and field rights. */
export interface FormCall extends Call {
  form: Form
  fn: FormFunction
  grants: Grants
}

/** "GET getListDef" → the kinds of function that may run it, and its handler. */
export type Commands = Record<`${'GET' | 'POST'} ${string}`, { functionKinds: Kind[]; run: (call: FormCall) => unknown }>

const files = import.meta.glob<Commands>(['./commands/*.ts', '../flows/commands.ts'], { eager: true, import: 'default' })
const commands: Commands = Object.assign({}, ...Object.values(files))

/** Many commands share one path; `acture` names the command. */
export function runCommand(method: 'GET' | 'POST', call: Call): unknown {
  const { form, fn } = findFunction(call, call.path[1])
  if (!mayRun(call, form, fn)) refuse(`您没有「${fn.name}」的权限`)
  const command = ensureFound(commands[`${method} ${call.fields.acture}`], '不支持的操作')
  if (!command.functionKinds.includes(fn.kind)) refuse(`「${fn.name}」不支持此操作`)
  return command.run({ ...call, unit: call.unit, membership: call.membership, form, fn, grants: grantsOf(form, fn, call.membership) })
}
