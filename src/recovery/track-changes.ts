import { dialog } from '@/shell/notices'

/** Separates the user's changes from what the form has filled in itself. */
export interface Changes {
  isDirty(): boolean
  /** The current values were saved, or not entered by the user. */
  markSaved(): void
}

export function trackChanges(read: () => unknown): Changes {
  const toJson = () => JSON.stringify(read())
  let savedJson = toJson()
  return {
    isDirty: () => toJson() !== savedJson,
    markSaved: () => void (savedJson = toJson()),
  }
}

/** Asks whether to save or discard the changes. If the user closes the dialog, nothing happens. */
export async function askToSaveChanges(save: () => unknown, discard: () => unknown, content = '是否保存本次修改的信息'): Promise<void> {
  const choice = await dialog({ content, confirmText: '保存', cancelText: '不保存' })
  if (choice) await save()
  else if (choice === false) await discard()
}
