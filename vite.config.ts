import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import project from './package.json' with { type: 'json' }
import { checkSettings } from './scripts/check-settings.ts'
import { contentPolicy } from './scripts/content-policy.ts'
import { licences } from './scripts/licences.ts'
import { belowHome, firstPage, homeParts, homePosts } from './scripts/first-page.ts'
import { scalableLetters } from './scripts/letters.ts'
import { moduleTexts } from './scripts/module-texts.ts'
import { pdfAssets } from './scripts/pdf-assets.ts'
import { olderBrowsers } from './scripts/older-browsers.ts'
import { patientImports } from './scripts/patient-imports.ts'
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
  css: { postcss: { plugins: [scalableLetters, olderBrowsers] } },
  define: { __APP_VERSION__: JSON.stringify(project.version) },
  resolve: { alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) } },
  server: { port: 8100 },
  preview: { port: 8100 },
  build: {
    target: 'es2022',
    manifest: true,
    chunkSizeWarningLimit: 2000,
    rolldownOptions: {
      // How long each plugin took is of no use to whoever packs the app.
      checks: { bundlerTimings: false },
      treeshake: {
        // The package lists no side effects, yet each of its component files registers only itself:
        // without this every component of the framework would travel to the first screen.
        moduleSideEffects: [
          { test: /@ionic[\\/]core[\\/]components/, sideEffects: false },
          // Whoever imports only words from there doesn't bring the dates along.
          { test: /src[\\/]core[\\/]texts[\\/](index|dates)\.ts$/, sideEffects: false },
        ],
      },
      output: {
        codeSplitting: {
          // On a slow network thirty small files take longer than one that holds a little too much.
          groups: [
            {
              name: 'vue',
              test: /node_modules[\\/](@vue|vue-router|pinia)[\\/]/,
              tags: ['$initial'],
              priority: 1,
            },
            { name: 'first', tags: ['$initial'] },
            { name: 'home', test: homeParts },
            { name: 'home-posts', test: homePosts },
            { name: 'below-home', test: belowHome },
            // Small parts of many pages, those of an account among them; `pages` is for the app's own.
            {
              name: 'shared',
              test: /[\\/]src[\\/](account|core|icons|ui[\\/](buttons|dates|gestures|inputs|layout|markers|pictures|progress|selects|states|tips|windows)|patterns[\\/](forms|record))[\\/]/,
              minShareCount: 4,
            },
            { name: 'pages', test: /[\\/]src[\\/]/, minShareCount: 4 },
            // How a browser stands in for the phone.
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
    // A busy machine may take its time; what never comes fails all the same.
    testTimeout: 60_000,
    // Since Node.js 25 its own storage, which has no file here, would take the place of the page's.
    execArgv: Number.parseInt(process.versions.node) < 25 ? [] : ['--no-experimental-webstorage'],
    restoreMocks: true,
    unstubGlobals: true,
  },
})
