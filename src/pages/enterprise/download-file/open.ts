import type { Attachment } from '@/utils/downloads'
import { doorTo } from '@/shell/opening'

export const downloads = doorTo<Attachment[]>('/pages/enterprise/download-file/index')

/** Lets the user download several attachments at once. */
export const downloadAttachments = (files: Attachment[]) => downloads.open(files)
