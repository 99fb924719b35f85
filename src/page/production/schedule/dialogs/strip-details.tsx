/*
 * Shows the dialog for a strip or for a scene, whichever the id belongs to. Most texts come from
 * strip-texts, and what is typed goes out under the same id, so the id alone decides how far an
 * edit reaches. Three parts go their own way: the set through SetPicker, the travel time through
 * an event about two sets, and the synopsis through KeptText, which saves with editField.
 */
import type { Id } from '#domain/ids'
import { durationText, entityById, type StripColumn, sceneField, stripColumns } from '#domain/schedule'
import { event, view } from '#page/core'
import { KeptText, UiDetailsDialog } from '#page/kit'
import { ReadField } from '../read-field'
import { readCount, readDuration, readLength, readScreenTime, readText } from '../readers'
import { editField, type TypedField, typedField } from '../typed-field'
import { SetPicker } from './set-picker'

/** What is typed for a strip holds for this strip alone; what is typed for a scene, for all its strips. */
export const StripDetails = view<{ id: Id }>('production/strip-details', ({ id }, context) => {
  const { subscribe, dispatch, translate } = context
  const document = subscribe('document')
  const texts = subscribe('strip-texts', id)
  if (!document || !texts) return null
  const strip = entityById(document, 'schedule/strip', id)
  // With the id of a strip, its sheetId leads to the scene; with the id of a scene there is no
  // strip, and the id itself is looked up. Whether there is a strip then also decides the title of
  // the dialog and the label of the number.
  const sheet = entityById(document, 'schedule/sheet', strip?.sheetId ?? id)
  const entry = subscribe('strip-entry', id)
  // Without an entry for the id, the main set comes from the facts of the scene. If these are
  // missing too, the empty object leaves it undefined, and the picker shows no set.
  const { mainSetId } = entry ?? subscribe('schedule-index')?.scenes.facts[id] ?? {}
  // Comes from the entry alone, so without one there is no field for travel. The field also needs
  // both sets to be known and different, since between a set and itself there is no way to go.
  const previousSetId = entry?.previousSetId
  const disabled = !subscribe('can-edit-topic?')
  // Takes the shown text by column and the edited value by field, and the two names can differ:
  // time goes with shootDuration, and pages with pageLines. Mixing them up would show one value
  // and write another.
  const line = (column: StripColumn, label: string, field: TypedField) => (
    <ReadField label={label} text={stripColumns[column](texts)} disabled={disabled} {...field(dispatch, id)} />
  )
  // The number field holds only what is stored on the strip, or on the scene if there is no strip,
  // and has the number from strip-texts as its placeholder. So an empty field still tells which
  // number holds. The travel time is saved for the way from the previous set to this one and not
  // under the id, so it is not bound to this strip.
  return (
    <UiDetailsDialog
      title={strip ? translate('schedule.edit-strip', 'Edit strip') : translate('schedule.edit-sheet', 'Edit sheet')}
    >
      <div className="tw:grid tw:grid-cols-2 tw:items-start tw:gap-x-3 tw:gap-y-4">
        <SetPicker entityId={id} setId={mainSetId} disabled={disabled} />
        <ReadField
          className="tw:col-span-2"
          autoFocus
          label={
            strip
              ? translate('schedule.strip-number', 'Strip number')
              : translate('schedule.sheet-number', 'Sheet number')
          }
          text={(strip ?? sheet)?.number ?? ''}
          placeholder={texts.number}
          disabled={disabled}
          {...typedField('number', readText)(dispatch, id)}
        />
        {line('intExt', translate('schedule.int-ext', 'I/E'), typedField('intExt', readText))}
        {line('timeOfDay', translate('schedule.time-of-day', 'Time of day'), typedField('timeOfDay', readText))}
        {line(
          'time',
          translate('schedule.shoot-duration', 'Shoot Duration'),
          typedField('shootDuration', readDuration),
        )}
        {line('pages', translate('schedule.column-pages', 'Pages'), typedField('pageLines', readLength))}
        <ReadField
          label={translate('schedule.setup-time', 'Setup Time')}
          text={durationText(sceneField(sheet, strip, 'setupTime') ?? 0)}
          disabled={disabled}
          {...typedField('setupTime', readDuration)(dispatch, id)}
        />
        {previousSetId !== undefined && mainSetId !== undefined && previousSetId !== mainSetId && (
          <ReadField
            label={translate('schedule.travel', 'Travel')}
            text={durationText(entry?.times?.travel ?? 0)}
            read={readDuration}
            disabled={disabled}
            save={(minutes) =>
              dispatch(
                event('set-travel-time', {
                  way: { from: previousSetId, to: mainSetId },
                  minutes: minutes as number | undefined,
                }),
              )
            }
          />
        )}
        {line('shots', translate('schedule.shots', 'Shots'), typedField('shots', readCount))}
        {line('scriptDay', translate('schedule.script-day', 'Script day'), typedField('scriptDay', readText))}
        {line('screenTime', translate('schedule.screen-time', 'Screen time'), typedField('screenTime', readScreenTime))}
        <div className="tw:col-span-2">
          <KeptText
            id="schedule-details-synopsis"
            label={translate('schedule.column-synopsis', 'Synopsis')}
            rows={4}
            whenLeft
            value={texts.synopsis}
            disabled={disabled}
            onSave={(value) => dispatch(editField(id, 'synopsis', value))}
          />
        </div>
      </div>
    </UiDetailsDialog>
  )
})
