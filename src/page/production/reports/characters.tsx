/*
 * Draws the speaker statistics: a list of people with bars for their lines, and below it a strip
 * that splits lines or characters by gender. Both parts read the same report-speakers, so a gender
 * or color set in the list flows back through the dispatched event and the subscription, not
 * through local state. What the strip counts and which genders it hides are kept in the page's UI
 * state. Speakers whom only a script of a series names are shown dimmed and can't be edited.
 */
import type { CSSProperties } from 'react'
import { genderShares, speakingShares } from '#domain/reports'
import { event, type Subscribe, type Translate, view } from '#page/core'
import { cn, colorValue, UiCheckbox, UiColorDot, UiSelect } from '#page/kit'
import type { ReportSpeaker } from './types'

/**
 * Missing and empty both read as unspecified. A gender outside the table is shown just as it was
 * written, which is why the fallback can be asserted as present: an undefined one has already
 * matched the empty key.
 */
const genderLabel = (gender: string | undefined, translate: Translate): string =>
  ({
    '': translate('reports.unspecified', 'unspecified'),
    female: translate('reports.female', 'female'),
    male: translate('reports.male', 'male'),
  })[gender ?? ''] ?? gender!

/**
 * A whole of 0 gives 0 % where the division would give NaN. Shares are rounded one by one, so they
 * need not add up to 100: three equal parts read 33 % each.
 */
const percent = (part: number, whole: number) => `${whole > 0 ? Math.round((100 * part) / whole) : 0} %`

/** On a phone the bar lies under its name. */
const columns =
  'tw:grid tw:grid-cols-[8px_148px_140px_1fr_64px_64px] tw:items-center tw:phone:grid-cols-[8px_1fr_auto_40px_48px]'
const count = 'tw:text-right tw:tabular-nums'

/** The bar stands beside the name, so it needs no axis. */
const Bar = ({ lines, most, total, color }: { lines: number; most: number; total: number; color: string }) => (
  <>
    <span
      className="tw:h-3 tw:w-[calc(var(--part)*100%)] tw:phone:order-1 tw:phone:col-start-2 tw:phone:col-end-6 tw:phone:-mt-2 tw:phone:ml-3 tw:phone:h-2 tw:phone:w-[calc(var(--part)*(100%-12px))]"
      style={{ '--part': most > 0 ? lines / most : 0, background: color } as CSSProperties}
    />
    <span className={count}>{lines.toLocaleString()}</span>
    <span className={cn(count, 'tw:text-faint-foreground')}>{percent(lines, total)}</span>
  </>
)

/** The series has nothing to tell of somebody whom only its scripts name. */
const isScriptOnly = (subscribe: Subscribe, { id }: ReportSpeaker) => !id && subscribe('series-bible?')

/**
 * A select needs a string value, so a missing gender becomes the empty string on the way in and
 * undefined again on the way out. The event names the character by name, since a speaker may have
 * no id yet.
 */
const Gender = view<{ speaker: ReportSpeaker }>('production/gender', ({ speaker }, context) => {
  const { subscribe, dispatch, translate } = context
  const { id, name, gender = '', ofSeries } = speaker
  // The empty span holds the place in the grid; without it the bar and the figures would slide one
  // column to the left.
  if (isScriptOnly(subscribe, speaker)) return <span />
  // The set drops duplicates: female leaves the three usual options, while an unusual gender adds
  // itself as a fourth, so that the current value can be found among the options.
  const choices = new Set(['female', 'male', '', gender])
  return (
    <UiSelect
      look="bare"
      size="sm"
      aria-label={translate('reports.gender-of', 'Gender of %1', [name])}
      className={cn(
        'tw:justify-self-start',
        !gender && 'tw:font-normal tw:text-muted-foreground',
        // Whom only the script names is asked about when somebody goes there.
        !id && 'tw:not-data-popup-open:not-focus-visible:not-group-hover:opacity-0 tw:touch:opacity-100',
      )}
      disabled={ofSeries || !subscribe('can-edit-topic?')}
      value={gender}
      options={[...choices].map((value) => ({ value, label: genderLabel(value, translate) }))}
      onChange={(value) => dispatch(event('set-character-gender', { name, gender: String(value) || undefined }))}
    />
  )
})

