import type { EditionRecord } from './record'

const edition: EditionRecord = {
  name: '援行者',
  packageName: 'com.koltsoft.ravelo',
}

export default edition
