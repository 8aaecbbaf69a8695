import type {
  GatherColumnSetting,
  PenetrateSetting,
  ReportCell,
  ReportPenetrateTarget,
  ReportQuery,
  ReportSort,
  ReportWhereCondition,
  SubTotalSetting,
} from '../../src/http/groups/report'
import type { PenetrateTarget } from '../../src/http/groups/portal'
import { ensureFound, onePage, perWorld, refuse, type HandlersFor, type Call } from '../core'
import {
  asColumn,
  columnOf,
  findReport,
  aggregatePerspective,
  hasIndicator,
  hasPerspective,
  canOpen,
  calculateIndicator,
  toRecords,
  sumsOf,
  tableOf,
  toPerspective,
} from '../reports/figures'
import { groupRows, sortRows, displayedText, filterRows, type Table } from '../reports/query'
import { reports, type Report, type Tab } from '../reports/samples'

function reportOf(call: Call, tab?: Tab): Report {
  const report = ensureFound(
    findReport(({ id }) => id === call.path[0]),
    '报表不存在或已停用',
  )
  if (tab && !canOpen(call, report, tab)) refuse('无报表数据权限')
  return report
}

const read = <T>(text: string | undefined, fallback: T): T => (text ? (JSON.parse(text) as T) : fallback)

const toCells = ({ columns, rows }: Table): ReportCell[][] =>
  rows.map((row) =>
    columns.map((column, i) => ({
      columnName: column.name,
      columnValue: displayedText(column, row[i]!),
      columnOriginalValue: row[i] === null ? null : String(row[i]),
    })),
  )

const drillDownsOf = ({ id, columns, drillDowns = [] }: Report): PenetrateSetting[] =>
  drillDowns.map((drillDown) => {
    const bindingColumn = asColumn(columns.find(({ name }) => name === drillDown.column)!)
    const isForm = 'bizId' in drillDown
    return {
      bindingColumn,
      penetrateType: isForm ? 'FORM' : 'REPORT',
      penetrateId: isForm ? '' : `${id}:${drillDown.column}`,
      penetrateValueColumn: [bindingColumn],
      bizId: isForm ? drillDown.bizId : '',
      functionId: isForm ? drillDown.functionId : '',
    }
  })

const equals = ({ columnName, columnType }: ReturnType<typeof asColumn>, value: string): ReportWhereCondition => ({
  compareType: columnType,
  compareOperator: 'EQUALS',
  conditionConnOperator: 'AND',
  preColumn: {
    columnUniqueName: columnName,
    columnValue: '',
    columnAliasName: columnName,
    columnIdentifier: `RCTA.${columnName}`,
    originalTable: { tableAliasName: 'RCTA', tableUniqueName: 'RCTA', tableIdentifier: 'RCTA' },
  },
  postColumn: { columnUniqueName: '', columnValue: value, columnAliasName: null, columnIdentifier: '', originalTable: null },
})

/** The rows behind an indicator or a chart, with the same grouping. */
function drillDownTarget(report: Report, levels: string[], gatherColumns: GatherColumnSetting[]): PenetrateTarget | null {
  if (report.version !== 3) return null
  return {
    reportId: report.id,
    gatherConfig: { mergeColumns: levels.map((column) => columnOf(report, column)), gatherColumns },
    condition: { whereConditions: [] },
    orderBySetting: [],
    whereConditionElement: { whereConditions: [] },
    calculateColumn: gatherColumns.map(({ gatherColumn }) => gatherColumn),
  }
}

interface SavedQuery extends Required<ReportQuery> {
  report: string
  owner: string
}
const queries = perWorld((): SavedQuery[] => {
  const sales = reports[0]!
  const save = (id: string, name: string, condition: ReportWhereCondition): SavedQuery => ({
    id,
    name,
    whereItem: JSON.stringify([condition]),
    isPublic: 1,
    report: sales.id,
    owner: '',
  })
  const placedOrders = equals(columnOf(sales, '状态'), 'placed')
  placedOrders.postColumn.columnAliasName = '待发货'
  return [
    save('query-east', '华东区订单', equals(columnOf(sales, '区域'), '华东')),
    save('query-placed', '待发货订单', placedOrders),
    save('query-large', '十万以上订单', { ...equals(columnOf(sales, '金额'), '100000'), compareOperator: 'GATHER_THAN' }),
  ]
})

