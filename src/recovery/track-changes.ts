import { dialog } from '@/shell/notices'

/** What a person has changed of a form, as against what the form filled in by itself. */
export interface Changes {
  isDirty(): boolean
  /** What stands there now was not typed, or is stored. */
  markSaved(): void
}

export function trackChanges(read: () => unknown): Changes {
  const write = () => JSON.stringify(read())
  let settled = write()
  return {
    isDirty: () => write() !== settled,
    markSaved: () => void (settled = write()),
  }
}

/** Whoever goes back saves his changes or gives them up. If he goes back from the question, too, he stays where he was. */
export async function askToSaveChanges(save: () => unknown, drop: () => unknown, content = '是否保存本次修改的信息'): Promise<void> {
  const saves = await dialog({ content, confirmText: '保存', cancelText: '不保存' })
  if (saves) await save()
  else if (saves === false) await drop()
}
