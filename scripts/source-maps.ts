import { mkdirSync, readdirSync, renameSync } from 'node:fs'
import { basename, join } from 'node:path'
import type { Plugin } from 'vite'

/**
 * Moves the source maps out of the built app, whose files travel to phones: they hold the whole source. Those of earlier
 * builds stay, so that `npm run stack` can read what phones with any version report.
 */
export const sourceMapsApart = (): Plugin => ({
  name: 'source-maps-apart',
  writeBundle({ dir = '' }) {
    const maps = readdirSync(dir, { recursive: true, encoding: 'utf8' }).filter((path) => path.endsWith('.map'))
    if (maps.length > 0) mkdirSync(`${dir}-maps`, { recursive: true })
    for (const map of maps) renameSync(join(dir, map), join(`${dir}-maps`, basename(map)))
  },
})
