// `npm start`: the app with its sandbox, at http://localhost:5173 (PORT names another port).
import { execFileSync } from 'node:child_process'
import { installPackages, root } from './install.mjs'

installPackages()
execFileSync(process.execPath, ['node_modules/vite/bin/vite.js', ...process.argv.slice(2)], {
  cwd: root,
  stdio: 'inherit',
})
