// `npm start`: the app with its sandbox, at http://127.0.0.1:5173 (PORT names another port).
import { spawnSync } from 'node:child_process'
import { installPackages, root } from './install.mjs'

installPackages()
const { status } = spawnSync(process.execPath, ['node_modules/vite/bin/vite.js', ...process.argv.slice(2)], {
  cwd: root,
  stdio: 'inherit',
})
process.exit(status ?? 0)
