import type { NodeTransform } from '@vue/compiler-core'
import vue from '@vitejs/plugin-vue'
import Components from 'unplugin-vue-components/vite'
import { normalizePath } from 'vite'
import { defineConfig } from 'vitest/config'
import type { TestModule } from 'vitest/node'
import { sandbox } from './sandbox/plugin.ts'
import { settings } from './settings.ts'
import { findComponent, findVant, vantComponents, writeComponentTypes } from './tools/components.mjs'
import { icons } from './build/icons.ts'
import { pages } from './build/pages.ts'
import { codeFiles } from './build/code-files.ts'
import { chunkFileNames, chunkGroups } from './build/chunks.ts'
import { pictures } from './build/pictures.ts'
import { iconFontAsFile } from './build/icon-font.ts'
import { rpxInStyleSheets, rpxInTemplates, sizedClasses } from './build/rpx.ts'

const root = normalizePath(import.meta.dirname)
const { edition } = settings

/** A demo file has the name of the component that it shows: the tag must not mean the file itself. */
const demosShowOthers: NodeTransform = (_, context) => {
  if (context.filename.includes('/demo-page/demos/')) context.selfName = null
}

/** Lists the tests that passed only at the second attempt; Vitest's summary doesn't mention them. */
function listRetriedTests(files: readonly TestModule[]) {
  const retriedTests = files.flatMap((file) => [...file.children.allTests()]).filter((test) => test.diagnostic()?.flaky)
  if (!retriedTests.length) return
  console.log('\nPassed only at the second attempt:')
  for (const test of retriedTests) console.log(`  ${test.module.relativeModuleId}: ${test.fullName}`, test.result().errors?.[0]?.message)
}

export default defineConfig({
  resolve: {
    alias: { '@': `${root}/src`, '@edition': `${root}/src/edition/${edition}.ts` },
    // Its plug-ins contain older copies.
    dedupe: ['@capacitor/core'],
  },
  define: { __EDITION__: JSON.stringify(edition), __SETTINGS__: JSON.stringify(settings) },
  plugins: [
    vue({ template: { compilerOptions: { nodeTransforms: [rpxInTemplates, sizedClasses, demosShowOthers] } } }),
    Components({
      dts: false,
      dirs: [],
      resolvers: [
        (name) => {
          const file = findComponent(name)
          return file && `${root}/${file}`
        },
        findVant,
      ],
    }),
    { name: 'component-types', buildStart: writeComponentTypes },
    {
      name: 'addresses',
      configureServer({ middlewares }) {
        // The path of shared links.
        middlewares.use((request, _, next) => {
          request.url = request.url?.replace(/^\/kolt_mobile\/view\/h5\//, '/')
          next()
        })
      },
    },
    codeFiles(),
    iconFontAsFile(),
    icons(),
    pages(),
    pictures(edition),
    sandbox(),
  ],
  // Bundled in advance, so that opening a page for the first time doesn't reload the app.
  optimizeDeps: {
    entries: ['index.html', 'src/**/*.vue'],
    include: ['vant/es/utils', ...vantComponents().flatMap((name) => [`vant/es/${name}`, `vant/es/${name}/style/index`])],
  },
  // Building for Android writes there, which must not reload the open app.
  server: { watch: { ignored: [`${root}/android/**`] } },
  css: { postcss: { plugins: [rpxInStyleSheets()] } },
  build: {
    target: 'es2022',
    license: { fileName: 'licenses.md' },
    rolldownOptions: {
      output: { codeSplitting: { groups: chunkGroups }, chunkFileNames },
      input: [
        'index.html',
        'hybrid/html/common-action.html',
        'static/html/androidPrivacy.html',
        'static/html/local-page/table/index.html',
        'static/html/local-page/work-process/index.html',
      ],
    },
  },
  test: {
    globalSetup: 'tests/server.ts',
    // Browser tests share one browser and one server. On a busy machine they may be slow, but must not fail.
    maxWorkers: 4,
    // A single slow moment doesn't fail the run, but the tests that it has affected are listed.
    retry: 1,
    reporters: ['default', { onTestRunEnd: listRetriedTests }],
    testTimeout: 120_000,
    expect: { poll: { timeout: 10_000 } },
    hookTimeout: 60_000,
    // Vant imports style sheets.
    server: { deps: { inline: ['vant'] } },
  },
})
