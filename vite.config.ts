import { resolve } from 'node:path'
import { defineConfig, type Plugin } from 'vite'
import packageFile from './package.json' with { type: 'json' }
import { sandbox } from './sandbox/server.ts'
import { handlebarsTemplates } from './scripts/handlebars-plugin.ts'
import { iconFont } from './scripts/icon-font.ts'

const settingsFile = process.env.SETTINGS ?? 'settings/sandbox.json'

/** `virtual:settings`: the hosts, clients and accounts of the deployment that is built. */
function deploymentSettings(): Plugin {
  return {
    name: 'deployment-settings',
    enforce: 'pre',
    resolveId: (id) => (id === 'virtual:settings' ? resolve(import.meta.dirname, settingsFile) : undefined),
  }
}

const port = Number(process.env.PORT ?? 5173)

export default defineConfig({
  plugins: [deploymentSettings(), handlebarsTemplates(), iconFont(), sandbox()],
  server: { port, strictPort: true, host: '127.0.0.1' },
  preview: { port, strictPort: true, host: '127.0.0.1' },
  cacheDir: '.cache/vite',
  define: { 'import.meta.env.APP_VERSION': JSON.stringify(packageFile.version) },
  build: {
    target: 'es2022',
    sourcemap: true,
    rolldownOptions: {
      output: {
        codeSplitting: {
          // A start waits for each of these: an old phone opens one file sooner than twenty small ones.
          groups: [
            { name: 'index', tags: ['$initial'], priority: 1 },
            { name: 'home_screen', test: /expenses\/home_screen/ },
            { name: 'login_screen', test: /session\/login_screen/ },
          ],
        },
      },
    },
    outDir: process.env.OUT_DIR ?? 'dist',
    modulePreload: {
      polyfill: false,
      // The lists of what each late file needs would travel before the first screen. That one is waited for: all it
      // needs comes at once.
      resolveDependencies: (file, needed, { hostType }) =>
        hostType === 'html' || /(home|login)_screen/.test(file) ? needed : [],
    },
  },
})
