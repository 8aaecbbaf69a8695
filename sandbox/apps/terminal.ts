import type { SampleApp } from '../apps'
import * as f from '../forms/fields'
import { form, menuOf } from '../forms/form'
import { readFunctions, deleteFunctions } from '../forms/common-functions'
import { picture } from '../pictures'
import { day } from '../sample'

interface ScannedField {
  fieldName: string
  relationFieldName?: string
  isAutoNext?: boolean
  isSole?: boolean
  formula?: string
}

/** A plug-in that fills these fields by scanning, one after the other. */
const scanner = (fields: ScannedField[], des = '') =>
  f.element('pda_plugin', '扫码录入', {
    names: (un) => ({
      des,
      pdaConfig: JSON.stringify(
        fields.map(({ fieldName, relationFieldName, ...rest }) => ({
          isAutoNext: true,
          isSole: false,
          formula: '',
          isValid: true,
          ...rest,
          fieldName: un(fieldName),
          relationFieldName: relationFieldName ? un(relationFieldName) : null,
        })),
      ),
    }),
  })

const functions = {
  ...readFunctions,
  create: { kind: 'Create', name: '新增', page: { pageSaveType: 'REFRESH' } },
  edit: { kind: 'Update', name: '编辑' },
  ...deleteFunctions,
} as const

/**
 * The codes of both storage places have the same format: only the order of scanning tells them apart. The server checks the article's code
 * before it is filled in.
 */
export const moves = form(
  'move',
  '移库单',
  {
    scanner: scanner(
      [{ fieldName: 'article', relationFieldName: 'count', formula: '存在于库存' }, { fieldName: 'from' }, { fieldName: 'to' }],
      '依次扫描商品、原货位、新货位',
    ),
    article: f.text('商品条码', { required: true }),
    count: f.number('数量', { data_rule: '0' }),
    from: f.text('原货位', { required: true }),
    to: f.text('新货位', { required: true }),
  },
  {
    biz: 'terminal',
    icon: 'arrows-left-right',
    functions,
    columns: ['article', 'count', 'from', 'to'],
    search: ['article', 'from', 'to'],
    scanField: 'article',
    samples: () => [
      { article: '6921500300100', count: 20, from: 'A-01-03', to: 'B-02-01' },
      { article: '6921500300156', count: 4, from: 'A-02-01', to: 'D-01-02' },
    ],
  },
)

/** An order and its goods. Scanning an order's number in the list opens the form for a new receipt. */
export const receipts = form(
  'receipt',
  '收货单',
  {
    scanner: scanner([
      { fieldName: 'order' },
      { fieldName: 'goods.code', relationFieldName: 'goods.count', isSole: true, formula: '存在于库存' },
    ]),
    order: f.text('采购单号', { required: true }),
    arrived: f.date('收货日期', { defaultValue: () => day() }),
    goods: f.rows('收货明细', { code: f.text('条码', { required: true }), count: f.number('数量', { data_rule: '0', required: true }) }),
  },
  {
    biz: 'terminal',
    icon: 'package',
    functions,
    columns: ['order', 'arrived', 'goods.code', 'goods.count'],
    search: ['order', 'arrived'],
    scanField: 'order',
    scanFunction: 'create',
    samples: () => [{ order: 'CG-20261201-0001', arrived: day(-2), goods: [{ code: '6921500300100', count: 12 }] }],
  },
)

/** Each piece has a serial number and the number of its box. */
export const pieces = form(
  'piece',
  '序列号入库',
  {
    scanner: scanner([{ fieldName: 'pieces.serial', isSole: true }, { fieldName: 'pieces.box' }]),
    batch: f.text('批次', { required: true }),
    pieces: f.rows('序列号', { serial: f.text('序列号', { required: true, unique: true }), box: f.text('箱号', { required: true }) }),
  },
  {
    biz: 'terminal',
    icon: 'cube',
    functions,
    columns: ['batch', 'pieces.serial', 'pieces.box'],
    search: ['batch'],
    samples: () => [{ batch: '2026-12', pieces: [{ serial: 'SN-0001', box: 'BX-1' }] }],
  },
)

/** Scanning a project's code closes the project, without opening a page. */
export const projects = form(
  'project',
  '领料项目',
  {
    name: f.text('项目', { required: true }),
    code: f.text('项目条码', { required: true }),
    state: f.text('状态', { readOnly: true, defaultValue: () => '进行中' }),
  },
  {
    biz: 'terminal',
    icon: 'check-circle',
    functions: { ...functions, close: { kind: 'Update', name: '关闭项目', sets: () => ({ state: '已关闭' }) } },
    columns: ['name', 'code', 'state'],
    search: ['name', 'code'],
    scanField: 'code',
    scanFunction: 'close',
    samples: () =>
      ['三号线检修', '二号库扩建', '包装线改造'].map((name, i) => ({ name, code: `XM-${i + 1}`, state: i ? '进行中' : '已关闭' })),
  },
)

export const forms = [moves, receipts, pieces, projects]

export const app: SampleApp = {
  id: 'terminal',
  name: '扫码作业',
  icon: picture('logo', 'barcode', '扫码作业'),
  units: ['velomirask'],
  menus: forms.map((it) => menuOf(it)),
  pdaPage: moves.list.pageId,
}
