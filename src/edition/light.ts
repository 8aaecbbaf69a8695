import type { EditionRecord } from './record'

const edition: EditionRecord = {
  name: '映川坊',
  packageName: 'com.koltsoft.light',
  THEME: 'cyan',
  NO_IM: true,
}

export default edition
