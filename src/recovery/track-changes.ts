import { dialog } from '@/shell/notices'

/** Separates the user's changes from what the form has filled in itself. */
export interface Changes {
  isDirty(): boolean
  /** The current values were saved, or not entered by the user. */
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

/** Asks whether to save or discard the changes. If the user closes the dialog, nothing happens. */
export async function askToSaveChanges(save: () => unknown, drop: () => unknown, content = '是否保存本次修改的信息'): Promise<void> {
  const saves = await dialog({ content, confirmText: '保存', cancelText: '不保存' })
  if (saves) await save()
  else if (saves === false) await drop()
}
