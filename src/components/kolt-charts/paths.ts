export type Place = readonly [x: number, y: number]

/** A single point becomes a dot. */
export const polyline = (places: Place[]): string => places.map(([x, y], i) => (i ? `L${x} ${y}` : `M${x} ${y}h.001`)).join('')

/** A smooth line that never rises above or falls below its points. */
export function curve(places: Place[]): string {
  const slopes = places.slice(1).map(([x, y], i) => (y - places[i]![1]) / (x - places[i]![0]))
  const leaning = (i: number): number => {
    const before = slopes[i - 1] ?? slopes[i]!
    const after = slopes[i] ?? before
    return before * after > 0 ? 2 / (1 / before + 1 / after) : 0
  }
  return places
    .map(([x, y], i) => {
      if (!i) return `M${x} ${y}h.001`
      const [fromX, fromY] = places[i - 1]!
      const third = (x - fromX) / 3
      return `C${fromX + third} ${fromY + leaning(i - 1) * third} ${x - third} ${y - leaning(i) * third} ${x} ${y}`
    })
    .join('')
}
