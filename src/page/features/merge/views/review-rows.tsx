/*
 * Draws the paragraphs under comparison as a windowed list, on one sheet or in two columns.
 * ReviewRows settles the layout and gives its scroll element to the list. A Row looks up its own
 * hunk and text by paragraph id, then draws either a single text or a Pair with main first and
 * copy second. A mouse press on a row selects its change, and FollowCurrent brings the row of a
 * newly current id into sight. Drafts, rows and decisions come from shared subscriptions, so only
 * the row, the layout and the hunk are handed down.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { effectiveFormat, type Paragraph, zoomFontSizes } from '#domain/document'
import type { Id } from '#domain/ids'
import type { Hunk, MergeAction, ReviewRow } from '#domain/merge'
import { event, setting, view } from '#page/core'
import { CitationRules, FootnoteRules } from '#page/editor'
import { cn, UiIcon, UiKitButton, useReadingKeys, WindowedList } from '#page/kit'
import type { MergeLayout } from '../types'
import { DecisionButton, sidesOf } from './decisions'
import { ReviewText } from './review-text'

/**
 * WindowedList is given this id and FollowCurrent looks up the list's state by it, so both have to
 * use the same one for the scroll handle to be found.
 */
const listId = 'merge-rows'

interface RowProps {
  row: ReviewRow
  layout: MergeLayout
}

/** What a decision means for each side, in words on the frame of a conflict. */
const SideLabel = view<{ side: 'main' | 'copy'; action: MergeAction | undefined; layout: MergeLayout }>(
  'merge/side-label',
  ({ side, action, layout }, { subscribe, translate }) => {
    // Undecided sides need no label in split layout, because SideNames already heads both columns.
    // The combined layout has no such heading, so there the drafts are named on the frame itself.
    if (!action && layout === 'split') return null
    if (!action) {
      const name = subscribe('merge-copy-name')
      return side === 'main' ? (
        <span className="merge-label merge-open">{translate('merge.main-draft', 'Main Draft')}</span>
      ) : (
        <span className={cn('merge-label merge-open', name && 'tw:written')}>
          {name || translate('merge.branch-copy', 'Branch Copy')}
        </span>
      )
    }
    // One action gives each side its own fate. The fate picks the text, the icon and the class, so
    // a further fate would need an entry in both maps below.
    const fate = sidesOf[action][side]
    const texts = {
      use: side === 'main' ? translate('merge.use-main', 'Use Main') : translate('merge.use-alt', 'Use Alt'),
      option: translate('merge.keep-option', 'Keep as Option'),
      discard:
        side === 'main'
          ? translate('merge.discard-main', 'Discard Main')
          : translate('merge.discard-alt', 'Discard Alt'),
    }
    const icon = { use: 'phosphor/check', option: 'phosphor/stack', discard: 'phosphor/x' } as const
    return (
      <span className={`merge-label merge-${fate}`}>
        <UiIcon icon={icon[fate]} size={12} />
        {texts[fate]}
      </span>
    )
  },
)

/** The decision stands at the first paragraph of its change; a line leads from there to the others. */
const RowDecision = view<{ hunk: Hunk | undefined; id: Id }>('merge/row-decision', ({ hunk, id }, { translate }) =>
  !hunk ? null : hunk.paragraphIds[0] === id ? (
    <span className="merge-row-decision">
      <DecisionButton hunk={hunk} />
      {hunk.kind === 'move' && (
        <UiIcon icon="phosphor/arrows-down-up" tooltip={translate('merge.moved', 'Moved')} className="tw:text-icon" />
      )}
    </span>
  ) : (
    <i className="merge-belongs" />
  ),
)

/**
 * Without an action this is undefined and adds no class. A side whose fate is 'discard' gets
 * 'merge-is-discard'.
 */
const fateClass = (action: MergeAction | undefined, side: 'main' | 'copy') =>
  action && `merge-is-${sidesOf[action][side]}`

