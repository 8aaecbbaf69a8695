export type ChartPosition = readonly [x: number, y: number]

/** A single point becomes a dot. */
export const polyline = (points: ChartPosition[]): string => points.map(([x, y], i) => (i ? `L${x} ${y}` : `M${x} ${y}h.001`)).join('')

/** A smooth line that never rises above or falls below its points. */
export function curve(points: ChartPosition[]): string {
  const slopes = points.slice(1).map(([x, y], i) => (y - points[i]![1]) / (x - points[i]![0]))
  const slopeAt = (i: number): number => {
    const before = slopes[i - 1] ?? slopes[i]!
    const after = slopes[i] ?? before
    return before * after > 0 ? 2 / (1 / before + 1 / after) : 0
  }
  return points
    .map(([x, y], i) => {
      if (!i) return `M${x} ${y}h.001`
      const [fromX, fromY] = points[i - 1]!
      const third = (x - fromX) / 3
      return `C${fromX + third} ${fromY + slopeAt(i - 1) * third} ${x - third} ${y - slopeAt(i) * third} ${x} ${y}`
    })
    .join('')
}
