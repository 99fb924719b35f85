import type { Day } from '#domain/ids'
import type { Forecast } from '#protocol'
import { fetchUntil } from '../fetch-until'
import { logger } from '../log'
import { Refusal, StartError } from '../refusal'

const log = logger('forecasts')

interface Spot {
  lat: number
  lng: number
}

/** What the sky will do over a place. */
export interface Forecasts {
  /** For the furthest day there is, where the date is out of reach. */
  find(spot: Spot, date: Day): Promise<Forecast>
}

/** A service that answers as Open-Meteo does. */
export function forecastsFromEnvironment({ VELMORA_FORECASTS: url }: NodeJS.ProcessEnv): string | undefined {
  if (url && !/^https?:\/\//.test(url))
    throw new StartError('VELMORA_FORECASTS must begin with "http://" or "https://".')
  return url || undefined
}

/** What the codes of the World Meteorological Organization mean, and the sign for it. */
const skies: Readonly<Record<number, readonly [conditions: string, sign: string]>> = {
  0: ['Clear sky', 'sun'],
  1: ['Mainly clear', 'sun'],
  2: ['Partly cloudy', 'cloud-sun'],
  3: ['Overcast', 'cloud'],
  45: ['Fog', 'cloud-fog'],
  48: ['Freezing fog', 'cloud-fog'],
  51: ['Light drizzle', 'cloud-rain'],
  53: ['Drizzle', 'cloud-rain'],
  55: ['Dense drizzle', 'cloud-rain'],
  56: ['Light freezing drizzle', 'cloud-rain'],
  57: ['Freezing drizzle', 'cloud-rain'],
  61: ['Light rain', 'cloud-rain'],
  63: ['Rain', 'cloud-rain'],
  65: ['Heavy rain', 'cloud-rain'],
  66: ['Light freezing rain', 'cloud-rain'],
  67: ['Freezing rain', 'cloud-rain'],
  71: ['Light snow', 'cloud-snow'],
  73: ['Snow', 'cloud-snow'],
  75: ['Heavy snow', 'cloud-snow'],
  77: ['Snow grains', 'cloud-snow'],
  80: ['Light rain showers', 'cloud-rain'],
  81: ['Rain showers', 'cloud-rain'],
  82: ['Violent rain showers', 'cloud-rain'],
  85: ['Light snow showers', 'cloud-snow'],
  86: ['Snow showers', 'cloud-snow'],
  95: ['Thunderstorm', 'cloud-lightning'],
  96: ['Thunderstorm with hail', 'cloud-lightning'],
  99: ['Thunderstorm with heavy hail', 'cloud-lightning'],
}

interface Daily {
  time: Day[]
  weather_code: (number | null)[]
  temperature_2m_max: (number | null)[]
  temperature_2m_min: (number | null)[]
}

const service = (url: string): Forecasts => ({
  async find(spot, date) {
    const address = new URL(url)
    const question = {
      latitude: String(spot.lat),
      longitude: String(spot.lng),
      daily: 'weather_code,temperature_2m_max,temperature_2m_min',
      forecast_days: '8',
      timezone: 'auto',
    }
    for (const [name, value] of Object.entries(question)) address.searchParams.set(name, value)
    try {
      const response = await fetchUntil(address, { signal: AbortSignal.timeout(10_000) })
      const { daily } = (await response.json()) as { daily: Daily }
      const index = Math.max(
        0,
        daily.time.findLastIndex((day) => day <= date),
      )
      const [conditions, conditionCode] = skies[daily.weather_code[index] ?? -1] ?? []
      const [high, low] = [daily.temperature_2m_max[index] ?? undefined, daily.temperature_2m_min[index] ?? undefined]
      return {
        date: daily.time[index]!,
        ...(conditions && { conditions }),
        ...(conditionCode && { conditionCode }),
        ...(high !== undefined && { high: Math.round(high) }),
        ...(low !== undefined && { low: Math.round(low) }),
      }
    } catch (error) {
      log.error('the service does not answer', error)
      throw new Refusal('not-available', 'The forecast is out of reach. Please try again in a few minutes.')
    }
  },
})

/** Without a service nobody knows. */
export const forecasts = (url: string | undefined): Forecasts =>
  url === undefined ? { find: async (_spot, date) => ({ date }) } : service(url)