/** Both wordings beside each other. */
const Pair = view<RowProps & { hunk: Hunk | undefined }>('merge/pair', (props, context) => {
  const { row, layout, hunk } = props
  const { id, isFormerPlace = false } = row
  const { subscribe, dispatch, translate } = context
  // The assertion leans on Row, which takes its paragraph from these drafts whenever it draws a
  // Pair and returns null if they are absent.
  const drafts = subscribe('merge-drafts')!
  // The frame and its labels belong to the place where the paragraph stands now, so the row for
  // its former place goes without them.
  const isConflict = hunk?.isConflict === true && !isFormerPlace
  const tried = subscribe('merge-tried')
  // An action being tried names one paragraph, but it counts for the whole hunk that holds it.
  const isTried = tried !== undefined && hunk?.paragraphIds.includes(tried.id) === true
  // While it is tried, that action replaces the stored one in labels and colours, and the
  // 'merge-decided' class is held back.
  const action = isTried ? tried.action : hunk?.action
  const isMove = hunk?.kind === 'move'
  // A moved paragraph stands in the main draft where it was, and where it is to go there is nothing yet.
  const main = isMove && !isFormerPlace ? undefined : drafts.main.paragraphs[id]
  const copy = drafts.copy.paragraphs[id]
  // Having the paragraph in a draft's record is not enough: its id must also be in that side's
  // set, or the column stays empty.
  const isInMain = subscribe('merge-main-ids').has(id)
  const isInCopy = subscribe('merge-copy-ids').has(id)
  // Main has to remain the first column, since FootnoteNumbers reaches it through
  // '.merge-side:first-child'.
  return (
    <div
      className={cn(
        'merge-pair',
        isConflict && 'merge-framed',
        isConflict && hunk.action && !isTried && 'merge-decided',
      )}
    >
      <div className={cn('merge-side', fateClass(action, 'main'))}>
        {isConflict && <SideLabel side="main" action={action} layout={layout} />}
        {main && isInMain && (
          <ReviewText paragraph={main} side="main" isMoved={isFormerPlace} isGhost={isFormerPlace && !isMove} />
        )}
      </div>
      <div className={cn('merge-side', fateClass(action, 'copy'))}>
        {isConflict && <SideLabel side="copy" action={action} layout={layout} />}
        {copy && isInCopy && <ReviewText paragraph={copy} isMoved={isMove} isGhost={isFormerPlace} />}
      </div>
      {isFormerPlace ? (
        <span className="merge-row-decision">
          <UiKitButton
            variant="quiet"
            size="xs"
            icon="phosphor/arrow-down"
            className="tw:bg-page"
            tooltip={translate('merge.go-to-moved', 'Scroll to paragraph')}
            onClick={() => dispatch(event('merge/select', { id }))}
          />
        </span>
      ) : (
        <RowDecision hunk={hunk} id={id} />
      )}
    </div>
  )
})

const Row = view<RowProps>('merge/row', ({ row, layout }, context) => {
  const { id, isFormerPlace } = row
  const { subscribe, dispatch } = context
  const preview = subscribe('merge-preview')
  const drafts = subscribe('merge-drafts')
  const hunk = subscribe('merge-hunk', id)
  // Split layout pairs every row. The combined one pairs conflicts alone, so a hunk without a
  // conflict stays on a single line there. A preview never pairs.
  const isPaired = !preview && (layout === 'split' || hunk?.isConflict)
  const plain = subscribe('merge-review')?.versions.main.paragraphs[id]
  // A preview has the first say. With a hunk or in split layout the copy's wording is preferred,
  // and main's is used for a paragraph the copy lacks. An unchanged paragraph on one sheet comes
  // from the main version of the review.
  const paragraph: Paragraph | undefined = preview
    ? preview.paragraphs[id]
    : hunk || layout === 'split'
      ? (drafts?.copy.paragraphs[id] ?? drafts?.main.paragraphs[id])
      : plain
  if (!paragraph) return null
  // The space is counted in lines: 2 becomes calc(2 * var(--line)), and a format without the value
  // gives 0.
  const { spaceBefore = 0 } = effectiveFormat(paragraph, subscribe('merge-format').elements[paragraph.kind])
  // A moved paragraph can have two rows with the same id; leaving out the former place keeps the
  // highlight on one of them.
  const isCurrent = !isFormerPlace && subscribe('merge-current?', id)
  // The element id is also left off the former place, so getElementById finds the row that
  // FollowCurrent wants. A press selects the hunk by its first paragraph, whichever of its rows
  // was hit.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard goes from change to change
    <div
      id={isFormerPlace ? undefined : `merge-row-${id}`}
      className={cn('merge-row', isCurrent && !preview && 'merge-current')}
      style={{ paddingTop: `calc(${spaceBefore} * var(--line))` }}
      onMouseDown={() => hunk && !isFormerPlace && dispatch(event('merge/select', { id: hunk.paragraphIds[0] }))}
    >
      {isPaired ? (
        <Pair row={row} layout={layout} hunk={hunk} />
      ) : (
        <div className={cn('merge-line', !preview && fateClass(hunk?.action, 'copy'))}>
          <ReviewText paragraph={paragraph} isMoved={!preview && hunk?.kind === 'move'} />
          {!preview && <RowDecision hunk={hunk} id={id} />}
        </div>
      )}
    </div>
  )
})

