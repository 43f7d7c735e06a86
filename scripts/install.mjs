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

const ask = (...args) =>
  spawnSync('apt-get', args, { stdio: 'inherit', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } })

/** Installs the system's packages of these names, where it may. */
function installFromSystem(...packages) {
  if (process.getuid?.() !== 0 || spawnSync('apt-get', ['--version']).status !== 0) return
  ask('update')
  ask('install', '-y', '--no-install-recommends', ...packages)
}

/** The browser for the tests: `CHROMIUM`, one on the PATH, or the system's package. */
export function findChromium() {
  const found = process.env.CHROMIUM || chromiumOnPath()
  if (found) return found
  // Not every system has the first.
  for (const name of names.slice(0, 2)) {
    installFromSystem(name)
    const installed = chromiumOnPath()
    if (installed) return installed
  }
  console.error(`The tests need Chromium: install the package "${names[0]}", or name a browser in CHROMIUM.`)
  process.exit(1)
}

/** What test/webkit/screen.py needs. */
export function installWebKit() {
  const packages = ['gir1.2-webkit2-4.1', 'python3-gi', 'xvfb']
  const areHere = () => spawnSync('dpkg-query', ['--show', ...packages]).status === 0
  if (areHere()) return
  installFromSystem(...packages)
  if (areHere()) return
  console.error(`This needs Debian's packages ${packages.join(', ')}.`)
  process.exit(1)
}