/**
 * Returns three siblings without a wrapper, because each has to be a grid cell of its own in the
 * row of the caller.
 */
const Person = view<{ speaker: ReportSpeaker }>('production/person', ({ speaker }, context) => {
  const { subscribe, dispatch, translate } = context
  const { name, color, ofSeries } = speaker
  // Dims the dot and the name, adds the script note and locks the color. Gender makes the same
  // check for itself and draws no select.
  const onlyInScript = isScriptOnly(subscribe, speaker)
  return (
    <>
      <span className={cn('tw:-ml-2 tw:flex tw:w-6', onlyInScript && 'tw:opacity-50')}>
        <UiColorDot
          small
          aria-label={translate('characters.color-of', 'Color of %1', [name])}
          color={color}
          showNone={false}
          disabled={ofSeries || onlyInScript || !subscribe('can-edit-topic?')}
          onChange={(next) => next && dispatch(event('set-character-color', { name, color: next }))}
        />
      </span>
      <span className={cn('tw:written tw:ml-3 tw:truncate', onlyInScript && 'tw:opacity-50')} title={name}>
        {name}
        {onlyInScript && (
          <span className="tw:font-ui tw:text-muted-foreground"> {translate('reports.only-script', '(script)')}</span>
        )}
      </span>
      <Gender speaker={speaker} />
    </>
  )
})

const LinesPerCharacter = view('production/lines-per-character', (_props, { subscribe, translate }) => {
  // Those in many get a bar each. Those in few are listed by name only, and a single gray bar
  // above them carries their lines together as fewLines.
  const { many, few, fewLines, total, most } = speakingShares(subscribe('report-speakers'))
  // The two figures serve different scales: a bar is measured against the longest one, the
  // percentage against all lines. With most 200 and total 1000, a speaker of 50 lines gets a
  // quarter of the bar column and reads 5 %.
  const scale = { most, total }
  return (
    <section aria-label={translate('reports.lines-per-character', 'Lines per character')}>
      <header className="tw:flex tw:h-7 tw:items-baseline">
        <h3 className="tw:flex-1 tw:font-semibold">
          {translate('reports.lines-per-character', 'Lines per character')}
        </h3>
        <span className="tw:w-16 tw:text-right tw:text-xs tw:text-faint-foreground">
          {translate('reports.lines', 'Lines')}
        </span>
        <span className="tw:w-16 tw:text-right tw:text-xs tw:text-faint-foreground">
          {translate('reports.share', 'Share')}
        </span>
      </header>
      <ol>
        {many.map((speaker) => (
          <li key={speaker.id ?? speaker.name} className={cn(columns, 'tw:group tw:h-10 tw:phone:h-14')}>
            <Person speaker={speaker} />
            <Bar
              {...scale}
              lines={speaker.lines}
              color={speaker.color ? colorValue(speaker.color) : 'var(--muted-foreground)'}
            />
          </li>
        ))}
        <li className={cn(columns, 'tw:h-10')}>
          <span className="tw:col-span-3 tw:truncate tw:pl-5 tw:text-muted-foreground">
            {translate('reports.few', 'characters with under 10 lines')}
          </span>
          <Bar {...scale} lines={fewLines} color={colorValue('gray')} />
        </li>
        {few.map((speaker) => (
          <li key={speaker.id ?? speaker.name} className={cn(columns, 'tw:group tw:h-8')}>
            <Person speaker={speaker} />
          </li>
        ))}
      </ol>
    </section>
  )
})

/**
 * The keys have to be the values that speakers carry, with the empty string for no gender; what
 * isn't found here takes one of the other colors.
 */
const usualColors: Record<string, string> = {
  female: colorValue('indigo', 60),
  male: colorValue('cyan', 60),
  '': colorValue('gray'),
}
const otherColors = ['orange', 'pink', 'teal', 'yellow', 'violet', 'lime'].map((color) => colorValue(color, 60))