/** The change that is looked at comes into sight. */
const FollowCurrent = view('merge/follow-current', (_props, { subscribe }) => {
  const current = subscribe('merge-current-id')
  const rows = subscribe('merge-rows')
  const handle = subscribe('list-state', listId)?.handle
  // Runs for a new current id and again when the list's handle changes, so a change chosen before
  // there was a handle is still reached. New rows alone don't scroll.
  useEffect(() => {
    const element = current === undefined ? null : document.getElementById(`merge-row-${current}`)
    const area = document.getElementById('merge-area')?.getBoundingClientRect()
    const box = element?.getBoundingClientRect()
    // A row that is wholly in view stays put, so selecting it with the mouse doesn't make the page
    // jump.
    if (box && area && box.top >= area.top && box.bottom <= area.bottom) return
    // A row outside the window has no element to measure, so its place is taken from the data. The
    // former place is skipped because it bears the same id.
    const index = rows.findIndex(({ id, isFormerPlace }) => id === current && !isFormerPlace)
    if (index >= 0) handle?.scrollToIndex({ index, align: 'center' })
  }, [current, handle])
  return null
})

/** Which draft stands on which side. */
const SideNames = view('merge/side-names', (_props, { subscribe, translate }) => (
  <div className="merge-side-names">
    <span>
      <UiIcon icon="phosphor/file-text" size={12} />
      {translate('merge.main-draft', 'Main Draft')}
    </span>
    <span>
      <UiIcon icon="phosphor/git-branch" size={12} />
      <b className="tw:written">{subscribe('merge-copy-name') || translate('merge.branch-copy', 'Branch Copy')}</b>
    </span>
  </div>
))

/** Each side counts its own footnotes; those that only the main draft has stand on one sheet, too. */
const FootnoteNumbers = view('merge/footnote-numbers', (_props, { subscribe }) => {
  // In the merged labels the copy's number wins and main fills in what the copy lacks; the second
  // rule gives the main column its own numbers back. A footnote that is 3 in main and 4 in the
  // copy reads 4 in general and 3 in the first column.
  const { main, copy } = subscribe('merge-numbers')
  return (
    <>
      <FootnoteRules labels={{ ...main.footnotes, ...copy.footnotes }} />
      <FootnoteRules labels={main.footnotes} within=".merge-side:first-child" />
      <CitationRules {...copy.citations} />
      <CitationRules {...main.citations} within=".merge-side:first-child" />
    </>
  )
})

/** The part under review, on one sheet or on two sides of a seam. */
export const ReviewRows = view('merge/review-rows', (_props, { subscribe, dispatch }) => {
  // Kept as state, not as a ref, because the list is drawn only once the element exists and its
  // arrival must cause another render.
  const [scroller, setScroller] = useState<HTMLElement | null>(null)
  const rows = subscribe('merge-rows')
  // A preview shows a single result, so it overrides the chosen layout.
  const layout = subscribe('merge-preview') ? 'combined' : subscribe('merge-layout')
  const zoom = subscribe('user-setting', setting('display', 'zoom'))
  // An unset zoom counts as 0, and a zoom without an entry in the table takes the size of '0'.
  const size = zoomFontSizes[String(zoom ?? 0)] ?? zoomFontSizes['0']!
  const key = useRef(0)
  const shown = subscribe('merge-section')?.key
  // A layout effect, so a new section isn't painted at the old scroll position first. It also runs
  // before the effect in FollowCurrent, whose scrolling would otherwise be undone when both change
  // together.
  useLayoutEffect(() => {
    key.current += 1
    scroller?.scrollTo({ top: 0 })
  }, [shown])
  useReadingKeys({ current: scroller }, scroller ? shown : undefined)
  useEffect(() => dispatch(event('script-font-change')), [])
  // The list keys must differ for the two rows of a moved paragraph, hence 'p1' for where it
  // stands and 'p1 before' for where it was.
  return (
    <main className={cn('merge-area', `merge-${layout}`)} id="merge-area">
      {layout === 'split' && <SideNames />}
      <FootnoteNumbers />
      <div ref={setScroller} className="merge-scroller" tabIndex={-1}>
        <article
          className={cn('page merge-sheet', subscribe('script-font-state')?.fontClass)}
          style={{ ['--size' as string]: `${size}px` }}
        >
          {scroller && (
            <WindowedList
              listId={listId}
              items={rows}
              itemKey={(_index, { id, isFormerPlace }) => (isFormerPlace ? `${id} before` : id)}
              renderItem={(_index, row) => <Row row={row} layout={layout} />}
              scrollParent={scroller}
            />
          )}
        </article>
      </div>
      <FollowCurrent />
    </main>
  )
})
