import edition from '@edition'
import { serverAddress as server } from '@/shell/system'
import type { EditionConfig } from './record'

export type { EditionConfig } from './record'

const root = __SETTINGS__.rootServer || server

const config: EditionConfig = {
  BASE_URL: `${server}/kolt_rest`,
  SOCKET_URL: `${server.replace(/^http/, 'ws')}/kolt_rest/wsHandler`,
  CHAT_URL: `${server.replace(/^http/, 'ws')}/kolt_rest/chat`,
  ROOT_URL: `${root}/root`,
  ROOT_H5_URL: root === server ? `${server}/kolt_root/h5` : `${root}/h5`,
  MAP_URL: __SETTINGS__.mapServer || `${server}/kolt_map`,
  MAP_PICTURES: __SETTINGS__.mapPictures || `${server}/kolt_map/pictures/{z}/{x}/{y}.svg`,
  H5_BASE_URL: `${server}/kolt_web/view/mobile`,
  ...__SETTINGS__.keys,
  ...edition,
  KOLT_IM: __SETTINGS__.ownChat,
  // Browser tests run several editions with one build.
  ...(import.meta.env.MODE === 'bench' && (globalThis as { edition?: Partial<EditionConfig> }).edition),
}

/** The configuration of the current edition; constant after the start. Addresses don't end with "/". */
export const dEnv: Readonly<EditionConfig> = { ...config, KOLT_IM: config.KOLT_IM && Number(config.NO_IM) !== 1 }
