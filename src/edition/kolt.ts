import type { EditionRecord } from './record'

const edition: EditionRecord = {
  name: '通商宝',
  packageName: 'com.koltsoft.www',
}

export default edition
