import { resolve } from 'node:path'
import { defineConfig, type Plugin } from 'vite'
import packageFile from './package.json' with { type: 'json' }
import { sandbox } from './sandbox/server.ts'
import { handlebarsTemplates } from './scripts/handlebars-plugin.ts'
import { iconFont } from './scripts/icon-font.ts'
import { sourceMapsApart } from './scripts/source-maps.ts'

const { version, oldestPhone } = packageFile

const settingsFile = process.env.SETTINGS ?? 'settings/sandbox.json'

/** `virtual:settings`: the hosts, clients and accounts of the deployment that is built. */
function deploymentSettings(): Plugin {
  return {
    name: 'deployment-settings',
    enforce: 'pre',
    resolveId: (id) => (id === 'virtual:settings' ? resolve(import.meta.dirname, settingsFile) : undefined),
  }
}

/** The folder that a file lies in; texts of law and workers stay files of their own. */
const nameOfFeature = (file: string): string | null =>
  file.match(/src\/(\w+)\/(?!.*(legal|worker|harness))/)?.[1] ?? null

const port = Number(process.env.PORT ?? 5173)

export default defineConfig({
  plugins: [deploymentSettings(), handlebarsTemplates(), iconFont(), sourceMapsApart(), sandbox()],
  server: { port, strictPort: true, host: '127.0.0.1' },
  preview: { port, strictPort: true, host: '127.0.0.1' },
  cacheDir: '.cache/vite',
  define: { 'import.meta.env.APP_VERSION': JSON.stringify(version) },
  build: {
    // For styles too: what an older phone doesn't know of them is written as it does.
    target: [`chrome${oldestPhone.webView}`, `ios${oldestPhone.ios}`],
    sourcemap: 'hidden',
    rolldownOptions: {
      // The phone's shell brings plugins of its own along: those that the app uses it registers itself.
      treeshake: { manualPureFunctions: ['registerPlugin'] },
      output: {
        codeSplitting: {
          // An old phone opens one file sooner than twenty small ones, and a slow line waits for nothing that it has no use
          // for. What a group's files import comes with them, unless a group before has it.
          groups: [
            // What each start waits for.
            { name: 'index', tags: ['$initial'], priority: 1 },
            { name: 'home_screen', test: /expenses\/lists\/home_screen/ },
            { name: 'login_screen', test: /session\/login\/login_screen/ },
            // What follows the first screen: the features' tables, and the menu.
            {
              name: 'features',
              test: /src\/(features\.ts|navigation\/draw_side_menu|notifications\/badge|session\/help_menu)/,
            },
            // What the first tap waits for: all that features share, and the form of an expense; with it comes what else
            // each start does.
            {
              name: 'shared',
              test: /src\/(\w+\/shared\.ts|ui\/(styles|helpers)\/late|vistas\/all|expenses\/(form\/detail_screen|sending\/left_over)|notifications\/(exchange|banners))/,
            },
            { name: 'phone', test: /@capacitor\/core|capacitor-secure-storage|platform\/second_copy/ },
            // The rest of the frame, and of each feature.
            { name: 'frame', test: /src\/(platform|core|ui|navigation|lifecycle)\/|lodash-es|dayjs\/plugin/ },
            { name: nameOfFeature, debugName: 'feature' },
          ],
        },
      },
    },
    outDir: process.env.OUT_DIR ?? 'dist',
    modulePreload: { polyfill: false },
  },
})
