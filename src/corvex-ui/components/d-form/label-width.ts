import { addUnit } from '@/utils/texts'

/** Labels are larger in the large-text mode, and so is their column. */
export const scaledLabelWidth = (width: number | string): string =>
  width === 'auto' ? width : `calc(${addUnit(width)} * (1 + 0.35 * var(--larger)))`
