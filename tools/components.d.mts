export function findComponent(name: string): string | undefined
export function writeComponentTypes(): void
export function vantComponents(): string[]
