import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import project from './package.json' with { type: 'json' }
import { checkSettings } from './scripts/check-settings.ts'
import { contentPolicy } from './scripts/content-policy.ts'
import { licences } from './scripts/licences.ts'
import { firstPage } from './scripts/first-page.ts'
import { homeFiles, isIn } from './scripts/home-files.ts'
import { moduleTexts } from './scripts/module-texts.ts'
import { pdfAssets } from './scripts/pdf-assets.ts'
import { olderBrowsers } from './scripts/older-browsers.ts'
import { patientImports } from './scripts/patient-imports.ts'
import { pxToRem } from './scripts/px-to-rem.ts'
import { reportSizes } from './scripts/sizes.ts'

export default defineConfig({
  plugins: [
    vue({
      features: { optionsAPI: false },
      template: { compilerOptions: { isCustomElement: (tag) => tag.startsWith('ion-') } },
    }),
    moduleTexts(),
    pdfAssets(),
    checkSettings(),
    patientImports(),
    firstPage(),
    contentPolicy(),
    licences(),
    reportSizes(),
  ],
  css: { postcss: { plugins: [pxToRem, olderBrowsers] } },
  define: { __APP_VERSION__: JSON.stringify(project.version) },
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  server: { port: 8100 },
  preview: { port: 8100 },
  build: {
    target: 'es2022',
    chunkSizeWarningLimit: 2000,
    rolldownOptions: {
      checks: { bundlerTimings: false },
      treeshake: {
        // Each component file registers only itself, but the package doesn't say that it has no other side
        // effects: without this the first screen would load every component of the framework.
        moduleSideEffects: [
          { test: /@ionic[\\/]core[\\/]components/, sideEffects: false },
          // An import of texts alone doesn't load the code for dates.
          { test: /src[\\/]core[\\/]texts[\\/](index|dates)\.ts$/, sideEffects: false },
        ],
      },
      output: {
        codeSplitting: {
          // On a slow network thirty small files take longer than one that holds more than is needed.
          groups: [
            {
              name: 'vue',
              test: /node_modules[\\/](@vue|vue-router|pinia)[\\/]/,
              tags: ['$initial'],
              priority: 1,
            },
            { name: 'first', tags: ['$initial'] },
            { name: 'home', test: isIn(homeFiles.firstScreen) },
            { name: 'home-posts', test: isIn(homeFiles.posts) },
            { name: 'below-home', test: isIn(homeFiles.below) },
            // Small components of many pages, including the account's; `pages` has the rest.
            {
              name: 'shared',
              test: /[\\/]src[\\/](account|core|icons|ui[\\/](buttons|dates|gestures|inputs|layout|markers|pictures|progress|selects|states|tips|windows)|patterns[\\/](forms|record))[\\/]/,
              minShareCount: 4,
            },
            { name: 'pages', test: /[\\/]src[\\/]/, minShareCount: 4 },
            // The web forms of the phone's functions.
            { name: 'browser', test: /[\\/]@capacitor[\\/][\w-]+[\\/]dist[\\/]esm[\\/]web/ },
          ],
        },
      },
    },
  },
  test: {
    environment: 'happy-dom',
    include: ['src/**/*.test.ts', 'portal/**/*.test.ts'],
    setupFiles: ['src/test-setup.ts'],
    // Generous, as the machine may be busy.
    testTimeout: 60_000,
    // Node.js 25 and later have a storage of their own, which would replace the test page's.
    execArgv: Number.parseInt(process.versions.node) < 25 ? [] : ['--no-experimental-webstorage'],
    restoreMocks: true,
    unstubGlobals: true,
  },
})
