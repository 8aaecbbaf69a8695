/** The app is being built, tested or measured: it can be driven from outside, and any page opens by its address. */
export const isTrial = import.meta.env.DEV || import.meta.env.MODE === 'bench'
