import type { PersonalEntry, RecordKind } from '@/utils/person-records'

export interface Field {
  name: string
  label: string
  edit: 'text' | 'phone' | 'date' | 'region' | 'address' | 'choice'
  required?: boolean
  /** Of a choice: the field for the name of the selected key. */
  nameField?: string
}

const text = (name: string, label: string): Field => ({ name, label, edit: 'text', required: true })
const date = (name: string, label: string): Field => ({ name, label, edit: 'date' })
const choice = (name: string, label: string): Field => ({ name, label, edit: 'choice', nameField: `${name}Name` })
const city: Field = { name: 'city', label: '所在地区', edit: 'region', required: true }

/** The rows of the form for each kind. */
export const fields: Record<RecordKind, Field[]> = {
  education: [
    text('university', '学校'),
    city,
    text('dep', '院系'),
    text('major', '专业'),
    choice('degree', '学历'),
    date('beginTime', '开始日期'),
    date('endTime', '截止日期'),
  ],
  address: [
    { name: 'province', label: '地址信息', edit: 'address', required: true },
    text('addressInfo', '详细地址'),
    text('contactPerson', '联系人'),
    { name: 'contactPhone', label: '手机号码', edit: 'phone' },
    { name: 'postcode', label: '邮政编码', edit: 'phone' },
    choice('addressNature', '地址性质'),
  ],
  work: [
    text('orgName', '公司'),
    city,
    text('dep', '任职部门'),
    text('post', '任职岗位'),
    date('beginTime', '入职日期'),
    date('endTime', '离职日期'),
    choice('workType', '工作类型'),
  ],
}

/** Fields that are submitted but not shown. */
const hiddenFields: Partial<Record<RecordKind, string[]>> = { address: ['street', 'administrativeRegionId', 'code'] }
/** Fields that are only valid together. */
export const fieldGroups = [
  ['province', 'street', 'administrativeRegionId', 'code'],
  ...['degree', 'workType', 'addressNature'].map((name) => [name, `${name}Name`]),
]

/** The displayed value of a field; times are cut to their date. */
const displayText = ({ name, edit }: Field, entry: PersonalEntry): string =>
  String(entry[name] ?? '').slice(0, edit === 'date' ? 10 : undefined)

/** The form's values for a stored entry. */
export function toForm(kind: RecordKind, entry: PersonalEntry): Record<string, string> {
  const { provinceCode, cityCode, districtCode } = entry
  const code = [provinceCode, cityCode, districtCode].filter(Boolean).join()
  return Object.fromEntries([
    ...fields[kind].flatMap((field) => [
      [field.name, displayText(field, entry)],
      ...(field.nameField ? [[field.nameField, entry[field.nameField] ?? '']] : []),
    ]),
    ...(hiddenFields[kind] ?? []).map((name) => [name, (name === 'code' ? code : entry[name]) ?? '']),
  ])
}

export const isSameEntry = (kind: RecordKind, entry: PersonalEntry, form: Record<string, string>): boolean =>
  fields[kind].every((field) => displayText(field, entry) === (form[field.name] ?? ''))
