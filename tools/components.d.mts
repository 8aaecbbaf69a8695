/**
 * Types for the component lookups that the Vite configuration uses.
 */
export function findComponent(name: string): string | undefined
export function findVant(name: string): { from: string; sideEffects: string } | undefined
export function writeComponentTypes(): void
export function vantComponents(): string[]
