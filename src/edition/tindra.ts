import type { EditionRecord } from './record'

const edition: EditionRecord = {
  name: '合岭匠舍',
  packageName: 'com.koltsoft.tindraxk',
}

export default edition
