// Installs what the project needs, and only when it isn't there. Uses Node.js alone.
import { execFileSync, spawnSync } from 'node:child_process'
import { accessSync, constants, existsSync, readFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'

export const root = join(import.meta.dirname, '..')

const lockedPackages = (file) => {
  const path = join(root, file)
  return existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')).packages : {}
}

/** Windows starts npm only through a shell. */
export const npm = (args, options) => execFileSync('npm', args, { ...options, shell: process.platform === 'win32' })

/** Runs `npm ci` when what is installed differs from the lock file: in npm's notes, or because a folder is gone. */
export function installPackages() {
  const wanted = lockedPackages('package-lock.json')
  const installed = lockedPackages('node_modules/.package-lock.json')
  const differs = Object.entries(wanted).some(
    ([path, { version, optional }]) =>
      path && (installed[path] ? installed[path].version !== version || !existsSync(join(root, path)) : !optional),
  )
  if (differs) npm(['ci', '--no-audit', '--no-fund'], { cwd: root, stdio: 'inherit' })
}

/** The first has no windows of its own, which leaves the machine a fifth more time. */
const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

function chromiumOnPath() {
  for (const folder of (process.env.PATH ?? '').split(delimiter))
    for (const name of names) {
      try {
        accessSync(join(folder, name), constants.X_OK)
        return join(folder, name)
      } catch {}
    }
}

/** The browser for the tests: `CHROMIUM`, one on the PATH, or the system's package. */
export function findChromium() {
  const found = process.env.CHROMIUM || chromiumOnPath()
  if (found) return found
  if (process.getuid?.() === 0 && spawnSync('apt-get', ['--version']).status === 0) {
    const options = { stdio: 'inherit', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
    spawnSync('apt-get', ['update'], options)
    // Not every system has the first.
    for (const name of names.slice(0, 2)) {
      spawnSync('apt-get', ['install', '-y', '--no-install-recommends', name], options)
      const installed = chromiumOnPath()
      if (installed) return installed
    }
  }
  console.error(`The tests need Chromium: install the package "${names[0]}", or name a browser in CHROMIUM.`)
  process.exit(1)
}
