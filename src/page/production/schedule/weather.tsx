/*
 * Fetches the forecast for a day of the schedule and keeps it in the document. The button sends
 * 'fetch-day-weather', which turns the day's location and date into a backend request; its answer
 * comes back as 'weather-received', which stores what is known and warns where the answer falls
 * short. The subscriptions supply the place for the request and the weather to show, and two
 * components show the button and the place with its date.
 */
import type { Day, Id } from '#domain/ids'
import { dayAfter, dayLocation, dayWeather, type Location, storeForecast, type Weather } from '#domain/schedule'
import { defineEvents, defineSubscriptions, event, stable, view } from '#page/core'
import { dayAt, UiKitButton } from '#page/kit'
import type { Answered } from '#page/sync'
import type { Forecast } from '#protocol'
import { dateText } from './board/texts'

declare module '#page/core' {
  interface Events {
    'fetch-day-weather': { dayId: Id }
    'weather-received': { dayId: Id; date: Day } & Answered<Forecast>
  }
  interface Subscriptions {
    /** Where it is shot, if that is on the map. */
    'day-location': (dayId: Id) => Location | undefined
    'day-weather': (dayId: Id) => Weather
  }
}

export const events = defineEvents({
  'fetch-day-weather': ({ read }, { dayId }) => {
    const location = read('day-location', dayId)
    const date = read('day-entry', dayId)?.date
    // Coordinates and a date are both needed for the request; without them the event does nothing.
    if (!location || date === undefined) return undefined
    const { lat, lng } = location
    // The date travels along with the answer, so that the forecast is stored for the date that was
    // asked about, even if the day is moved in the meantime.
    return {
      backendRequests: [
        { request: ['day-forecast', { lat, lng, date }], onSuccess: event('weather-received', { dayId, date }) },
      ],
    }
  },
  'weather-received': ({ db, now, translate }, { dayId, date, response }) => {
    // The day can be deleted while the request is under way; its answer is then dropped.
    if (!db.document?.paragraphs[dayId] || !response) return undefined
    const today = dayAt(now)
    const { date: foundFor, ...sky } = response
    // Compared with undefined and not by truth, since a temperature of 0 is a known value.
    const isKnown = sky.conditions !== undefined || sky.high !== undefined || sky.low !== undefined
    // The second warning needs an answer for another date that is still ahead. Asked on the 1st
    // about the 20th, an answer for the 8th warns; one for the 20th doesn't.
    const text = !isKnown
      ? translate('schedule.no-forecasts', 'No forecast service is set up. Only the sun is known.')
      : foundFor !== date && foundFor > today
        ? translate(
            'schedule.furthest-forecast',
            'No forecast available for that day — showing the furthest one available.',
          )
        : undefined
    // Both can happen at once: the furthest forecast is stored and the warning is shown with it.
    // With nothing known, the document stays as it is.
    return {
      ...(isKnown && { docOps: storeForecast(db.document, dayId, sky, { now, date }) }),
      ...(text && { dispatch: [event('add-toast', { kind: 'warn', text, duration: 5000 })] }),
    }
  },
})

export const subscriptions = defineSubscriptions({
  'day-location': (dayId) =>
    stable((subscribe) => {
      const index = subscribe('schedule-index')
      return index && dayLocation(index, dayId)
    }),
  'day-weather': (dayId) =>
    stable((subscribe) => {
      const document = subscribe('document')
      const index = subscribe('schedule-index')
      return index && document?.paragraphs[dayId] ? dayWeather(document, index, dayId) : {}
    }),
})

/** Asks what the sky will do; where that can't be asked, it says why. */
export const FetchWeather = view<{ id: Id }>('production/fetch-weather', ({ id }, { subscribe, translate }) => {
  const day = subscribe('day-entry', id)
  // The first obstacle wins, in the order in which they can be removed: the right to edit, then a
  // location, then its coordinates.
  const problem = !subscribe('can-edit-topic?')
    ? translate('schedule.weather-no-right', 'You don’t have permission to edit this day.')
    : day?.setId === undefined
      ? translate('schedule.weather-no-set', 'Assign a location to this day before fetching weather data.')
      : !subscribe('day-location', id)
        ? translate(
            'schedule.weather-no-place',
            'The day’s location needs an address with map coordinates before weather can be fetched.',
          )
        : undefined
  return (
    <UiKitButton
      variant="outline"
      size="sm"
      label={translate('schedule.fetch-weather', 'Fetch weather data')}
      disabled={problem !== undefined || day?.date === undefined}
      {...(problem && { tooltip: problem })}
      event={event('fetch-day-weather', { dayId: id })}
    />
  )
})

/** Forecasts reach so far. */
const daysAhead = 7

/** For where and when the sky is asked about. */
export const WeatherPlace = view<{ id: Id }>('production/weather-place', ({ id }, { subscribe, translate }) => {
  const { date, setId } = subscribe('day-entry', id) ?? {}
  const address = setId === undefined ? undefined : subscribe('resource', setId)?.address?.trim()
  const isFar = date !== undefined && date > dayAfter(dayAt(Date.now()), daysAhead)
  // Parts that are missing or blank are filtered out, so no separator stands alone; with none
  // left, no paragraph is shown.
  const parts = [
    address,
    date !== undefined && dateText(date, 'day'),
    isFar && translate('schedule.forecast-reach', 'Daily forecast data available only for the next 8 days'),
  ].filter(Boolean)
  return parts.length > 0 && <p className="tw:col-span-2 tw:text-muted-foreground">{parts.join(' · ')}</p>
})
