import type { EditionRecord } from './record'

const edition: EditionRecord = {
  name: '启岚通',
  packageName: 'com.qilantong',
  THEME: 'green-light',
  NO_IM: true,
}

export default edition
