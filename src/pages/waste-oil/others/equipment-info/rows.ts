/*
 * Turns a stored device into labelled text rows for display, one list about the device and its
 * binding, the other about its waste. Both lists go through a helper that pairs a label with a
 * field name and formats the value as a table cell, so the order of the object literals is the
 * order of the rows.
 */
import { cellText } from '@/components/waste-oil/t-table/columns'
import type { WasteOilDevice } from '@/http/groups/wasteOil'

interface Row {
  label: string
  text?: string
}

const rows = (device: WasteOilDevice, fields: Record<string, keyof WasteOilDevice>): Row[] =>
  Object.entries(fields).map(([label, field]) => ({ label, text: cellText({ field, title: label }, device) }))

/**
 * The peak weight gets a row just for a non-zero number: "800" adds it, while '' or null gives 0
 * and undefined gives NaN, and spreading either of these adds nothing.
 */
export const deviceRows = (device: WasteOilDevice): Row[] =>
  rows(device, {
    设备ID: 'deviceIotId',
    设备厂商: 'enterpriseName',
    '油桶重量(kg)': 'oilDrumParams',
    '油桶油量(%)': 'oilRatio',
    ...(Number(device.oilPeakValue) && { '储油峰值(kg)': 'oilPeakValue' }),
    联系人员: 'contactsName',
    联系电话: 'contactsPhone',
    油桶地址: 'oilDrumAddress',
    生成时间: 'generateDate',
    绑定人员: 'binder',
    绑定人企业: 'binderEnterpriseName',
    绑定时间: 'bindDate',
    更新时间: 'iotUpdateDate',
  })

/**
 * The waste form is an object with key and name, so its name is read directly instead of going
 * through the cell formatter.
 */
export const wasteRows = (device: WasteOilDevice): Row[] => [
  ...rows(device, { 废物名称: 'hazardousWasteName', 废物类别: 'hazardousWasteCategory', 废物代码: 'hazardousWasteCode' }),
  ...rows(device, { 危险特征: 'hazardousWasteCharacteristic' }),
  { label: '废物形态', text: device.hazardousWasteForm?.name },
  ...rows(device, { 数字识别码: 'hazardousWasteDigitalCode', 主要成分: 'hazardousWasteMainComponents' }),
  ...rows(device, { 有害成分: 'hazardousWasteHarmfulComponents', 注意事项: 'hazardousWasteNote' }),
]