const Genders = view('production/genders', (_props, { subscribe, dispatch, translate }) => {
  // An unset flag means lines, so that is what is counted until somebody chooses otherwise.
  const by = subscribe('ui-flag-open?', 'count-by-characters') ? 'characters' : 'lines'
  const hidden = (subscribe('ui-value', 'hidden-genders') as ReadonlySet<string> | undefined) ?? new Set()
  const speakers = subscribe('report-speakers')
  // Colors are given before anything is hidden, so hiding one gender doesn't recolor the rest.
  // Taking 3 from the index needs the three usual genders to come first: index 3 gets orange,
  // index 4 pink, and index 9 starts over with orange.
  const shares = genderShares(speakers, by).map(({ gender = '', value }, index) => ({
    gender,
    value,
    shown: !hidden.has(gender),
    color: usualColors[gender] ?? otherColors[(index - 3) % otherColors.length],
  }))
  // Only shown genders count, so the percentages refer to what is in sight. With 60, 30 and 10
  // lines, hiding the last makes the total 90 and the others 67 % and 33 %.
  const total = shares.reduce((sum, { value, shown }) => sum + (shown ? value : 0), 0)
  // Works on a copy, because the set in the UI state is shared with its other readers. delete
  // returns false if the gender wasn't hidden, and only then is it added.
  const toggle = (gender: string) => {
    const next = new Set(hidden)
    if (!next.delete(gender)) next.add(gender)
    dispatch(event('set-ui-value', { key: 'hidden-genders', value: next }))
  }
  const measure = {
    lines: translate('reports.by-lines', 'lines'),
    characters: translate('reports.by-characters', 'characters'),
  }
  // Strip and legend use the same values as flex weights, so that an entry can stand under its
  // segment. A hidden or empty gender has no segment, but its checkbox stays at its natural width,
  // as it is the way to bring the gender back.
  return (
    <section aria-label={translate('elements.gender', 'Gender')} className="tw:mt-8">
      <header className="tw:flex tw:h-8 tw:items-center">
        <h3 className="tw:flex-1 tw:font-semibold">{translate('elements.gender', 'Gender')}</h3>
        <span id="count-by" className="tw:text-faint-foreground">
          {translate('reports.count-by', 'Count by')}
        </span>
        <UiSelect
          look="bare"
          size="sm"
          className="tw:-mr-2"
          aria-labelledby="count-by"
          value={by}
          options={[
            { value: 'lines', label: measure.lines },
            { value: 'characters', label: measure.characters },
          ]}
          onChange={(value) =>
            dispatch(event('toggle-ui-flag', { key: 'count-by-characters', value: value === 'characters' }))
          }
        />
      </header>
      <div aria-hidden className="tw:mt-2 tw:flex tw:h-12 tw:gap-0.5">
        {shares.map(
          ({ gender, value, shown, color }) =>
            shown && value > 0 && <span key={gender} style={{ flex: `${value} 1 0`, background: color }} />,
        )}
      </div>
      <ul className="tw:mt-2.5 tw:flex tw:gap-0.5 tw:phone:flex-col tw:phone:gap-2">
        {shares.map(({ gender, value, shown, color }) => (
          <li key={gender} style={{ flex: shown && value > 0 ? `${value} 1 0` : 'none' }}>
            <UiCheckbox
              className="tw:pr-6"
              checked={shown}
              onChange={() => toggle(gender)}
              label={
                <span className="tw:flex tw:items-center tw:gap-2 tw:font-medium tw:whitespace-nowrap">
                  <span aria-hidden className="tw:size-2 tw:rounded-full" style={{ background: color }} />
                  {genderLabel(gender, translate)}
                </span>
              }
              description={
                <span className="tw:whitespace-nowrap tw:tabular-nums">
                  {value.toLocaleString()} {measure[by]}
                  {shown && `, ${percent(value, total)}`}
                </span>
              }
            />
          </li>
        ))}
      </ul>
    </section>
  )
})

/** Who speaks, and how much. */
export const Characters = () => (
  <div className="tw:h-full tw:overflow-auto tw:px-8 tw:py-5 tw:phone:px-4">
    <div className="tw:min-w-160 tw:phone:min-w-0">
      <LinesPerCharacter />
      <Genders />
    </div>
  </div>
)
