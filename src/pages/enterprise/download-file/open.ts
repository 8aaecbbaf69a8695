import type { Attachment } from '@/utils/downloads'
import { openWith } from '@/shell/opening'

/** Lets the user download several attachments at once. */
export const downloadAttachments = (files: Attachment[]) => openWith('/pages/enterprise/download-file/index', { record: files })
