// `npm run bench`: how long the app takes on a slow phone, beside the same work done bare. A word chooses measures:
// npm run bench -- month
import { cpus, loadavg } from 'node:os'
import { findChromium, installPackages } from './install.mjs'

installPackages()
const { openSlowPhone } = await import('../bench/slow_phone.mjs')
const { measuresOn } = await import('../bench/measures.mjs')

/** The mean of the middle half: a median would jump with times that the browser rounds, a mean with every disturbance. */
function typical(times) {
  const quarter = Math.floor(times.length / 4)
  const middle = times.toSorted((one, other) => one - other).slice(quarter, times.length - quarter)
  return middle.reduce((sum, time) => sum + time, 0) / middle.length
}

/** App, bare, app, bare ... for a while; the first rounds only warm up. */
async function compare(run) {
  const times = { app: [], bare: [] }
  const end = Date.now() + 15_000
  for (let round = -2; round < 7 || Date.now() < end; round += 1)
    for (const side of ['app', 'bare']) {
      const time = await run(side, round)
      if (round >= 0) times[side].push(time)
    }
  return { bare: typical(times.bare), app: typical(times.app) }
}

const print = (title, ...cells) => console.log(title.padEnd(52), ...cells.map((cell) => String(cell).padStart(8)))
const verdict = (figure, reach) => (figure > reach ? 'missed' : '')

const phone = await openSlowPhone(findChromium())
try {
  await phone.renew({ expenses: 5000 })
  print('', 'bare', 'app', 'ratio', 'reach')
  for (const [title, reach, run] of measuresOn(phone).filter(([title]) => title.includes(process.argv[2] ?? '')))
    try {
      const { bare, app } = await compare(run)
      const ratio = (app / bare).toFixed(2)
      print(title, `${bare.toFixed()} ms`, `${app.toFixed()} ms`, ratio, reach, verdict(ratio, reach))
    } catch (error) {
      print(title, `can't be measured: ${error.message.split('\n')[0]}`)
    }
  const loaded = (phone.loadedBytes() / 1000).toFixed()
  if (loaded > 0)
    print('Scripts and styles before the first screen', '', `${loaded} KB`, '', '90 KB', verdict(loaded, 90))
  if (loadavg()[0] > cpus().length) console.log('\nThe machine is busy with other things: repeat before you conclude.')
} finally {
  await phone.close()
}
