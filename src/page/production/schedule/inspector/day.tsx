import type { Id } from '#domain/ids'
import { degreeSign, durationText, entityById, settingsOf, workText } from '#domain/schedule'
import { view } from '#page/core'
import { timeText, UiAlert } from '#page/kit'
import { dateText, Eighths } from '../board/texts'
import { LinkedResources } from './linked-resources'
import { EditDetails, Figure, Figures, Heading, Section, ViewShots } from './parts'

const DayWeather = view<{ id: Id }>('production/day-weather', ({ id }, { subscribe, translate }) => {
  const document = subscribe('document')
  const { low, high, conditions, sunrise, sunset } = subscribe('day-weather', id)
  const degrees = [low, high].filter((each) => each !== undefined)
  return (
    <Section
      name={translate('schedule.weather', 'Weather')}
      value={
        degrees.length > 0
          ? `${degrees.join(' / ')} ${document && degreeSign(document)}`
          : conditions || translate('schedule.weather-not-set', 'Not set')
      }
      flag="schedule-weather"
    >
      <Figures columns={3}>
        <Figure name={translate('schedule.conditions', 'Conditions')}>{conditions}</Figure>
        <Figure name={translate('schedule.sunrise', 'Sunrise')}>{timeText(sunrise)}</Figure>
        <Figure name={translate('schedule.sunset', 'Sunset')}>{timeText(sunset)}</Figure>
      </Figures>
    </Section>
  )
})

/** What a shooting day comes to, and who has to be there. */
export const DayInspector = view<{ id: Id }>('production/day-inspector', ({ id }, { subscribe, translate }) => {
  const day = subscribe('day-entry', id)
  const document = subscribe('document')
  if (!day || !document) return null
  const { number, count, date, dayLength, isOverscheduled, eighths, shots, unavailableResourceIds } = day
  const own = entityById(document, 'schedule/day', id)
  const { dayStart } = settingsOf(document, entityById(document, 'schedule/board', day.boardId))
  const names = unavailableResourceIds
    .map((each) => subscribe('resource-name', each) || translate('schedule.unnamed', 'Unnamed resource'))
    .join(', ')
  return (
    <>
      <Heading
        title={translate('schedule.day-of', 'Day %1 of %2', [number, count])}
        below={date === undefined ? '–' : dateText(date)}
        beside={<EditDetails id={id} />}
      />
      <ViewShots sheetIds={subscribe('sheets-of-day', id)} of={{ dayId: id }} />
      <dl>
        <Figure wide name={translate('schedule.call-time', 'Call time')}>
          {timeText(own?.callTime ?? dayStart)}
        </Figure>
      </dl>
      <Figures columns={3}>
        <Figure name={translate('schedule.work-duration', 'Work duration')}>
          <span className={isOverscheduled ? 'tw:text-destructive' : undefined}>{workText(day)}</span>
        </Figure>
        <Figure name={translate('schedule.column-pages', 'Pages')}>
          {eighths > 0 && <Eighths eighths={eighths} />}
        </Figure>
        <Figure name={translate('schedule.shots', 'Shots')}>{String(shots)}</Figure>
      </Figures>
      {isOverscheduled && (
        <UiAlert
          variant="destructive"
          title={translate('schedule.length-exceeded', 'Day length exceeded')}
          label={translate('schedule.overscheduled', 'This day is overscheduled.')}
        />
      )}
      <dl>
        <Figure name={translate('schedule.day-length-limit', 'Day length limit')}>{durationText(dayLength)}</Figure>
      </dl>
      {unavailableResourceIds.length > 0 && (
        <UiAlert
          variant="warn"
          title={
            unavailableResourceIds.length === 1
              ? translate('schedule.resource-unavailable', 'Resource unavailable')
              : translate('schedule.resources-unavailable', 'Resources unavailable')
          }
          label={
            unavailableResourceIds.length === 1
              ? translate('schedule.is-unavailable', '%1 is unavailable for this day.', [names])
              : translate('schedule.are-unavailable', '%1 are unavailable for this day.', [names])
          }
        />
      )}
      <LinkedResources
        entityId={id}
        ids={day.resourceIds}
        mainSetId={day.setId}
        unavailable={unavailableResourceIds}
        empty={translate('schedule.no-day-resources', 'No resources for this day.')}
        canUnlink={(resourceId) => own?.resourceIds?.[resourceId] === true}
        canBeMain={false}
      />
      <DayWeather id={id} />
    </>
  )
})
