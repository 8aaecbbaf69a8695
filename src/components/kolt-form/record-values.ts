import type { SubformRowValue } from './types'

/** The values of a record or row, saved or not. */
export type Values = readonly { un: string; sv?: any; rv?: any }[]

export const valueOf = (values: Values, un: string): Values[number] | undefined => values.find((value) => value.un === un)

export const rowsOf = ({ formElements = [] }: { formElements?: Values }, un: string): SubformRowValue[] =>
  valueOf(formElements, un)?.rv?.selectDatas ?? []

/** The id of a saved row, which a server may send as a cell or beside the cells. */
export const idOf = ({ formElements, id }: { formElements: Values; id?: string }): string =>
  String(valueOf(formElements, 'id')?.sv || id || '')
/** The version of a saved row, which a server may also send as a cell or beside the cells. */
export const versionOf = ({ formElements, version }: SubformRowValue): SubformRowValue['version'] =>
  valueOf(formElements, 'version')?.rv ?? version ?? null
