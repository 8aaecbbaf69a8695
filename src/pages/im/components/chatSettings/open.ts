import type { ImContactPerson } from '@/http/groups/im'
import { pages } from '@/shell/pages'
import { definePageApi } from '@/shell/page-api'

const folder = '/pages/im/components/chatSettings'

export const personCard = definePageApi<ImContactPerson>(`${folder}/chat-view`, 'setPeoData')

/** Opens the card of a person from the directory. */
export const openCard = (person: ImContactPerson) => personCard.open(person)

/** Opens the card of the person in the current conversation. */
export const openCurrentCard = () => pages.open(`${folder}/chat-view`, { from: 'chat' })
export const openGroupSettings = (groupID: string) => pages.open(`${folder}/chat-settings`, { groupID })
