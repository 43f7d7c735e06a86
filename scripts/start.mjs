// `npm start`: the app with its sandbox, at http://127.0.0.1:5173 (PORT names another port).
import { installPackages } from './install.mjs'
import { run } from './run.mjs'

installPackages()
process.exit((await run(process.execPath, ['node_modules/vite/bin/vite.js', ...process.argv.slice(2)])) ?? 0)
