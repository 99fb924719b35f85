import type { FoundAddress, Id } from '#protocol'
import { fetchUntil } from '../fetch-until'
import { logger } from '../log'
import { StartError } from '../refusal'
import type { Workers } from '../workers/workers'

const log = logger('addresses')

/** Where an address is that somebody types. */
export interface Addresses {
  find(query: string, accountId: Id): Promise<FoundAddress[]>
}

/** A search that answers as Photon does, the free one over OpenStreetMap. */
export function addressesFromEnvironment({ VELMORA_ADDRESSES: url }: NodeJS.ProcessEnv): string | undefined {
  if (url && !/^https?:\/\//.test(url))
    throw new StartError('VELMORA_ADDRESSES must begin with "http://" or "https://".')
  return url || undefined
}

/** Towns alone, without any network. */
const ownTowns = (workers: Workers): Addresses => ({
  find: (query, accountId) => workers.run(accountId, 'find-towns', { query }),
})

interface Feature {
  geometry: { coordinates: [lng: number, lat: number] }
  properties: Partial<
    Record<'osm_type' | 'name' | 'housenumber' | 'street' | 'postcode' | 'city' | 'state' | 'country', string>
  > & { osm_id?: number }
}

async function found({ geometry, properties }: Feature): Promise<FoundAddress> {
  const { default: timeZoneAt } = await import('@photostructure/tz-lookup')
  const [lng, lat] = geometry.coordinates
  const { osm_type, osm_id, name, housenumber, street, postcode, city, state, country } = properties
  const parts = [name, [street, housenumber].filter(Boolean).join(' '), [postcode, city].filter(Boolean).join(' ')]
  return {
    description: [...new Set([...parts, state, country].filter(Boolean))].join(', '),
    place: { placeId: `${osm_type ?? ''}${osm_id ?? ''}`, lat, lng, timeZone: timeZoneAt(lat, lng) },
  }
}

/** Every street; while the service is out of reach, towns. */
const service = (url: string, towns: Addresses): Addresses => ({
  async find(query, accountId) {
    const address = new URL(url)
    address.searchParams.set('q', query)
    address.searchParams.set('limit', '8')
    try {
      const response = await fetchUntil(address, { signal: AbortSignal.timeout(5_000) })
      const { features } = (await response.json()) as { features: Feature[] }
      return await Promise.all(features.map(found))
    } catch (error) {
      log.error('the service does not answer', error)
      return towns.find(query, accountId)
    }
  },
})

export const addresses = (url: string | undefined, workers: Workers): Addresses =>
  url === undefined ? ownTowns(workers) : service(url, ownTowns(workers))
