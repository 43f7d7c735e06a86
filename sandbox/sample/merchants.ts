/** Where the sample's people spend money: by category, with the usual price and the rate of the tax. */
export interface Merchant {
  name: string
  /**
   * Empty for the foreign merchants.
   */
  cif: string
  /** Lowest and highest bill. */
  price: [number, number]
  /**
   * A percentage; 0 where no tax is counted.
   */
  tax: number
}

/** A Spanish tax id with its check digit. */
function taxId(letter: string, number: string): string {
  // The number comes as a string because some begin with 0, which a numeric type would drop.
  const digits = [...number].map(Number)
  // Digits at odd indexes count as they are; those at even indexes are doubled and the digits of
  // the result added, so 7 gives 14 and then 5. For 4630127 the doubled ones give 8 + 6 + 2 + 5 =
  // 21 and the others 6 + 0 + 2 = 8, in all 29.
  const sum = digits.reduce((total, digit, index) => {
    if (index % 2 === 1) return total + digit
    return total + Math.floor((digit * 2) / 10) + ((digit * 2) % 10)
  }, 0)
  // The check digit fills the sum up to the next ten: 29 gives 1, hence B46301271. The outer
  // modulo is for sums that are already a multiple of ten, such as the 30 of 4655910, where 10 has
  // to become 0.
  return letter + number + ((10 - (sum % 10)) % 10)
}

/**
 * Takes seven digits per name and adds letter and check digit itself. The merchants of one call
 * share the same `price` array, so changing it on one would change it for all of them.
 */
const places = (tax: number, price: [number, number], names: Record<string, string>): Merchant[] =>
  Object.entries(names).map(([name, number]) => ({ name, cif: taxId('B', number), price, tax }))

export const breakfasts = places(10, [2.6, 7.4], {
  'Horno San Blas': '4630127',
  'Cafetería Alameda': '9714408',
  'Granja Azul': '4655910',
  'Café del Andén': '8720316',
})

export const lunches = places(10, [11.5, 24], {
  'Casa Roque': '4612984',
  'Arrocería El Varadero': '9700235',
  'Taberna La Lonja': '4698027',
  'Mesón del Puerto': '0341176',
  'Bar Los Tilos': '2850943',
  'El Rincón de Amparo': '9781460',
})

export const dinners = places(10, [18, 42], {
  'Asador Iturri': '4850217',
  'Restaurante Aljibe': '4137605',
  'Bodega Santa Cruz': '5042318',
  'La Mesa de Nora': '6513092',
})

export const carParks = places(21, [2.2, 19.8], {
  'Parking Plaza Mayor': '4627735',
  'Aparcamientos Turia': '9702816',
  'Parking Estación Sur': '2811904',
})

export const tolls = places(21, [3.1, 14.6], { 'Autopista del Azahar': '4601182', 'Autovías del Ebro': '5030471' })

export const trains = places(10, [24, 89], { 'Ferrocarriles Levante': '2890116' })
export const taxis = places(10, [6.5, 31], { 'Radio Taxi Ciudad': '4614470', 'Taxi Aeropuerto': '2843308' })
export const flights = places(10, [68, 244], { 'Aerolínea Sirena': '0700291' })
export const buses = places(10, [1.5, 16], { 'Autobuses La Marina': '0310852' })

export const hotels = places(10, [62, 128], {
  'Hotel Puerta del Mar': '0360914',
  'Hostal Las Claras': '4710368',
  'Hotel Gran Vía 12': '2866701',
  'Apartamentos Ribera': '4851109',
})

export const fuel = places(21, [38, 82], { 'Estación de servicio La Safor': '4641520', 'Gasolinera Norte': '9733087' })

export const rentals = places(21, [44, 176], { 'Alquiler de coches Rumbo': '0729340' })

export const stationers = places(21, [4.2, 96], { 'Papelería Cervantes': '4617603', 'Ofimática Delta': '9741125' })

export const phones = places(21, [19.9, 34.5], { 'Telefonía Nexo': '8416027' })

export const courses = places(21, [90, 340], { 'Centro de Formación Técnica': '4660814' })

export const couriers = places(21, [5.4, 28], { 'Mensajería Veloz': '4622091' })

export const subscriptions = places(21, [9.9, 49], { 'Planos en Línea': '6720418' })

/** Without a Spanish tax id, and in their own currency. */
const foreign = (tax: number, price: [number, number], ...names: string[]): Merchant[] =>
  names.map((name) => ({ name, cif: '', price, tax }))

/**
 * Must keep the same keys as `french`, since `habitsAt` in homes.ts takes either of them.
 */
export const british = {
  meals: foreign(20, [7, 26], 'The Copper Kettle', 'Lantern Fish Bar', 'Baxter & Rye'),
  hotels: foreign(20, [88, 145], 'Quayside Hotel'),
  taxis: foreign(0, [8, 27], 'City Cabs'),
  trains: foreign(0, [18, 74], 'Severn Railways'),
}

export const american = {
  meals: foreign(0, [14, 48], 'Maple Street Diner'),
  hotels: foreign(0, [119, 210], 'Lakefront Inn'),
  taxis: foreign(0, [12, 40], 'Airport Shuttle'),
}

/**
 * The figures look high beside the others because they are in the local currency; the trip to
 * Guadalajara uses MXN.
 */
export const mexican = {
  meals: foreign(0, [160, 620], 'Fonda Doña Lupe'),
  hotels: foreign(0, [1450, 2600], 'Hotel Jacarandas'),
  taxis: foreign(0, [90, 380], 'Sitio 300 Taxis'),
}

/**
 * Its shape is the parameter type of `habitsAt`, so a key added here is also demanded of
 * `british`.
 */
export const french = {
  meals: foreign(10, [9, 31], 'Bistrot des Halles', 'Brasserie du Pont', 'Chez Odile'),
  hotels: foreign(10, [74, 132], 'Hôtel du Quai'),
  taxis: foreign(10, [9, 34], 'Taxis du Rhône'),
  trains: foreign(10, [22, 96], 'Rail Méridional'),
}

/**
 * Handed out in turn within each category of `businesses`, so addresses repeat after four
 * merchants.
 */
const streets = ['Calle Mayor, 12', 'Avenida del Puerto, 87', 'Plaza de la Reina, 3', 'Calle Colón, 41']

/** The merchants as a business lookup knows them. */
export function businesses() {
  // These categories are broader than those of the habits in homes.ts: taxis are 142 there, but
  // share 4 here with trains, buses and rentals. Foreign merchants are left out, as they have no
  // tax id to look up.
  const kinds: [number, Merchant[]][] = [
    [0, [...stationers, ...couriers, ...courses, ...phones, ...subscriptions]],
    [1, [...breakfasts, ...lunches, ...dinners]],
    [2, carParks],
    [3, tolls],
    [4, [...taxis, ...trains, ...buses, ...rentals]],
    [5, hotels],
    [6, fuel],
  ]
  // The index starts again with each category. In category 1 the four breakfast places use up the
  // streets, so Casa Roque, at index 4, is back at "Calle Mayor, 12". Postal code and city are the
  // same for all, wherever the name may point.
  return kinds.flatMap(([category_id, merchants]) =>
    merchants.map(({ name, cif }, index) => ({
      business_name: name,
      cif,
      category_id,
      fiscal_address: streets[index % streets.length],
      postal_code: '46001',
      city: 'Valencia',
    })),
  )
}