function removeQueries({ world, membership }: Call, ids: string[]): void {
  const all = queries(world)
  const own = all.filter(({ id, owner }) => ids.includes(id) && owner === membership.id)
  if (own.length < ids.length) refuse('查询记录不存在或无权删除')
  for (const query of own) all.splice(all.indexOf(query), 1)
}

const chartTypes = { BAR: '2', LINE: '3', PIE: '4', AREA: '5', RADAR: '6' }

export default {
  'GET /report3/reportinfo3/{0}': (call) => {
    const { name, columns, levels, formats, sorts, highlights } = reportOf(call)
    const numbers = columns.filter(({ type }) => type === 'NUMBER').map((column) => asColumn(column))
    return {
      name,
      columnOrderSetting: JSON.stringify(columns.map(asColumn)),
      ...(sorts && { orderBySetting: JSON.stringify(sorts) }),
      ...(levels && {
        columnSubTotalSetting: JSON.stringify({
          mergeColumns: levels.map((level) => asColumn(columns.find((column) => column.name === level)!)),
          gatherColumns: numbers.map((gatherColumn) => ({
            gatherColumn,
            aggregateFuncType: gatherColumn.columnName === '单价' ? 'AVG' : 'SUM',
          })),
        } satisfies SubTotalSetting),
      }),
      ...(highlights && { columnEarlyWarningSetting: JSON.stringify(highlights) }),
      ...(formats && {
        columnFormatSetting: JSON.stringify(
          numbers.map((column) => ({
            ...column,
            format: formats[column.columnName],
            amountSymbol: /额|价|费/.test(column.columnName) ? '¥' : '',
          })),
        ),
      }),
    }
  },
  'POST /report3/authorize/{0}/tab': (call) => {
    const report = reportOf(call)
    return {
      REPORT: canOpen(call, report, 'REPORT'),
      PERSPECTIVE: canOpen(call, report, 'PERSPECTIVE'),
      EXPONENT: canOpen(call, report, 'EXPONENT'),
    }
  },
  'POST /report3/reportinfo3/{0}/running/execute': (call) => {
    const report = reportOf(call, 'REPORT')
    const { whereItem, gatherItem, orderByItem } = call.fields
    const { whereConditions = [] } = read<{ whereConditions?: ReportWhereCondition[] }>(whereItem, {})
    const rows = filterRows(tableOf(report, call.unit), whereConditions)
    const sorted = sortRows(gatherItem ? groupRows(rows, read<SubTotalSetting>(gatherItem, {})) : rows, read<ReportSort[]>(orderByItem, []))
    return { aaData: toCells({ ...sorted, rows: onePage(sorted.rows, call.fields) }), penetrateSettingVO: drillDownsOf(report) }
  },
  'POST /report3/penetrate/{0}/running': ({ path: [id = ''], fields }): ReportPenetrateTarget => {
    const [from, column] = id.split(':')
    const drillDown = findReport((report) => report.id === from)?.drillDowns?.find((it) => it.column === column)
    const target = ensureFound(
      drillDown && 'report' in drillDown ? findReport((report) => report.id === drillDown.report) : undefined,
      '未配置穿透报表',
    )
    const values = read<{ originalColumn: { columnName: string }; originalValue: string }[]>(fields.penetrateConditionValues, [])
    return {
      targetReportId: target.id,
      whereConditionElement: {
        whereConditions: values.map(({ originalColumn, originalValue }) =>
          equals(columnOf(target, originalColumn.columnName), originalValue),
        ),
      },
      calculateColumn: [{ columnName: column! }],
    }
  },

  'POST /report3/reportinfo3/{0}/exponent3/running/execute': (call) => {
    const report = reportOf(call, 'EXPONENT')
    return report.indicators.map((indicator) => ({
      id: indicator.id,
      name: indicator.name,
      data: calculateIndicator(report, indicator, call.unit),
      showUnit: indicator.showUnit ?? '',
      canPenetrate: indicator.aggregation !== 'AVG',
    }))
  },
  'POST /report3/reportinfo3/{0}/perspective3/running/execute': (call) => {
    const report = reportOf(call, 'PERSPECTIVE')
    return report.perspectives.map((perspective) => toPerspective(report, perspective, call.unit))
  },
  'GET /report3/penetrate/{0}/exponent/config': ({ path: [id] }) => {
    const report = ensureFound(findReport(hasIndicator(id)), '指标不存在或已停用')
    const { column, aggregation } = report.indicators.find((it) => it.id === id)!
    return drillDownTarget(report, report.levels ?? [], [{ gatherColumn: columnOf(report, column), aggregateFuncType: aggregation }])
  },
  'GET /report3/penetrate/{0}/perspective/config': ({ path: [id] }) => {
    const report = ensureFound(findReport(hasPerspective(id)), '图表不存在或已停用')
    const { groupBy, values } = report.perspectives.find((it) => it.id === id)!
    return drillDownTarget(report, [groupBy], sumsOf(report, values)!)
  },

  'GET /report3/{0}/condition/elements': (call) =>
    reportOf(call).columns.map((column) => ({ ...asColumn(column), enumOptionalConfigurable: column.labels ?? null })),
  'GET /report3/reportinfo3/{0}/merge/gather/elements': (call) => {
    const { columns } = reportOf(call)
    return {
      mergeConfigElements: columns.filter(({ type }) => type !== 'NUMBER').map(asColumn),
      gatherConfigElements: columns.map(asColumn),
    }
  },
  'GET /report3/{0}/reportcondition/conditions': (call) => {
    const { id } = reportOf(call)
    const isPublic = call.fields.isPublic === '1'
    return queries(call.world)
      .filter((query) => query.report === id && (isPublic ? query.isPublic : !query.isPublic && query.owner === call.membership.id))
      .map(({ report: _, owner: __, ...query }) => query)
  },
  'POST /report3/{0}/reportcondition/save': (call) => {
    const { name, whereItem = '[]' } = call.fields
    if (!name) refuse('请输入查询名称')
    queries(call.world).push({
      id: call.world.newId('query'),
      name,
      whereItem,
      isPublic: 0,
      report: reportOf(call).id,
      owner: call.membership.id,
    })
  },
  'POST /report3/reportcondition/delete/{0}': (call) => removeQueries(call, call.path),
  'POST /report3/reportcondition/list/delete': (call) => removeQueries(call, read<string[]>(call.fields.ids, [])),

  'GET /report_run/{0}/hasPermission': (call) => {
    const report = reportOf(call)
    return {
      report: canOpen(call, report, 'REPORT'),
      exponent: canOpen(call, report, 'EXPONENT'),
      perspective: canOpen(call, report, 'PERSPECTIVE'),
    }
  },
  'GET /report_run/{0}/show_reportinfos': (call) => {
    const { columns, rows } = tableOf(reportOf(call, 'REPORT'), call.unit)
    return {
      titles: columns.map(({ name }) => name),
      aaData: toRecords({ columns, rows: onePage(rows, call.fields) }),
      iTotalRecords: rows.length,
    }
  },
  'GET /report_run/{0}/show_exponents': (call) => {
    const report = reportOf(call, 'EXPONENT')
    return report.indicators.map((indicator) => ({ [indicator.name]: calculateIndicator(report, indicator, call.unit) }))
  },
  'GET /report_run/{0}/show_perspectives': (call) => {
    const report = reportOf(call, 'PERSPECTIVE')
    return report.perspectives.map((perspective) => ({
      id: perspective.id,
      name: perspective.name,
      display: chartTypes[perspective.kind],
      titles: [perspective.groupBy, ...perspective.values],
      aaData: toRecords(aggregatePerspective(report, perspective, call.unit)),
      xAxis: [perspective.groupBy],
      yAxis: perspective.values,
    }))
  },
} satisfies HandlersFor<'report'>
