// `npm test`: everything that must hold before a change lands. Arguments choose test files.
import { findChromium, installPackages } from './install.mjs'
import { run } from './run.mjs'

installPackages()
const env = { ...process.env, CHROMIUM: findChromium() }

async function check(title, program, ...args) {
  console.log(`\n== ${title}`)
  const status = await run(`node_modules/.bin/${program}`, args, env)
  if (status !== 0) process.exit(status ?? 1)
}

const files = process.argv.slice(2)
if (files.length === 0) {
  await check('Format, lint, layers, cycles', 'biome', 'check', '--error-on-warnings', '.')
  await check('Types', 'tsc', '-p', '.')
  await check('Types of the frame alone', 'tsc', '-p', 'tsconfig.frame.json')
  await check('Tests beside the code', 'vitest', 'run', '--project', 'logic', '--project', 'page')
  await check('Journeys through the built app', 'vitest', 'run', '--project', 'journeys', '--project', 'phones')
} else {
  await check('Tests', 'vitest', 'run', ...files)
}
