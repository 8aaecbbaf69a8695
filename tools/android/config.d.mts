export interface PhoneConfig {
  appId: string
  appName: string
  webDir: string
  server: { hostname: string; errorPath: string }
  android: { minWebViewVersion: number }
  plugins: Record<string, Record<string, unknown>>
}

export declare function phoneConfig(build: { server: string; edition: string }): PhoneConfig
