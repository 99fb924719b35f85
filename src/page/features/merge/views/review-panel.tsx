/*
 * Builds the side panel in which changes are found and decided on. Sections other than the script
 * come first as buttons, then filter tabs, then the open section's changes in a windowed list, or
 * one decision for a section that was added or removed as a whole. Selection, filter and decisions
 * live in shared state, so a click here sends an event and the rows follow from the subscriptions.
 * The views read the review with a non-null assertion and must be mounted after it has loaded.
 */
import { emptyRichText, type Paragraph, richTextOf, richtextKeys, textWithoutFootnotes } from '#domain/document'
import { type Hunk, type ReviewSection, sectionAction, sectionHunks } from '#domain/merge'
import { withCitations } from '#domain/notes'
import { event, view } from '#page/core'
import { cn, colorValue, isColorName, UiIcon, UiKitButton, UiTabs, WindowedList } from '#page/kit'
import { isUnread } from '../subscriptions'
import type { MergeFilter } from '../types'
import { DecisionButton, decisionBadge } from './decisions'
import { sectionName } from './section-names'

/**
 * The class for each kind of section. It is left off once the section is dropped, as is the icon's
 * colour.
 */
const kindLook = { insert: 'merge-use', change: 'merge-open', remove: 'merge-gone' } as const

/** A note, a stash item or a paragraph's other wordings that the copy changed. */
export const SectionEntry = view<{ section: ReviewSection }>('merge/section-entry', ({ section }, context) => {
  const { subscribe, translate, dispatch } = context
  const review = subscribe('merge-review')!
  const decisions = subscribe('merge-decisions') ?? []
  const isSelected = subscribe('merge-section')?.key === section.key
  // Worked out from the section's decisions; a dropped entry is dimmed through its own class.
  const isDropped = sectionAction(review, section, decisions) === 'drop'
  // Changes without an action. The number is shown for edited sections when it is above 0, since
  // an added or removed one is a single decision.
  const undecided = sectionHunks(review, section, decisions).filter(({ action }) => !action).length
  const { icon, name, isOurs, isAlternates, color } = sectionName(context, section)
  const kinds = {
    insert: translate('merge.added', 'Added'),
    change: translate('merge.edited', 'Edited'),
    remove: translate('merge.deleted', 'Deleted'),
  }
  // The entry is a toggle: clicking the selected one sends no key, which returns to the script.
  return (
    <button
      type="button"
      aria-current={isSelected || undefined}
      className={cn('merge-section', isDropped && 'merge-dropped')}
      onClick={() => dispatch(event('merge/open-section', isSelected ? {} : { key: section.key }))}
    >
      <UiIcon icon={icon} {...(!isDropped && isColorName(color) && { style: { color: colorValue(color) } })} />
      <span className={cn('tw:truncate', !isOurs && 'tw:written')} title={name}>
        {isAlternates && <i>{translate('merge.alternates-of', 'Alts for:')} </i>}
        {name}
      </span>
      <span className={cn('merge-said', !isDropped && kindLook[section.kind])}>{kinds[section.kind]}</span>
      <span className="tw:text-faint-foreground tw:tabular-nums">
        {section.kind === 'change' && undecided > 0 && undecided}
      </span>
    </button>
  )
})

/**
 * True for a section that the copy added or removed; false for an edited one and while no section
 * is open.
 */
const isWhole = (section: ReviewSection | undefined) => section?.kind === 'insert' || section?.kind === 'remove'

const Tabs = view('merge/tabs', (_props, { subscribe, dispatch, translate }) => {
  // Taken before the filter, so the counts stay the same whichever tab is chosen. With 8 changes
  // of which 3 have no action, the tabs read All 8 and Unresolved 3.
  const hunks = subscribe('merge-hunks')
  // There is nothing to filter in a section decided on as a whole: the tabs then rest on "All",
  // show no counts and ignore clicks. The stored filter is left as it was for the next section.
  const whole = isWhole(subscribe('merge-section'))
  // No stored value means "All", which is why choosing that tab sends the key without a value.
  const filter = subscribe('ui-value', 'merge-filter') as MergeFilter | undefined
  const count = (isCounted: (hunk: Hunk) => boolean) => (whole ? undefined : hunks.filter(isCounted).length)
  return (
    <UiTabs<MergeFilter | 'all'>
      aria-label={translate('merge.changes', 'Changes of the copy')}
      className="tw:mr-2 tw:ml-9 tw:shrink-0"
      value={whole ? 'all' : (filter ?? 'all')}
      onChange={(value) =>
        !whole && dispatch(event('set-ui-value', { key: 'merge-filter', ...(value !== 'all' && { value }) }))
      }
      items={[
        { value: 'all', label: translate('merge.all', 'All'), count: count(() => true) },
        {
          value: 'unresolved',
          label: translate('merge.unresolved', 'Unresolved'),
          count: count(({ action }) => !action),
        },
        { value: 'unread', label: translate('merge.unread', 'Unread'), count: count(isUnread) },
      ]}
    />
  )
})

/**
 * The first field with any text once footnotes are taken out; undefined when every field is empty.
 */
const firstText = (paragraph: Paragraph) =>
  richtextKeys(paragraph)
    .map((field) => textWithoutFootnotes(richTextOf(paragraph, field) ?? emptyRichText))
    .find(Boolean)

/**
 * One change in the list: its decision button, and beside it a button that selects it in the text.
 */
