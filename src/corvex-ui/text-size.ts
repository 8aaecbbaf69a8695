import { addUnit } from '@/utils/texts'

/** A text size given as a prop; it grows in the large display mode as the sizes of the style sheets do. */
export const textSize = (size: number | string): string => `calc(${addUnit(size)} * (1 + 0.3 * var(--larger)))`
