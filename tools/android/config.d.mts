/**
 * Gives TypeScript callers the shape of Capacitor's configuration; an empty list from
 * `missingSettings` means that the settings suffice for a build with `phoneConfig`.
 */
export interface PhoneConfig {
  appId: string
  appName: string
  version: { name: string; code: number }
  webDir: string
  server: { hostname: string; errorPath: string }
  android: { minWebViewVersion: number; resolveServiceWorkerRequests: boolean }
  plugins: Record<string, Record<string, unknown>>
}

export declare function phoneConfig(build: { server: string; edition: string }): PhoneConfig
export declare function missingSettings(environment: Record<string, string | undefined>): string[]
