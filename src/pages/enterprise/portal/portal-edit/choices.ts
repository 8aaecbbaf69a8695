import type { PlateItem, ReportChoice } from '@/http/groups/portal'

/** What an item of a plate shows: an indicator, a chart, a report or a web page. */
export type ItemKind = 'norm' | 'chart' | 'table' | 'iframe'

export const choiceEndpoints = { norm: 'getNormData', chart: 'getChartData', table: 'getTableData', iframe: 'getIframeData' } as const

interface FramePortlet {
  id: string
  name: string
}

/** An entry of the picker; selecting it copies `fields` into the item. */
export interface Choice {
  label: string
  value: string
  fields?: Partial<PlateItem>
  children?: Choice[]
}

export function toChoices(kind: ItemKind, answer: (ReportChoice & FramePortlet)[] | null): Choice[] {
  return (answer ?? []).map(({ id, name, reportName, reportId, reportVersion = null, hasDrill, detailList }) => {
    if (kind === 'iframe') return { label: name, value: id, fields: { iframeId: id } }
    if (kind === 'table') return { label: reportName, value: reportId, fields: { reportName, reportId, reportVersion, hasDrill } }
    const children = (detailList ?? []).map((detail) => ({
      label: detail.detailName,
      value: detail.detailId,
      fields: {
        detailName: detail.detailName,
        detailId: detail.detailId,
        reportVersion: detail.reportVersion ?? null,
        hasDrill: detail.hasDrill,
        ...(kind === 'norm' && { name: detail.detailName }),
      },
    }))
    return { label: reportName, value: reportId, children }
  })
}

/** Starts at the current report or web page; indicators and charts start at the first entry. */
export const initialIndex = (choices: Choice[], { reportId, iframeId }: PlateItem): number =>
  Math.max(
    0,
    choices.findIndex(({ value, children }) => !children && value === (reportId ?? iframeId)),
  )
