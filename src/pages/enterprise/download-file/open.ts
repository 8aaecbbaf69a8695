import type { Attachment } from '@/utils/downloads'
import { definePageApi } from '@/shell/page-api'

export const downloadPage = definePageApi<Attachment[]>('/pages/enterprise/download-file/index')

/** Lets the user download several attachments at once. */
export const downloadAttachments = (files: Attachment[]) => downloadPage.open(files)
