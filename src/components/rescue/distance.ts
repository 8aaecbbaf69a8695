/** To the tenth of a kilometre, halves up; `toFixed` would make 0.1 of 150 metres. */
export const farText = (metres: number | string): string => `${(Math.floor((Number(metres) + 50) / 100) / 10).toFixed(1)}km`
