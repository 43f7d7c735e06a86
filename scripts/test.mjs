// `npm test`: everything that must hold before a change lands. Arguments choose test files.
import { spawnSync } from 'node:child_process'
import { findChromium, installPackages, root } from './install.mjs'

installPackages()
const env = { ...process.env, CHROMIUM: findChromium() }

function run(title, ...command) {
  console.log(`\n== ${title}`)
  const { status } = spawnSync('npx', ['--no-install', ...command], { cwd: root, stdio: 'inherit', env })
  if (status !== 0) process.exit(status ?? 1)
}

const files = process.argv.slice(2)
if (files.length === 0) {
  run('Format, lint, layers, cycles', 'biome', 'check', '--error-on-warnings', '.')
  run('Types', 'tsc', '-p', '.')
  run('Types of the frame alone', 'tsc', '-p', 'tsconfig.frame.json')
  run('Tests beside the code', 'vitest', 'run', '--project', 'logic', '--project', 'page')
  run('Journeys through the built app', 'vitest', 'run', '--project', 'journeys')
} else {
  run('Tests', 'vitest', 'run', ...files)
}
