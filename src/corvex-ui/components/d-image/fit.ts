import type { CSSProperties } from 'vue'

const objectFits: Record<string, CSSProperties['objectFit']> = { scaleToFill: 'fill', aspectFit: 'contain', aspectFill: 'cover' }

/** How a picture fits into its box. With "widthFix" and "heightFix", the picture decides the other side. */
export function fitStyle(mode: string): CSSProperties {
  if (mode === 'widthFix') return { width: '100%', height: 'auto' }
  if (mode === 'heightFix') return { width: 'auto', height: '100%' }
  return { width: '100%', height: '100%', objectFit: objectFits[mode] ?? 'fill' }
}
