import type { MailFolderStat } from '@/http/groups/mail'
import type { FolderCard } from '../open'

/** One card each for the inbox and the sent mails, in the server's order. Several entries for one folder become `children` of its card. */
export function toCards(stats: MailFolderStat[]): FolderCard[] {
  const cards: FolderCard[] = []
  for (const stat of stats) {
    const { key, name } = stat.action ?? {}
    if (key !== 'INBOX' && key !== 'SEND') continue
    const part = stat.statisticsLatitude && { ...stat.statisticsLatitude, totalCount: stat.totalCount }
    const card = part && cards.find(({ menuiD }) => menuiD === key)
    if (card) card.children = [...(card.children ?? []), part]
    else cards.push({ ...stat, name, menuiD: key, ...(part && { children: [part] }) })
  }
  return cards
}
