import type { Id } from '#domain/ids'
import { durationText, entityById, estimateOf, isAvailable, sceneField, settingsOf } from '#domain/schedule'
import { event, view } from '#page/core'
import { timeText, UiKitButton } from '#page/kit'
import { Eighths } from '../board/texts'
import { StripGroup } from './group'
import { LinkedResources } from './linked-resources'
import { EditDetails, Figure, Figures, Heading, Section, ViewShots } from './parts'

const minutesText = (minutes: number | undefined) => (minutes ? durationText(minutes) : '')

const Estimate = view<{ id: Id; eighths: number; duration: number | undefined }>(
  'production/strip-estimate',
  ({ id, eighths, duration }, { subscribe, translate }) => {
    const document = subscribe('document')
    const boardId = subscribe('current-board-id')
    if (!document) return null
    const { minutesPerPage } = settingsOf(document, entityById(document, 'schedule/board', boardId))
    const sheet = entityById(document, 'schedule/sheet', entityById(document, 'schedule/strip', id)?.sheetId ?? id)
    const { base, additions, minutes } = estimateOf(eighths / 8, minutesPerPage, sheet?.complexity)
    const isUsed = duration === minutes
    return (
      <Section
        name={translate('schedule.estimated', 'Estimated')}
        value={durationText(minutes)}
        flag="schedule-estimate"
      >
        <ul className="tw:text-xs tw:text-muted-foreground tw:tabular-nums">
          <li className="tw:flex tw:justify-between">
            {translate('schedule.complexity', 'Complexity score')}
            <span>{durationText(minutes)}</span>
          </li>
          <li>
            {translate('schedule.per-page', '%1 (%2 hours/page)', [durationText(base), timeText(minutesPerPage)])}
          </li>
          {additions.map(({ key, part, minutes: added }) => (
            <li key={key} className="tw:flex tw:justify-between">
              {`+${Math.trunc(part * 100)}% - ${key}`}
              <span>{`+ ${durationText(added)}`}</span>
            </li>
          ))}
        </ul>
        {minutes > 0 && (
          <UiKitButton
            className="tw:mt-2"
            variant="outline"
            size="sm"
            label={
              isUsed
                ? translate('schedule.using-estimate', 'Using estimate')
                : translate('schedule.use-estimate', 'Use estimate')
            }
            disabled={isUsed || !subscribe('can-edit-topic?')}
            event={event('edit-schedule-field', { entityId: id, field: 'shootDuration', value: minutes })}
          />
        )}
      </Section>
    )
  },
)

/** A strip, or a whole scene, with all that is known about it. */
export const StripInspector = view<{ id: Id }>(
  'production/strip-inspector',
  ({ id }, { subscribe, dispatch, translate }) => {
    const texts = subscribe('strip-texts', id)
    const entry = subscribe('strip-entry', id)
    const document = subscribe('document')
    const needed = entry ?? subscribe('schedule-index')?.scenes.facts[id]
    if (!texts || !needed || !document) return null
    const { mainSetId, resourceIds } = needed
    const sheetId = entityById(document, 'schedule/strip', id)?.sheetId ?? id
    const times = entry?.times
    const strip = entityById(document, 'schedule/strip', id)
    const setup = sceneField(entityById(document, 'schedule/sheet', strip?.sheetId ?? id), strip, 'setupTime')
    const day = entry?.dayId === undefined ? undefined : subscribe('day-entry', entry.dayId)
    const isAway = (resourceId: Id) =>
      day?.date !== undefined &&
      !isAvailable(entityById(document, 'production/resource', resourceId)?.availability, day.date)
    return (
      <>
        <Heading
          title={
            entry
              ? translate('schedule.strip', 'Strip %1', [texts.number])
              : translate('schedule.sheet', 'Sheet %1', [texts.number])
          }
          below={
            day
              ? translate('schedule.day-number', 'Day %1', [day.number])
              : translate('schedule.unscheduled-strip', 'Unscheduled')
          }
          beside={<EditDetails id={id} />}
        />
        <ViewShots sheetIds={[sheetId]} of={{ sheetId }} />
        <div>
          <p className="tw:written tw:text-base">
            {mainSetId === undefined ? (
              texts.set || translate('schedule.no-set', 'No set')
            ) : (
              <UiKitButton
                variant="link"
                className="tw:written tw:h-auto tw:text-left tw:text-base tw:*:whitespace-normal"
                label={texts.set}
                event={event('focus-schedule-entity', { entityId: mainSetId })}
              />
            )}
          </p>
          <p className="tw:written tw:flex tw:gap-3 tw:text-xs tw:text-muted-foreground">
            <span>{texts.intExt || '—'}</span>
            <span>{texts.timeOfDay || '—'}</span>
          </p>
        </div>
        <Figures columns={2}>
          <Figure wide name={translate('schedule.shoot-duration', 'Shoot Duration')}>
            {minutesText(texts.shootDuration)}
          </Figure>
          <Figure wide name={translate('schedule.column-pages', 'Pages')}>
            <span className="tw:flex tw:items-center tw:gap-1">
              {texts.eighths > 0 ? <Eighths eighths={texts.eighths} /> : '—'}
              <UiKitButton
                variant="quiet"
                size="xs"
                icon="phosphor/article"
                tooltip={translate('schedule.open-in-script', 'Open in script')}
                disabled={!subscribe('script-of-scene', id)}
                onClick={({ shiftKey }) =>
                  dispatch(
                    event('open-schedule-entity-in-script', { entityId: id, ...(shiftKey && { newWindow: true }) }),
                  )
                }
              />
            </span>
          </Figure>
        </Figures>
        <Figures columns={3}>
          <Figure name={translate('schedule.setup', 'Setup')}>{minutesText(setup)}</Figure>
          <Figure name={translate('schedule.travel', 'Travel')}>{minutesText(times?.travel)}</Figure>
          <Figure name={translate('schedule.shots', 'Shots')}>{String(texts.shots ?? 0)}</Figure>
        </Figures>
        <Estimate id={id} eighths={texts.eighths} duration={texts.shootDuration} />
        <Figures columns={2}>
          <Figure name={translate('schedule.script-day', 'Script day')}>{texts.scriptDay?.trim()}</Figure>
          <Figure name={translate('schedule.screen-time', 'Screen time')}>{minutesText(texts.screenTime)}</Figure>
        </Figures>
        <dl>
          <dt className="tw:text-xs tw:text-faint-foreground">{translate('schedule.column-synopsis', 'Synopsis')}</dt>
          <dd className="tw:written tw:text-xs tw:whitespace-pre-wrap">{texts.synopsis || '—'}</dd>
        </dl>
        {entry && <StripGroup stripId={id} />}
        <LinkedResources
          entityId={id}
          ids={resourceIds}
          mainSetId={mainSetId}
          unavailable={resourceIds.filter(isAway)}
          empty={
            entry
              ? translate('schedule.no-strip-resources', 'No resources for this strip.')
              : translate('schedule.no-sheet-resources', 'No resources for this sheet.')
          }
          canUnlink={() => true}
          canBeMain
        />
      </>
    )
  },
)