const ChangeRow = view<{ hunk: Hunk }>('merge/change-row', ({ hunk }, context) => {
  const { subscribe, translate, dispatch } = context
  const [id] = hunk.paragraphIds
  const { copy, base } = subscribe('merge-review')!.versions
  const { label, look } = decisionBadge(context, hunk)
  // These are the copy's pages; a paragraph without an entry is shown without a page.
  const page = subscribe('merge-pages')?.get(id)
  // A removed paragraph is no longer in the copy, so its words come from the base version, where
  // it still stands. They are struck through below.
  const draft = hunk.kind === 'remove' ? base : copy
  const changed = draft.paragraphs[id]
  // Citations are filled in from the same draft that the paragraph was taken from. If no text is
  // left, an image is listed as "Picture", and other kinds as empty quotation marks.
  const text = changed && firstText(withCitations(draft, changed))
  return (
    <div
      className={cn('merge-change', hunk.action === 'drop' && 'merge-change-dropped')}
      aria-current={subscribe('merge-current?', id) || undefined}
    >
      <DecisionButton hunk={hunk} align="start" />
      <button
        type="button"
        onClick={() => {
          dispatch(event('merge/select', { id }))
          // On a phone the list lies over the text.
          dispatch(event('close-ui-flag', { key: 'merge-list' }))
        }}
      >
        <small>
          {page !== undefined && `${translate('merge.page', 'P. %1', [page])} `}
          <span className={`merge-${look}`}>{label}</span>
        </small>
        {text || changed?.kind !== 'image' ? (
          <span className="tw:written">“{hunk.kind === 'remove' ? <s>{text}</s> : text}”</span>
        ) : (
          <span>{translate('merge.picture', 'Picture')}</span>
        )}
      </button>
    </div>
  )
})

/** A part that the copy made or took away is decided on as a whole. */
const WholeSection = view<{ section: ReviewSection }>(
  'merge/whole-section',
  ({ section }, { subscribe, translate }) => {
    const decided = sectionAction(subscribe('merge-review')!, section, subscribe('merge-decisions') ?? [])
    // Pressing the action that already holds sends none, which reopens the section: Accept on a
    // kept section undoes it, while Discard switches it to 'drop'.
    const choice = (action: 'keep' | 'drop', label: string) => (
      <UiKitButton
        variant="outline"
        size="sm"
        label={label}
        pressed={decided === action}
        event={event('merge/decide-section', { key: section.key, ...(decided !== action && { action }) })}
      />
    )
    // Two wordings are enough, because the panel shows this view just for sections that pass
    // isWhole.
    return (
      <div className="tw:grid tw:gap-2 tw:py-3 tw:pr-4 tw:pl-9">
        {section.kind === 'insert'
          ? translate('merge.part-created', 'Sub-Doc created')
          : translate('merge.part-removed', 'Sub-Doc removed')}
        <span className="tw:flex tw:gap-2">
          {choice('keep', translate('merge.accept', 'Accept'))}
          {choice('drop', translate('merge.discard', 'Discard'))}
        </span>
      </div>
    )
  },
)

/**
 * Tells an empty section from one whose changes are hidden by the filter. In the second case the
 * whole line is a button that clears the filter.
 */
const NoChanges = view('merge/no-changes', (_props, { subscribe, translate }) => {
  const filter = subscribe('ui-value', 'merge-filter')
  if (!filter) return <p className="merge-none">{translate('merge.no-changes', '0 changes')}</p>
  return (
    <UiKitButton
      variant="quiet"
      className="tw:mx-6 tw:mt-2 tw:justify-start"
      event={event('set-ui-value', { key: 'merge-filter' })}
      label={
        <>
          {filter === 'unread'
            ? translate('merge.no-unread', '0 unread changes')
            : translate('merge.no-unresolved', '0 unresolved changes')}{' '}
          <span className="tw:text-primary-text">{translate('merge.show-all', 'Show all')}</span>
        </>
      }
    />
  )
})

/** Everything that there is to decide: the parts that the copy changed, and the changes of the one on show. */
export const ReviewPanel = view('merge/review-panel', (_props, { subscribe, translate }) => {
  // The first section is the script and gets no entry here. If it is the only one, the block of
  // sections is left out.
  const [, ...others] = subscribe('merge-review')?.sections ?? []
  const section = subscribe('merge-section')
  // The list after filtering, so it can be empty although the section has changes. A whole section
  // is tested for first, as it gets its two buttons whatever the list holds. Rows are keyed by
  // their change's first paragraph, which must therefore not open two changes.
  const hunks = subscribe('merge-list')
  return (
    <aside className="merge-panel" aria-label={translate('merge.panel', 'Changes to review')}>
      {others.length > 0 && (
        <div className="merge-sections">
          {others.map((each) => (
            <SectionEntry key={each.key} section={each} />
          ))}
        </div>
      )}
      <Tabs />
      {section && isWhole(section) ? (
        <WholeSection section={section} />
      ) : hunks.length === 0 ? (
        <NoChanges />
      ) : (
        <div className="tw:min-h-0 tw:flex-1">
          <WindowedList
            listId="merge-changes"
            items={hunks}
            itemKey={(_index, { paragraphIds: [id] }) => id}
            paddingTop="8px"
            paddingBottom="2rem"
            renderItem={(_index, hunk) => <ChangeRow hunk={hunk} />}
          />
        </div>
      )}
    </aside>
  )
})
