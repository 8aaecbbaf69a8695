declare module 'virtual:icons/*' {
  const drawings: [names: string, path: string][]
  export default drawings
}
