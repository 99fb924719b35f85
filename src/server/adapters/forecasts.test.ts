import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterEach, expect, test, vi } from 'vitest'
import { forecasts } from './forecasts'

const lisbon = { lat: 38.72, lng: -9.14 }

let service: Server | undefined
afterEach(() => void service?.close())

/** Knows two days. */
async function withService() {
  const asked: URL[] = []
  service = createServer((request, response) => {
    asked.push(new URL(request.url!, 'http://service'))
    const daily = {
      time: ['2026-05-04', '2026-05-05'],
      weather_code: [61, null],
      temperature_2m_max: [17.6, 21],
      temperature_2m_min: [9.2, null],
    }
    response.end(JSON.stringify({ timezone: 'Europe/Lisbon', daily }))
  })
  await new Promise<void>((listening) => service!.listen(0, '127.0.0.1', listening))
  const url = `http://127.0.0.1:${(service.address() as AddressInfo).port}/v1/forecast?apikey=hidden`
  return { asked, find: forecasts(url).find }
}

test('the service that the settings name says what the sky does; the furthest day stands for those behind it', async () => {
  const { asked, find } = await withService()
  const rain = { conditions: 'Light rain', conditionCode: 'cloud-rain', high: 18, low: 9 }
  expect(await find(lisbon, '2026-05-04')).toEqual({ date: '2026-05-04', ...rain })
  expect(await find(lisbon, '2026-07-01')).toEqual({ date: '2026-05-05', high: 21 })
  expect(Object.fromEntries(asked[0]!.searchParams)).toMatchObject({ latitude: '38.72', apikey: 'hidden' })
})

test('a service that is gone is no clear sky', async () => {
  const { find } = await withService()
  vi.spyOn(console, 'error').mockReturnValue()
  service!.close()
  service!.closeAllConnections()
  await expect(find(lisbon, '2026-05-04')).rejects.toMatchObject({ body: { code: 'not-available' } })
})

test('without a service nothing is said', async () =>
  expect(await forecasts(undefined).find(lisbon, '2026-05-04')).toEqual({ date: '2026-05-04' }))
