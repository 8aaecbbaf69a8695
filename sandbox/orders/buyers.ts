/** The registration data of buying enterprises; there is none for a name that a user has typed. */
const registered: Record<string, { address: string; code: string }> = {
  苏州澄湖精密机械有限公司: { address: '江苏省苏州市虎丘区科技城锦峰路 158 号', code: '91320505MA1X8Q2K3L' },
  杭州青禾商贸有限公司: { address: '浙江省杭州市拱墅区祥园路 88 号', code: '91330105MA2H4C7T6N' },
}

export const registrationOf = (enterprise = '') => registered[enterprise] ?? { address: '', code: '' }
