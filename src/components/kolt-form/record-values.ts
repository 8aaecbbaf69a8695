import type { SubformRowValue } from './types'

/** The values of a record or of a row, stored or on their way. */
export type Values = readonly { un: string; sv?: any; rv?: any }[]

export const valueOf = (values: Values, un: string): Values[number] | undefined => values.find((value) => value.un === un)

export const rowsOf = ({ formElements = [] }: { formElements?: Values }, un: string): SubformRowValue[] =>
  valueOf(formElements, un)?.rv?.selectDatas ?? []

/** The id of a stored row: a server may write it among the cells, or beside them. */
export const idOf = ({ formElements, id }: { formElements: Values; id?: string }): string =>
  String(valueOf(formElements, 'id')?.sv || id || '')
/** The same holds for its version. */
export const versionOf = ({ formElements, version }: SubformRowValue): SubformRowValue['version'] =>
  valueOf(formElements, 'version')?.rv ?? version ?? null
