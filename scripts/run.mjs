import { spawn } from 'node:child_process'
import { root } from './install.mjs'

const { ppid } = process

/** Runs a program to its end, and tells its status; none when it was ended. Whoever ends this one ends it too. */
export function run(program, args, env = process.env) {
  const child = spawn(program, args, { cwd: root, stdio: 'inherit', env })
  for (const signal of ['SIGHUP', 'SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal))
  // npm hands a signal to its shell, which ends without handing it on.
  const isLeft = () => process.env.npm_lifecycle_event && process.ppid !== ppid
  setInterval(() => isLeft() && child.kill(), 500).unref()
  return new Promise((resolve, reject) => child.on('exit', resolve).on('error', reject))
}
