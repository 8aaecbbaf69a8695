import type { Plugin } from 'vite'

const helper = '\0vite/preload-helper.js'

/** Loads every `import()` through `shell/code-files.ts`, which gets the list of all files that the import needs. */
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
