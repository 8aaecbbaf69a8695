/*
 * Gives TypeScript callers the type of the helper that measures loaded code.
 */
import type { Page } from 'playwright-core'

export function loadedUntil(run: { page: Page; address: string; folder: string }, path: string, text: string): Promise<number>
