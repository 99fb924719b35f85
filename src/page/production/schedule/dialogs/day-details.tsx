/*
 * Shows the dialog in which the times, the shots and the weather of one day are typed. Each field
 * joins a text to show with a typedField, which pairs the name of what is edited with a reader for
 * the typed text and, given dispatch and the day's id, supplies the remaining props. The weather
 * fields come from a table, as they differ only in label, text, reader and width. Call time and
 * day length show the value from the board's settings when the day has none of its own.
 */
import type { Id } from '#domain/ids'
import { degreeSign, degreeSigns, durationText, entityById, settingsOf, type Weather } from '#domain/schedule'
import { event, type Translate, view } from '#page/core'
import { formatShortDateTime, timeText, UiDetailsDialog, UiDropdown } from '#page/kit'
import { dateText } from '../board/texts'
import { ReadField } from '../read-field'
import { readCount, readDegrees, readText, readTime, readWorkingHours } from '../readers'
import { type TypedField, typedField } from '../typed-field'
import { FetchWeather, WeatherPlace } from '../weather'

/**
 * A zero stays visible, which matters for a temperature of 0 degrees; only a missing value gives
 * an empty text.
 */
const numberText = (value: number | undefined) => String(value ?? '')

/**
 * One field of the weather. Its name has a dot, as in weather.low, and the handler of
 * edit-schedule-field splits such a name there and writes the second part as weather.
 */
interface WeatherLine {
  typed: TypedField
  /**
   * Gets the sign of the unit in use, which only the two temperatures put into their label. The
   * dialog also calls this with an empty unit to get a key for the field.
   */
  label: (translate: Translate, unit: string) => string
  text: (weather: Weather) => string
  wide?: true
}

const weatherLines: readonly WeatherLine[] = [
  {
    typed: typedField('weather.conditions', readText),
    label: (translate) => translate('schedule.conditions', 'Conditions'),
    text: ({ conditions }) => conditions ?? '',
    wide: true,
  },
  {
    typed: typedField('weather.low', readDegrees),
    label: (translate, unit) => translate('schedule.low', 'Low (%1)', [unit]),
    text: ({ low }) => numberText(low),
  },
  {
    typed: typedField('weather.high', readDegrees),
    label: (translate, unit) => translate('schedule.high', 'High (%1)', [unit]),
    text: ({ high }) => numberText(high),
  },
  {
    typed: typedField('weather.sunrise', readTime),
    label: (translate) => translate('schedule.sunrise', 'Sunrise'),
    text: ({ sunrise }) => timeText(sunrise),
  },
  {
    typed: typedField('weather.sunset', readTime),
    label: (translate) => translate('schedule.sunset', 'Sunset'),
    text: ({ sunset }) => timeText(sunset),
  },
]

/** What holds on one shooting day alone. */
export const DayDetails = view<{ id: Id }>('production/day-details', ({ id }, { subscribe, dispatch, translate }) => {
  const document = subscribe('document')
  const day = document && entityById(document, 'schedule/day', id)
  const entry = subscribe('day-entry', id)
  // The day can be taken away while the dialog is open; then nothing is drawn.
  if (!document || !day) return null
  const { dayStart, dayLength } = settingsOf(document, entityById(document, 'schedule/board', entry?.boardId))
  // The default makes the call time show what holds for the day, even if it is only the start from
  // the settings. Crew call and shots have no such default and stay empty until somebody types
  // them.
  const { callTime = dayStart, crewCall, shots } = day
  const weather = subscribe('day-weather', id)
  const disabled = !subscribe('can-edit-topic?')
  // Makes a field for this day. Only the shots pass a placeholder: when the day has no number of
  // its own, the count from day-entry shows through the empty field. The call time is written out
  // below because it also takes the focus.
  const line = (label: string, text: string, field: TypedField, placeholder = '') => (
    <ReadField {...{ label, text, placeholder, disabled }} {...field(dispatch, id)} />
  )
  // The menu for the unit sends a schedule setting and no edit of this day, so a change there
  // reaches beyond the dialog. Which of its entries is checked is found by comparing degree signs,
  // as that is what the document is asked for here.
  return (
    <UiDetailsDialog
      title={translate('schedule.edit-day', 'Edit day')}
      subtitle={entry?.date !== undefined && dateText(entry.date)}
    >
      <div className="tw:grid tw:grid-cols-2 tw:items-start tw:gap-x-3 tw:gap-y-4">
        <ReadField
          autoFocus
          label={translate('schedule.call-time', 'Call time')}
          text={timeText(callTime)}
          disabled={disabled}
          {...typedField('callTime', readTime)(dispatch, id)}
        />
        {line(translate('schedule.crew-call', 'Crew call'), timeText(crewCall), typedField('crewCall', readTime))}
        {line(
          translate('schedule.day-length-field', 'Day length'),
          durationText(day.dayLength ?? dayLength),
          typedField('dayLength', readWorkingHours),
        )}
        {line(
          translate('schedule.shots', 'Shots'),
          numberText(shots),
          typedField('shots', readCount),
          numberText(entry?.shots),
        )}
        <header className="tw:col-span-2 tw:flex tw:items-center tw:justify-between tw:pt-2">
          <h3 className="tw:mr-auto tw:font-semibold">{translate('schedule.weather', 'Weather')}</h3>
          <FetchWeather id={id} />
          <UiDropdown
            label={degreeSign(document)}
            disabled={disabled}
            items={(['metric', 'imperial'] as const).map((unitSystem) => ({
              label: degreeSigns[unitSystem],
              radio: true,
              checked: degreeSigns[unitSystem] === degreeSign(document),
              event: event('set-schedule-setting', { field: 'unitSystem', value: unitSystem }),
            }))}
          />
        </header>
        <WeatherPlace id={id} />
        {weatherLines.map(({ typed, label, text, wide }) => (
          <ReadField
            key={label(translate, '')}
            {...(wide && { className: 'tw:col-span-2' })}
            label={label(translate, degreeSign(document))}
            text={text(weather)}
            disabled={disabled}
            {...typed(dispatch, id)}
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
