const backgrounds = ['#7fb2e5', '#8fc7a5', '#e8b873', '#d98f8f', '#a99bd6']

/** A sample picture of any size, coloured by `index`. A data URL: nothing is loaded. */
export const picture = (width: number, height: number, index = 0): string =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}"><rect width="100%" height="100%" fill="${backgrounds[index % backgrounds.length]}"/>` +
      `<circle cx="76%" cy="26%" r="${height / 9}" fill="white" fill-opacity=".7"/><path d="M0 ${height}L${width * 0.35} ${height * 0.45}L${width * 0.6} ${height * 0.75}L${width * 0.78} ${height * 0.58}L${width} ${height}z" fill="white" fill-opacity=".45"/></svg>`,
  )}`
