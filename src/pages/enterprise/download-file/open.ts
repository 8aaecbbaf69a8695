import type { Attachment } from '@/utils/downloads'
import { definePageApi } from '@/shell/page-api'

export const downloads = definePageApi<Attachment[]>('/pages/enterprise/download-file/index')

/** Lets the user download several attachments at once. */
export const downloadAttachments = (files: Attachment[]) => downloads.open(files)
