/** Where the map service finds a place: longitude and latitude. */
const cities: Record<string, [longitude: number, latitude: number]> = {
  Albacete: [-1.86, 38.99],
  Alcoy: [-0.47, 38.7],
  Alicante: [-0.48, 38.35],
  Barcelona: [2.17, 41.39],
  Bilbao: [-2.93, 43.26],
  Bristol: [-2.59, 51.45],
  Bath: [-2.36, 51.38],
  Cardiff: [-3.18, 51.48],
  Castellón: [-0.04, 39.99],
  Gandía: [-0.18, 38.97],
  London: [-0.13, 51.51],
  Lyon: [4.84, 45.76],
  Madrid: [-3.7, 40.42],
  Málaga: [-4.42, 36.72],
  Murcia: [-1.13, 37.99],
  Paris: [2.35, 48.86],
  Requena: [-1.1, 39.49],
  Sagunto: [-0.27, 39.68],
  Sevilla: [-5.98, 37.39],
  Teruel: [-1.11, 40.34],
  Valencia: [-0.38, 39.47],
  Vienne: [4.87, 45.53],
  Vitoria: [-2.67, 42.85],
  Zaragoza: [-0.89, 41.65],
}

const plain = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase()

/** The city that an address names, in whatever spelling; nothing for one that the map doesn't know. */
export const cityIn = (address: string) => Object.keys(cities).find((city) => plain(address).includes(plain(city)))

/** By road, in kilometres: a quarter longer than a bird's way. */
export function roadBetween(from: string, to: string): number {
  const [a, b] = [cities[from]!, cities[to]!]
  const radians = (degrees: number) => (degrees * Math.PI) / 180
  const [north, east] = [radians(b[1] - a[1]), radians(b[0] - a[0])]
  const half = Math.sin(north / 2) ** 2 + Math.cos(radians(a[1])) * Math.cos(radians(b[1])) * Math.sin(east / 2) ** 2
  return Math.round(6371 * 2 * Math.asin(Math.sqrt(half)) * 12.5) / 10
}
