import type { ImContactPerson } from '@/http/groups/im'
import { pages } from '@/shell/pages'
import { definePageApi } from '@/shell/page-api'

const folder = '/pages/im/components/chatSettings'

export const personCard = definePageApi<ImContactPerson>(`${folder}/chat-view`, 'setPeoData')

/** The card of somebody from the directory. */
export const openCard = (person: ImContactPerson) => personCard.open(person)

/** The card of the person that the current conversation is with. */
export const openCurrentCard = () => pages.open(`${folder}/chat-view`, { from: 'chat' })
export const openGroupSettings = (groupID: string) => pages.open(`${folder}/chat-settings`, { groupID })
