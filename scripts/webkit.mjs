// `npm run webkit`: the journeys in the engine of iPhones. Arguments choose test files.
import { findChromium, installPackages, installWebKit } from './install.mjs'
import { run } from './run.mjs'

installPackages()
installWebKit()
// Receipts are photographed in Chromium there, too.
const env = { ...process.env, CHROMIUM: findChromium(), WEBKIT: 'yes' }
const projects = ['--project', 'journeys', '--project', 'phones']
process.exit((await run('node_modules/.bin/vitest', ['run', ...projects, ...process.argv.slice(2)], env)) ?? 1)
