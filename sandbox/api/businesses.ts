import settings from '../../settings/sandbox.json' with { type: 'json' }
import { caller } from '../access.ts'
import { notFound, ok, unauthenticated } from '../answers.ts'
import type { Call, Requests } from '../call.ts'
import { businesses as known } from '../sample/merchants.ts'

const token = 'business-lookup'

/** Merchants by tax id, from an outside service and from the API itself; and those near a place. */
export const businesses: Requests = {
  'POST /sandbox/businesses/auth': ({ fields }) => {
    const { user, pass } = settings.business_service
    if (fields.username !== user || fields.password !== pass) throw unauthenticated()
    return { token }
  },
  'GET /sandbox/businesses/:country/:cif': ({ headers, params }) => {
    if (headers.authorization !== `Bearer ${token}`) throw unauthenticated()
    const found = params.country?.toLowerCase() === 'es' ? withTaxId(params.cif) : []
    if (found.length === 0) throw notFound()
    return ok(found)
  },

  'GET /api/business/get/:cif': (call) => {
    caller(call)
    return ok(withTaxId(call.params.cif))
  },
  'POST /api/business/geoNear': (call) => {
    caller(call)
    return ok(near(call))
  },
}

const withTaxId = (cif = '') => known().filter((one) => one.cif === cif.toUpperCase())

/** The sample's merchants stand around whoever asks. */
function near({ fields }: Call) {
  const wanted = fields.category_id === undefined ? undefined : Number(fields.category_id)
  return known()
    .filter((one) => wanted === undefined || one.category_id === wanted)
    .map((obj, index) => ({ dis: 42.7 + index * 87.3, obj }))
    .filter((one) => one.dis <= Number(fields.max_distance ?? 1000))
}
