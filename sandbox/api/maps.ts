/*
 * Works out distances and map pictures between two cities. The distance and thumbnail requests
 * share `ends`, which checks the service token and finds a city in each address. The thumbnail
 * answers only with a path; the picture is drawn when a logged-in user requests it.
 */
import { caller } from '../access.ts'
import { invalid, message } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { routeMap } from '../receipts/route_map.ts'
import { cityIn, roadBetween } from '../sample/cities.ts'
import { checkServiceToken } from './service_tokens.ts'

const kilometresInMile = 1.609344

/** Distances by road and a picture of the way; the map knows cities, not streets. */
export const maps: Requests = {
  'POST /sandbox/extraction/:region/dextano/maps/distance': (call) => {
    const [from, to] = ends(call)
    const isInMiles = call.fields.units === 'miles'
    const kilometres = roadBetween(from, to)
    // Miles are rounded to one decimal: 100 km gives 62.137, then 621 after multiplying and
    // rounding, and 62.1 at the end.
    const value = isInMiles ? Math.round((kilometres / kilometresInMile) * 10) / 10 : kilometres
    return { distance: { value, unit: isInMiles ? 'mi' : 'km' } }
  },
  'POST /sandbox/extraction/:region/dextano/maps/thumb': (call) => ({
    resource: `/api/maps/${ends(call).join('-')}.png`,
  }),
  'GET /api/maps/:name': (call) => {
    caller(call)
    return new Response(new Uint8Array(routeMap(call.params.name ?? '')), { headers: { 'content-type': 'image/png' } })
  },
}

function ends(call: Call): [string, string] {
  checkServiceToken(call, 'reading')
  const [from, to] = [cityIn(call.fields.origin), cityIn(call.fields.destination)]
  // Only one field is named; if neither city is found, it is the origin.
  if (!from || !to) throw invalid({ [from ? 'destination' : 'origin']: [message.wrong] })
  return [from, to]
}
