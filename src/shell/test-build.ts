/** A development, test or benchmark build: scripts can control the app, and any page opens by its address. */
export const isTestBuild = import.meta.env.DEV || import.meta.env.MODE === 'bench'
