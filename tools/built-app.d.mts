/*
 * Types for TypeScript code that starts the built app's server.
 */
import type { ViteDevServer } from 'vite'

export declare const folder: string
export declare function builtApp(): Promise<ViteDevServer>
