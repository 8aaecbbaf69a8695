import type { Rule } from '@/corvex-ui/components/d-form/rules'

/** An integer that is at most the value of the row's field `maxField`, or 0 if that is negative. */
export const quantityRules = (maxField: string, missing: string, tooMany: string, notWhole: string): Rule[] => [
  { required: true, type: 'number', message: missing },
  { validator: (_, value, row) => Number(value) <= Math.max(0, Number(row[maxField])), message: tooMany },
  { type: 'integer', min: 0, message: notWhole },
]

/** For a list of rows: no quantity exceeds the remaining one, which is negative if too much was delivered. 0 is always valid. */
export const remainderRule = (field: string, maxField: string, tooMany: string): Rule => ({
  validator: (_, rows: Record<string, unknown>[]) => !rows.some((row) => Number(row[field]) > Math.max(0, Number(row[maxField]))),
  message: tooMany,
})
