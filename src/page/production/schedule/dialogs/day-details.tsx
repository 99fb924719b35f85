import type { Id } from '#domain/ids'
import { keyText } from '#domain/paths'
import {
  degreeSign,
  degreeSigns,
  durationText,
  entityById,
  type ShootingDay,
  settingsOf,
  type Weather,
} from '#domain/schedule'
import { event, type Translate, view } from '#page/core'
import { formatShortDateTime, timeText, UiDetailsDialog, UiDropdown } from '#page/kit'
import { dateText } from '../board/texts'
import { ReadField } from '../read-field'
import { type Reader, readCount, readDegrees, readText, readTime, readWorkingHours } from '../readers'
import { FetchWeather, WeatherPlace } from '../weather'

const numberText = (value: number | undefined) => String(value ?? '')

interface WeatherLine {
  field: keyof Weather
  label: (translate: Translate, unit: string) => string
  text: (weather: Weather) => string
  read: Reader
  wide?: true
}

const weatherLines: readonly WeatherLine[] = [
  {
    field: 'conditions',
    label: (translate) => translate('schedule.conditions', 'Conditions'),
    text: ({ conditions }) => conditions ?? '',
    read: readText,
    wide: true,
  },
  {
    field: 'low',
    label: (translate, unit) => translate('schedule.low', 'Low (%1)', [unit]),
    text: ({ low }) => numberText(low),
    read: readDegrees,
  },
  {
    field: 'high',
    label: (translate, unit) => translate('schedule.high', 'High (%1)', [unit]),
    text: ({ high }) => numberText(high),
    read: readDegrees,
  },
  {
    field: 'sunrise',
    label: (translate) => translate('schedule.sunrise', 'Sunrise'),
    text: ({ sunrise }) => timeText(sunrise),
    read: readTime,
  },
  {
    field: 'sunset',
    label: (translate) => translate('schedule.sunset', 'Sunset'),
    text: ({ sunset }) => timeText(sunset),
    read: readTime,
  },
]

/** What holds on one shooting day alone. */
export const DayDetails = view<{ id: Id }>('production/day-details', ({ id }, { subscribe, dispatch, translate }) => {
  const document = subscribe('document')
  const day = document && entityById(document, 'schedule/day', id)
  const entry = subscribe('day-entry', id)
  if (!document || !day) return null
  const { dayStart, dayLength } = settingsOf(document, entityById(document, 'schedule/board', entry?.boardId))
  const { callTime = dayStart, crewCall, shots } = day
  const weather = subscribe('day-weather', id)
  const disabled = !subscribe('can-edit-topic?')
  const save = (field: string) => (value: unknown) =>
    dispatch(event('edit-schedule-field', { entityId: id, field, value }))
  const line = (field: keyof ShootingDay, label: string, text: string, read: Reader, placeholder = '') => (
    <ReadField {...{ label, text, read, placeholder, disabled }} autoFocus={field === 'callTime'} save={save(field)} />
  )
  return (
    <UiDetailsDialog
      title={translate('schedule.edit-day', 'Edit day')}
      subtitle={entry?.date !== undefined && dateText(entry.date)}
    >
      <div className="tw:grid tw:grid-cols-2 tw:items-start tw:gap-x-3 tw:gap-y-4">
        {line('callTime', translate('schedule.call-time', 'Call time'), timeText(callTime), readTime)}
        {line('crewCall', translate('schedule.crew-call', 'Crew call'), timeText(crewCall), readTime)}
        {line(
          'dayLength',
          translate('schedule.day-length-field', 'Day length'),
          durationText(day.dayLength ?? dayLength),
          readWorkingHours,
        )}
        {line('shots', translate('schedule.shots', 'Shots'), numberText(shots), readCount, '1')}
        <header className="tw:col-span-2 tw:flex tw:items-center tw:justify-between tw:pt-2">
          <h3 className="tw:mr-auto tw:font-semibold">{translate('schedule.weather', 'Weather')}</h3>
          <FetchWeather id={id} />
          <UiDropdown
            label={degreeSign(document)}
            disabled={disabled}
            items={Object.entries(degreeSigns).map(([unitSystem, label]) => ({
              label,
              radio: true,
              checked: label === degreeSign(document),
              event: event('set-schedule-setting', { setting: 'unitSystem', value: unitSystem }),
            }))}
          />
        </header>
        <WeatherPlace id={id} />
        {weatherLines.map(({ field, label, text, read, wide }) => (
          <ReadField
            key={field}
            {...(wide && { className: 'tw:col-span-2' })}
            label={label(translate, degreeSign(document))}
            text={text(weather)}
            read={read}
            disabled={disabled}
            save={save(keyText(['weather', field]))}
          />
        ))}
      </div>
      {weather.updated !== undefined && (
        <p className="tw:pt-4 tw:text-xs tw:text-faint-foreground">
          {translate('schedule.weather-updated', 'Updated %1', [formatShortDateTime(weather.updated)])}
        </p>
      )}
    </UiDetailsDialog>
  )
})
