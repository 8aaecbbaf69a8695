import { ref } from 'vue'

/** The messages that call for the user's attention, for the tab of the chats. */
export const unread = ref(0)
