/*
 * Builds the address book of the sandbox: groups, and contacts whose name, title, address and
 * group are all derived from their index, without randomness. The mailbox takes its partners'
 * domains from domainOf too.
 */
import type { MailContact, MailGroup } from '../../src/http/groups/mail'
import { names, pick } from '../sample'

/** The mail domain of each company, from its pinyin initials: "dhjg" for 宁波东海精工. */
const domains =
  'dhjg hddj mywl rfwz htmj jlzc hycb yxyr ygfm zydq qmzd jhqc bgxc wyzm mgsz slwj wmbz ylgc fcyl yhly hhfd dhsc xahg ojny ytsh'.split(' ')
export const domainOf = (company: number): string => `${pick(domains, company)}.test`

export const groups: MailGroup[] = [
  { groupId: 'mg1', groupName: '重点客户' },
  { groupId: 'mg2', groupName: '供应商' },
  { groupId: 'mg3', groupName: '物流与仓储' },
  { groupId: 'mg4', groupName: '财税与法务' },
  { groupId: 'mg5', groupName: '政府与协会' },
]

const titles = ['', '', '（采购）', '（销售）', '', '（财务）', '']
const surnames = '王李张刘陈杨赵黄周吴徐孙胡朱高林何郭马罗梁宋郑谢韩唐冯于董萧程曹袁邓许傅沈曾彭吕'
const givenNames = '志明 晓丽 建华 雅文 海涛 思远 静怡 国栋 梦琪 立新 美玲 天佑 玉兰 俊杰 春燕 文杰'.split(' ')
/**
 * After the shared names run out, surname and given name are combined. Steps of 7 through 40
 * surnames visit each one before repeating; i >> 4 shifts the given name by one after every 16
 * contacts.
 */
const nameOf = (i: number) =>
  i < names.length ? pick(names, i) : `${surnames[(i * 7) % surnames.length]}${pick(givenNames, i * 3 + (i >> 4))}`

/** 300 external people; every fourth is in no group. */
export const contacts: MailContact[] = Array.from({ length: 300 }, (_, i) => ({
  mailAddressBookId: `mc${i + 1}`,
  note: nameOf(i) + pick(titles, i),
  account: `${['sales', 'office', 'info', 'service'][i % 4]}${String(i + 1).padStart(3, '0')}@${domainOf(i)}`,
  groupId: i % 4 === 3 ? '' : pick(groups, i).groupId,
}))
