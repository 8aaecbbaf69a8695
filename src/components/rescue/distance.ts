/** Rounded half up to tenths of a kilometre; `toFixed` would turn 150 metres into 0.1. */
export const farText = (metres: number | string): string => `${(Math.floor((Number(metres) + 50) / 100) / 10).toFixed(1)}km`
