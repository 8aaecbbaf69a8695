/*
 * Mounts the table on the page body, after `installSizes` has received the app.
 */
import { createApp } from 'vue'
import { installSizes } from '@/utils/rpx'
import BigTable from './BigTable.vue'

const app = createApp(BigTable)
installSizes(app)
app.mount(document.body)
