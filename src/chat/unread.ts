import { ref } from 'vue'

/** Number of unread messages for the chat tab, without muted and system conversations. */
export const unread = ref(0)
