import { addUnit } from '@/utils/texts'

/** A text size given as a prop. Grows in the large-text mode, like sizes in style sheets. */
export const textSize = (size: number | string): string => `calc(${addUnit(size)} * (1 + 0.3 * var(--larger)))`
