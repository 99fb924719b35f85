/*
 * Lets the user choose what part of a script is printed, which changes are marked and how the
 * pages look. PdfOptions puts together the export area, the scene numbers that are missing, the
 * change marks and a folding style section. The views share the 'export-options' subscription:
 * they read their values from it and send edits back as change-export-options events, so a choice
 * made in one view decides what another shows. MarkChoice serves both PDF and Final Draft, which
 * differ in the modes and colors they pass in.
 */
import { lastPageNumber } from '#domain/layout'
import { event, view } from '#page/core'
import {
  colorLabel,
  formatDatePlain,
  SettingsRow,
  UiAccordion,
  UiCheckboxGroup,
  UiKitButton,
  UiSelect,
  UiTextField,
} from '#page/kit'
import type { ChangeMarkMode, ExportArea, ExportOptions } from '../types'
import { usualOptions } from '../usual-options'
import { MarkStyle, PdfStyle } from './pdf-style'
import { exportStyleSummary } from './style-summary'

const Hint = ({ text }: { text: string }) => <p className="tw:text-xs tw:text-faint-foreground">{text}</p>

/**
 * Two number fields for the first and last page. A wrong range is reported beside the field but
 * still sent to the options, so whatever reads fromPage and toPage can meet values out of range.
 */
const PageRange = view('exchange/page-range', (_props, { subscribe, dispatch, translate }) => {
  // An unset bound counts as 0, which lies below the first page and so is shown as wrong.
  const { fromPage = 0, toPage = 0 } = subscribe('export-options')
  const analysis = subscribe('paper-analysis')
  // Until the pages have been analysed, the script counts as one page long.
  const last = analysis ? lastPageNumber(analysis) : 1
  // The value is read from the options again, not from the defaults above, so an unset bound shows
  // as an empty field and not as 0.
  const field = (key: 'fromPage' | 'toPage', label: string, wrong: boolean) => (
    <UiTextField
      id={`export-${key}`}
      label={label}
      type="number"
      min={1}
      max={last}
      value={subscribe('export-options')[key] ?? ''}
      error={wrong ? translate('export.page-wrong', 'Pages 1 to %1', [last]) : undefined}
      onChange={(value) => dispatch(event('change-export-options', { [key]: value }))}
    />
  )
  // With 10 pages, from 4 and to 2 marks both fields, since 4 is more than the smaller of 2 and
  // 10, and 2 is less than 4. From 3 and to 12 marks only the second. An empty end counts as 0, so
  // every start is marked along with it.
  return (
    <div className="tw:grid tw:grid-cols-2 tw:gap-4">
      {field('fromPage', translate('export.from', 'From'), fromPage < 1 || fromPage > Math.min(toPage, last))}
      {field('toPage', translate('export.to', 'To'), toPage < 1 || toPage > last || toPage < fromPage)}
    </div>
  )
})

const Sides = view('exchange/sides', (_props, { subscribe, dispatch, translate }) => {
  // Characters with a count of zero are left out; if nobody remains, a hint takes the place of the
  // list.
  const characters = subscribe('speaking-characters').filter(({ count }) => count > 0)
  const label = translate('export.character', 'Character')
  if (characters.length === 0)
    return (
      <Hint text={translate('export.no-characters', 'Add characters with dialogue to your script to export sides')} />
    )
  // The name serves as both value and label, so the options remember the character by name.
  return (
    <SettingsRow label={label} htmlFor="export-character">
      <UiSelect
        id="export-character"
        value={subscribe('export-options').character}
        options={characters.map(({ name }) => ({ value: name, label: name, written: true }))}
        onChange={(character) => dispatch(event('change-export-options', { character }))}
        align="end"
      />
    </SettingsRow>
  )
})

const ExportAreas = view('exchange/export-areas', (_props, { subscribe, dispatch, translate }) => {
  const { area = 'full' } = subscribe('export-options')
  const prose = subscribe('prose-edition?')
  // The dots announce that more must be filled in. They go once that area is chosen, because its
  // fields then stand below. The order of these entries is the order in the list.
  const labels: Record<ExportArea, string> = {
    full: translate('export.full', 'Full script'),
    pages: area === 'pages' ? translate('export.page-range', 'Page range') : translate('export.pages', 'Pages...'),
    selection: translate('export.selection', 'Selected text'),
    revisions: translate('export.revisions', 'Revised pages'),
    sides:
      area === 'sides'
        ? translate('export.character-sides', 'Character Sides')
        : translate('export.sides', 'Character Sides...'),
  }
  // Sides are offered unless this is a prose edition, and revised pages only where marks are
  // printed; the other areas are always listed. The hint about a selection appears when neither a
  // text selection nor a selected block is there.
  return (
    <>
      <SettingsRow label={translate('export.area', 'Export area')} htmlFor="export-area">
        <UiSelect
          id="export-area"
          value={area}
          options={Object.entries(labels)
            .filter(([value]) => (value === 'sides' ? !prose : value !== 'revisions' || subscribe('prints-marks?')))
            .map(([value, label]) => ({ value, label }))}
          onChange={(value) => dispatch(event('change-export-options', { area: value as ExportArea }))}
          align="end"
        />
      </SettingsRow>
      {area === 'pages' && <PageRange />}
      {area === 'sides' && <Sides />}
      {area === 'selection' && !subscribe('focus-state')?.length && !subscribe('block-selected?') && (
        <Hint text={translate('export.no-selection', 'Make selection in script (full script exports otherwise)')} />
      )}
    </>
  )
})

