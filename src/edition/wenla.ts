import type { EditionRecord } from './record'

const edition: EditionRecord = {
  name: '北岭青松',
  packageName: 'com.koltsoft.wenla',
  THEME: 'green',
}

export default edition
