import type { Plugin } from 'vite'

const helper = '\0vite/preload-helper.js'

/** Code that is fetched later goes through `shell/code-files.ts`, which is told all the files that it needs. */
export const codeFiles = (): Plugin => ({
  name: 'code-files',
  apply: 'build',
  enforce: 'pre',
  config: () => ({
    build: {
      modulePreload: {
        polyfill: false,
        resolveDependencies: (file, others, { hostType }) => (hostType === 'js' ? [...new Set([file, ...others])] : others),
      },
    },
  }),
  load: (id) => (id === helper ? `export { withFiles as __vitePreload } from '/src/shell/code-files.ts'` : undefined),
})
