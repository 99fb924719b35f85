import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, test } from 'vitest'
import { Workers } from '../workers/workers'
import { addresses } from './addresses'

test('streets come from the service that the settings name, towns where it does not answer', async () => {
  let asked = ''
  const server = createServer((request, response) => {
    asked = request.url ?? ''
    const properties = {
      osm_type: 'W',
      osm_id: 7,
      housenumber: '12',
      street: 'Cais',
      city: 'Aveiro',
      country: 'Portugal',
    }
    const feature = { type: 'Feature', geometry: { type: 'Point', coordinates: [-8.65, 40.64] }, properties }
    response.end(JSON.stringify({ type: 'FeatureCollection', features: [feature] }))
  })
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
  const workers = new Workers()
  const { find } = addresses(`http://127.0.0.1:${(server.address() as AddressInfo).port}/api`, workers)
  expect(await find('cais 12', 'mara')).toEqual([
    {
      description: 'Cais 12, Aveiro, Portugal',
      place: { placeId: 'W7', lat: 40.64, lng: -8.65, timeZone: 'Europe/Lisbon' },
    },
  ])
  expect(asked).toBe('/api?q=cais+12&limit=8')
  await new Promise((closed) => server.close(closed))
  expect(await find('Aveiro', 'mara')).toMatchObject([{ description: 'Aveiro, Portugal' }])
  await workers.close()
})
