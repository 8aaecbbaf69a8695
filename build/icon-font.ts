import type { Plugin } from 'vite'

/** Vant contains its icon font in a style sheet of every page. As a file, it is only loaded where an icon is shown. */
export const iconFontAsFile = (): Plugin => ({
  name: 'icon-font-as-file',
  enforce: 'pre',
  transform(code, id) {
    if (!id.split('?')[0]!.endsWith('vant/es/icon/index.css')) return
    // The second source is on an external server.
    const localCss = code.replace(/,\s*url\(\/\/[^)]*\)\s*format\([^)]*\)/, '')
    if (this.environment.mode !== 'build') return localCss
    return localCss.replace(/url\(["']?data:font\/woff2;[^,]*base64,([^)"']+)["']?\)/, (_, data: string) => {
      const file = this.emitFile({ type: 'asset', name: 'vant-icons.woff2', source: Buffer.from(data, 'base64') })
      return `url(/${this.getFileName(file)})`
    })
  },
})
