/*
 * Defines the sales quotation form, in which price, tax and freight can be worked out in both
 * directions. Row amounts are price times count and feed the totals, while three calculate_plugin
 * elements each pair two fields with opposite formulas. The samples store the paired row values
 * themselves, as those fields have no compute. The quotes at the end fill customer and rows from
 * other forms.
 */
import * as f from '../forms/fields'
import { form, quote } from '../forms/form'
import { readFunctions, deleteFunctions } from '../forms/common-functions'
import { day, pick, seededRandom } from '../sample'
import { customers, customersOf } from './customers'
import { productsOf, stock } from './stock'

/**
 * Adds however many values the `from` fields yield, and gives 0 for none. For grandTotal, amounts
 * 400 and 600, taxes 52 and 78 and freight 60 give 1190; the freight shares stay out, since
 * freight is already counted whole.
 */
const sum = (...amounts: number[]) => amounts.reduce((a, b) => a + b, 0)

export const quotations = form(
  'quotation',
  '销售报价',
  {
    code: f.autoNumber('报价单号', 'BJ'),
    customer: f.text('客户名称', { required: true, length: '60' }),
    until: f.date('有效期至'),
    taxRate: f.number('税率', { number_units: '%', data_rule: '0', width: 50, defaultValue: () => 13 }),
    freight: f.number('运费', { number_units: '元', width: 50, defaultValue: () => 0 }),
    lines: f.rows(
      '报价明细',
      {
        product: f.text('商品名称', { required: true, hint: '请选择商品' }),
        count: f.number('数量', { required: true, range: '大于0', data_rule: '0', width_in_sub_form: '100', defaultValue: () => 1 }),
        // With two decimals, the amounts of a price that was typed with tax wouldn't add up.
        price: f.number('单价', { required: true, number_units: '元', data_rule: '4', width: 50, width_in_sub_form: '120' }),
        taxedPrice: f.number('含税单价', { number_units: '元', width: 50, width_in_sub_form: '120' }),
        amount: f.number('金额', { number_units: '元', from: ['price', 'count'], compute: (price, count) => price * count }),
        tax: f.number('税额', { number_units: '元', width: 50 }),
        freightShare: f.number('运费分摊', { number_units: '元', width: 50 }),
      },
      { required: true },
    ),
    taxedPriceFormulas: f.element('calculate_plugin', '含税单价换算', {
      // The formulas must stay inverse: at 13%, 100 gives 113, and 113 gives 100 again. They name
      // fields by title, as in 报价明细.单价, while the variables use keys, so a new title has to be
      // changed in the formulas too.
      names: (un) => ({
        main_variable: un('lines.taxedPrice'),
        minor_variable: un('lines.price'),
        main_formula: f.formula('$报价明细.单价$ * (1 + $主表.税率$ / 100)'),
        minor_formula: f.formula('$报价明细.含税单价$ / (1 + $主表.税率$ / 100)'),
      }),
    }),
    taxFormulas: f.element('calculate_plugin', '税额换算', {
      // Amount 200 at 13% gives tax 26, and 26 / 200 * 100 gives 13 again. The counterpart taxRate
      // lies outside the rows, so a rate worked out from one row is that of the whole quotation.
      names: (un) => ({
        main_variable: un('lines.tax'),
        minor_variable: un('taxRate'),
        main_formula: f.formula('$报价明细.金额$ * $主表.税率$ / 100'),
        minor_formula: f.formula('$报价明细.税额$ / $报价明细.金额$ * 100'),
      }),
    }),
    freightFormulas: f.element('calculate_plugin', '运费分摊换算', {
      // Freight is split by amount: a row of 400 in a total of 1000 bears 24 of 60, and the
      // reverse gives 24 / 400 * 1000 = 60.
      names: (un) => ({
        main_variable: un('lines.freightShare'),
        minor_variable: un('freight'),
        main_formula: f.formula('$报价明细.金额$ / $主表.合计金额$ * $主表.运费$'),
        minor_formula: f.formula('$报价明细.运费分摊$ / $报价明细.金额$ * $主表.合计金额$'),
      }),
    }),
    total: f.number('合计金额', { number_units: '元', from: ['lines.amount'], compute: sum }),
    grandTotal: f.number('报价总额', { number_units: '元', from: ['lines.amount', 'lines.tax', 'freight'], compute: sum }),
  },
  {
    biz: 'crm',
    icon: 'tag',
    functions: {
      ...readFunctions,
      create: { kind: 'Create', name: '新增报价' },
      edit: { kind: 'Update', name: '编辑' },
      copy: { kind: 'Copy', name: '复制' },
      ...deleteFunctions,
    },
    columns: ['customer', 'code', 'grandTotal', 'until', 'lines.product', 'lines.count', 'lines.amount', 'taxRate', 'freight', 'total'],
    search: ['customer', 'code', 'until', 'grandTotal'],
    samples: ({ unit }) => {
      const goods = productsOf(unit.id)
      return Array.from({ length: 8 }, (_, i) => {
        const taxRate = pick([13, 13, 9, 13, 6], i)
        const freight = pick([0, 60, 120, 0, 80], i)
        const lines = Array.from({ length: 1 + (i % 3) }, (_line, n) => {
          const { name, price } = pick(goods, i * 3 + n * 5)
          const count = price > 500 ? 1 + n : 10 + Math.round(seededRandom(i + n) * 90)
          return { product: name, count, price, amount: price * count }
        })
        // Needs all rows, so the shares follow in a second pass over lines; together they make up
        // the whole freight.
        const total = sum(...lines.map(({ amount }) => amount))
        return {
          customer: pick(customersOf(unit.id), i * 2),
          until: day(pick([15, 30, 7], i)),
          taxRate,
          freight,
          lines: lines.map((line) => ({
            ...line,
            taxedPrice: line.price * (1 + taxRate / 100),
            tax: (line.amount * taxRate) / 100,
            freightShare: (line.amount / total) * freight,
          })),
        }
      })
    },
  },
)

quote(quotations, 'customer', customers, 'fuzzy', { customer: 'name' })
quote(quotations, 'lines.product', stock, 'page', { 'lines.product': 'name', 'lines.price': 'price' }, { selectable: 'several' })

export const forms = [quotations]
