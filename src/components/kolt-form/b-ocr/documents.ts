export interface Page {
  caption: string
  /** The picture that shows what is to be photographed. */
  sample: string
}

/** The pages of each document that the server can read. */
export const documents: Record<string, Page[]> = {
  身份证: [
    { caption: '身份证正面', sample: 'id_card_front' },
    { caption: '身份证反面', sample: 'id_card_back' },
  ],
  驾驶证: [
    { caption: '驾驶证主页', sample: 'driver_licence' },
    { caption: '驾驶证副页', sample: 'driver_licence_second' },
  ],
  行驶证: [
    { caption: '行驶证主页', sample: 'driving_licence' },
    { caption: '行驶证副页', sample: 'driving_licence_second' },
  ],
  车牌: [{ caption: '车辆牌照', sample: 'car_id' }],
}
