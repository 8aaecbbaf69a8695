import type { SampleApp } from '../apps'
import * as f from '../forms/fields'
import { form, menuOf } from '../forms/form'
import { readFunctions, deleteFunctions } from '../forms/common-functions'
import { picture } from '../pictures'
import { day, pick, seededRandom } from '../sample'

export const units = f.options('goods-unit', ['件', '套', '只', '米', '千克', '桶', '箱'])
const stores = f.options('warehouse', { 一号原料库: ['A 区', 'B 区', 'C 区'], 二号成品库: ['D 区', 'E 区'], 外租仓: ['木渎仓'] })
const storageAreas = ['一号原料库/A 区', '一号原料库/B 区', '二号成品库/D 区', '一号原料库/C 区', '二号成品库/E 区', '外租仓/木渎仓']
const tags = f.options('goods-tag', ['常备', '进口', '危化品', '易碎', '停产'])

/** name|size|unit|price|icon */
const machineParts = `深沟球轴承|6204-2RS|只|18.50|gear-six
圆锥滚子轴承|30206|只|42.80|gear
三相异步电动机|YE3-100L1-4 2.2kW|套|1180.00|engine
行星减速机|PLF90-L2-25|套|1650.00|circuitry
伺服驱动器|750W 220V|套|2280.00|cpu
直线导轨|HGR20 L=1000|件|315.00|ruler
滚珠丝杠|SFU1605 L=600|件|268.00|wrench
联轴器|GS-38 铝合金|只|76.00|link-simple
同步带|HTD-5M-500|件|28.60|circle-notch
气缸|SC63×100|只|158.00|cylinder
电磁阀|4V210-08 DC24V|只|64.00|plugs-connected
接近开关|M12 NPN 常开|只|35.50|lightning
可编程控制器|32 点晶体管输出|套|1980.00|cpu
触摸屏|7 寸 以太网|套|860.00|squares-four
内六角螺栓|M8×30 12.9 级|箱|96.00|nut
六角螺母|M8 304 不锈钢|箱|72.00|nut
抗磨液压油|46 号 200 升|桶|2350.00|drop
切削液|半合成 20 升|桶|420.00|drop
立铣刀|D10 四刃 硬质合金|件|88.00|hammer
麻花钻头|D6.8 含钴|件|15.20|screwdriver
数控刀片|CNMG120408|箱|230.00|cube
铝合金型材|4040 欧标|米|46.00|ruler
冷轧钢板|2.0mm SPCC|千克|5.85|stack
不锈钢圆棒|304 D30|千克|19.60|cylinder
电缆|RVV 4×1.5|米|6.40|plug
接线端子|UK2.5B|箱|118.00|plugs
安全光栅|20 光束 间距 20|套|690.00|shield-check
防护手套|丁腈涂层 12 副|箱|84.00|hand-palm
工业风扇|750 壁挂式|套|385.00|fan
压力表|0-1.6MPa Y60|只|32.00|gauge
温度变送器|PT100 4-20mA|只|145.00|thermometer
周转箱|600×400×280 蓝色|只|39.00|package`
const groceries = `有机青菜籽油|5 升|桶|89.00|drop
东北长粒香米|10 千克|箱|72.00|package
龙井茶礼盒|特级 250 克|套|268.00|leaf
手工挂面|1 千克×10|箱|65.00|package
临安山核桃仁|500 克|箱|118.00|leaf
桂花糯米藕|真空 400 克×12|箱|156.00|package
纸箱|5 层 400×300×300|件|4.20|cube
封箱胶带|60mm×100 米|箱|96.00|circle-notch`

export interface Product {
  name: string
  size: string
  unit: string
  price: number
  icon: string
}
export const productsOf = (unitId: string): Product[] =>
  (unitId === 'u1001' ? machineParts : groceries).split('\n').map((line) => {
    const [name = '', size = '', unit = '', price, icon = ''] = line.split('|')
    return { name, size, unit, price: Number(price), icon }
  })

export const stock = form(
  'stock',
  '库存',
  {
    photo: f.pictures('商品图片', { max_number: '3' }),
    name: f.text('商品名称', { required: true, length: '60' }),
    code: f.text('商品编码', { required: true, length: '20' }),
    size: f.text('规格型号'),
    unit: f.choice('计量单位', units, { required: true, width: 50 }),
    price: f.number('参考单价', { required: true, number_units: '元', range: '大于0', width: 50 }),
    count: f.number('库存数量', { required: true, data_rule: '0', width: 50 }),
    least: f.number('安全库存', { data_rule: '0', width: 50 }),
    value: f.number('库存金额', { number_units: '元', only: '主管', from: ['price', 'count'], compute: (price, count) => price * count }),
    store: f.cascade('存放位置', stores),
    tags: f.choices('标签', tags),
    arrived: f.date('最近入库', { defaultValue: () => day() }),
    keeper: f.staff('保管员', { defaultValue: f.callerName }),
  },
  {
    biz: 'warehouse',
    icon: 'package',
    functions: {
      ...readFunctions,
      create: { kind: 'Create', name: '新增商品' },
      edit: { kind: 'Update', name: '编辑' },
      count: { kind: 'Update', name: '盘点', fields: ['count', 'store'], page: { title: '库存盘点' } },
      copy: { kind: 'Copy', name: '复制' },
      ...deleteFunctions,
    },
    columns: ['name', 'size', 'count', 'least', 'unit', 'store', 'price', 'value', 'tags', 'arrived', 'keeper', 'code'],
    search: ['name', 'code', 'store', 'tags', 'count', 'price', 'arrived', 'keeper'],
    tabs: [
      { name: '全部商品', tile: ['photo', 'name', 'size', 'store', 'count', ['tags']] },
      {
        name: '待补货',
        tile: ['photo', 'name', 'size', 'store', 'count', ['tags']],
        condition: (read) => read.number('count') < read.number('least'),
        functions: ['show', 'create', 'count'],
        search: ['name', 'store', 'count'],
      },
    ],
    scanField: 'code',
    forbids: (read) => read.number('count') < 0 && '库存数量不能小于 0',
    warnsDelete: (read) => read.number('count') > 0 && `「${read.text('name')}」还有库存 ${read.text('count')} ${read.text('unit')}`,
    samples: ({ unit }) =>
      productsOf(unit.id).map(({ name, size, unit: goodsUnit, price, icon }, i) => ({
        photo: [{ id: picture('photo', icon, name), name: `${name}.jpg` }],
        name,
        code: `69${String(21500300100 + i * 7)}`,
        size,
        unit: goodsUnit,
        price,
        count: Math.round(seededRandom(i) * (price > 500 ? 24 : 360)),
        least: price > 500 ? 5 : 60,
        store: pick(storageAreas, i),
        tags: [['常备'], ['常备', '进口'], ['常备'], [], ['进口']][i % 5]!.concat(/油|液/.test(name) ? ['危化品'] : []),
        arrived: day(-Math.round(seededRandom(i + 5) * 60)),
        keeper: [unit.id === 'u1001' ? pick(['王强', '吕海波', '朱明辉'], i) : '喻伟民'],
      })),
  },
)

export const forms = [stock]

export const app: SampleApp = {
  id: 'warehouse',
  name: '仓储管理',
  icon: picture('logo', 'warehouse', '仓储管理'),
  units: ['velomirask'],
  menus: [menuOf(stock)],
  pdaPage: stock.list.pageId,
}
