import type { Rule } from '@/corvex-ui/components/d-form/rules'

/** An integer that is at most the value of the row's field `maxField`. */
export const quantityRules = (maxField: string, missing: string, tooMany: string, notWhole: string): Rule[] => [
  { required: true, type: 'number', message: missing },
  { validator: (_, value, row) => Number(value) <= Number(row[maxField]), message: tooMany },
  { type: 'integer', min: 0, message: notWhole },
]