/** For scripts that have numbers already: scenes that were added since print with one that may be another tomorrow. */
const MissingNumbers = view('exchange/missing-numbers', (_props, { subscribe, translate }) => {
  const { assigned, missing } = subscribe('number-counts', 'scenes')
  // With 40 scenes numbered and 2 not, the button shows. With none numbered it stays away, as
  // numbering has not begun. It also needs the right to edit and the main draft.
  if (assigned === 0 || missing === 0 || !subscribe('can-edit-topic?') || !subscribe('current-draft')?.mainDraft)
    return null
  return (
    <SettingsRow label={translate('export.assign-missing', 'Assign missing scene numbers')}>
      <UiKitButton
        variant="outline"
        size="sm"
        label={translate('numbers.assign', 'Assign')}
        event={event('assign-numbers', {})}
      />
    </SettingsRow>
  )
})

/** Whose changes carry marks. */
const Revisions = view('exchange/revisions', (_props, { subscribe, dispatch, translate }) => {
  const revisions = subscribe('markable-revisions')
  // No list at all means that every revision is marked, while an empty list means none. That is
  // why unticking the last box must send an empty list and not leave the option out.
  const { revisionIds = revisions.map(({ id }) => id) } = subscribe('export-options')
  const marked = new Set(revisionIds)
  // A revision without a creation date is described as in work. For the others, description and
  // date are joined, and an empty description is dropped so that no separator is left hanging.
  return (
    <UiCheckboxGroup
      legend={translate('export.marked-revisions', 'Revisions to mark')}
      options={revisions.map(({ id, revisionColor = '', description, createdAt }) => ({
        key: id,
        label: colorLabel(revisionColor),
        description:
          createdAt === undefined
            ? translate('export.revision-in-work', 'In work')
            : [description, formatDatePlain(createdAt)].filter(Boolean).join(' · '),
      }))}
      checked={marked}
      onChange={(id, checked) => {
        // The set is built anew from the options at each rendering, so changing it here leaves the
        // array in the options as it was. The event gets a fresh array.
        if (checked) marked.add(id)
        else marked.delete(id)
        dispatch(event('change-export-options', { revisionIds: [...marked] }))
      }}
    />
  )
})

interface MarkChoiceProps {
  modes: readonly ChangeMarkMode[]
  /**
   * The order counts: MarkStyle shows the first color when the stored one is not in this list.
   */
  colors: readonly NonNullable<ExportOptions['colorMode']>[]
}

/** Which changes are marked, and how. */
const MarkChoice = view<MarkChoiceProps>(
  'exchange/mark-choice',
  ({ modes, colors }, { subscribe, dispatch, translate }) => {
    const { changemarks = 'screen' } = subscribe('export-options')
    const change = (changes: ExportOptions) => dispatch(event('change-export-options', changes))
    const modeLabels: Record<ChangeMarkMode, string> = {
      screen: translate('export.marks-screen', 'Current'),
      none: translate('export.marks-none', 'None'),
      revision: translate('export.marks-revision', 'Revision'),
      custom: translate('export.marks-custom', 'Custom'),
    }
    // A stored mode that is not offered shows as 'screen'. For example, 'revision' chosen for a
    // PDF is not among the modes for Final Draft; the list then falls back, and the test on modes
    // keeps the revisions hidden too. 'custom' needs no such test, as both callers offer it.
    return (
      <>
        <SettingsRow label={translate('export.marks', 'Changemarks')} htmlFor="export-changemark-mode">
          <UiSelect
            id="export-changemark-mode"
            value={modes.includes(changemarks) ? changemarks : 'screen'}
            options={modes.map((value) => ({ value, label: modeLabels[value] }))}
            onChange={(value) => change({ changemarks: value as ChangeMarkMode })}
            align="end"
          />
        </SettingsRow>
        {changemarks === 'revision' && modes.includes('revision') && <Revisions />}
        {changemarks === 'custom' && <MarkStyle {...subscribe('export-options')} colors={colors} change={change} />}
      </>
    )
  },
)

/**
 * Marking by revision is offered only when there is at least one revision to mark; otherwise its
 * list of checkboxes would be empty.
 */
const ChangeMarks = view('exchange/change-marks', (_props, { subscribe }) => (
  <MarkChoice
    modes={['screen', 'none', ...(subscribe('markable-revisions').length > 0 ? ['revision' as const] : []), 'custom']}
    colors={['by-author', 'by-revision', 'by-blue', 'none']}
  />
))

/** Final Draft has its own marks for what was changed in which revision, and knows no authors. */
export const FinalDraftMarks = view('exchange/final-draft-marks', (_props, { subscribe }) => {
  if (!subscribe('prints-marks?')) return null
  return <MarkChoice modes={['screen', 'none', 'custom']} colors={['by-revision', 'by-blue', 'none']} />
})

/** What of the script goes on paper, and how it looks there. */
export const PdfOptions = view('exchange/pdf-options', (_props, { subscribe, dispatch, translate, appId }) => {
  // Missing scene numbers matter only when numbers are printed, and change marks only when marks
  // are. The summary compares the options with the usual ones for this application, so the
  // accordion's heading can tell what differs. PdfStyle gets no pause here, which leaves the
  // timing of the watermark to useTyping.
  return (
    <>
      <div>
        <ExportAreas />
        {subscribe('export-options').sceneNumbers && <MissingNumbers />}
        {subscribe('prints-marks?') && <ChangeMarks />}
      </div>
      <UiAccordion
        valueKey="export-section"
        className="tw:border-t tw:border-border"
        items={[
          {
            key: 'style',
            label: translate('export.style', 'Style'),
            summary: exportStyleSummary(subscribe('export-options'), translate, usualOptions(appId)),
            content: (
              <PdfStyle
                {...subscribe('export-options')}
                change={(changes) => dispatch(event('change-export-options', changes))}
              />
            ),
          },
        ]}
      />
    </>
  )
})
