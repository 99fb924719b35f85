/*
 * Describes two papers for the export dialog: the call sheet of one day and the one-line schedule
 * of all days. For the call sheet, the head sends the picked template as an event, and the day and
 * template of the export then lead to a layout through the same lookup that the select uses for
 * its value.
 */
import { event, type Registries, view } from '#page/core'
import { UiSelect } from '#page/kit'
import { nameOfDay, PaperDay, paperLanguage } from '../reports'
import { ExportedCalls } from './doubtful-calls'

/** The page that a day was given, or another one that was chosen for this file. */
const Head = view('production/call-sheet-paper-head', (_props, { subscribe, dispatch, translate }) => {
  const { dayId, templateId } = subscribe('schedule-export') ?? {}
  // Offered are templates of no day, of this day and of days that it was copied from. With none of
  // them the select is left out.
  const templates = subscribe('offered-call-sheet-templates', dayId)
  return (
    <div className="tw:flex tw:shrink-0 tw:flex-wrap tw:items-center tw:gap-2 tw:px-6 tw:py-3">
      <PaperDay />
      {templates.length > 0 && (
        <UiSelect
          className="tw:w-64"
          aria-label={translate('call-sheet.template', 'Template')}
          value={subscribe('call-sheet-template-of', dayId, templateId)?.id ?? ''}
          options={templates.map(({ id, title }) => ({ value: id, label: title, written: true }))}
          onChange={(id) => id !== undefined && dispatch(event('schedule-export-select-template', { templateId: id }))}
        />
      )}
    </div>
  )
})

/** What the dialog of all papers has of this room. */
export const schedulePapers: Registries['schedulePapers'] = {
  'call-sheet': {
    order: 30,
    isOfDay: true,
    icon: 'phosphor/megaphone-simple',
    name: (translate) => translate('call-sheet.call-sheet', 'Call Sheet'),
    title: 'Call Sheet',
    label: nameOfDay,
    head: Head,
    over: ExportedCalls,
    // Undefined means that a day is still missing. With a day, the layout can still be undefined,
    // when neither the chosen template nor the day's nor the usual one is found.
    choice: (subscribe, { dayId, templateId }) =>
      dayId === undefined
        ? undefined
        : { dayId, layout: subscribe('call-sheet-template-of', dayId, templateId)?.layoutText },
    empty: (translate) => translate('call-sheet.select-day', 'Select day...'),
    edit: ({ dayId }) => event('call-sheet-open-request', { dayId }),
  },
  oneliner: {
    order: 35,
    icon: 'phosphor/list-dashes',
    name: (translate) => translate('call-sheet.one-line-schedule', 'One Line Schedule'),
    title: 'One Line Schedule',
    label: (subscribe) => paperLanguage(subscribe).say('All Days'),
    choice: () => ({}),
    empty: (translate) => translate('papers.no-days', 'No days yet'),
  },
}
