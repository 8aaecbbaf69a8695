import type { EditionRecord } from './record'

const edition: EditionRecord = {
  name: '澄朗科技',
  packageName: 'com.koltsoft.pelora',
}

export default edition
