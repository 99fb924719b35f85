/*
 * Puts the find and replace panel together from the fields, tools, notes and results beside it. It
 * keeps no state of its own: `find-state` says what is open, and the buttons send events to change
 * that. From those options and the number of matches it works out whether the list, a note, the
 * chips or the advanced options are shown. The list and the options are loaded lazily, each under
 * its own `Suspense`, so that one can appear while the other is still on its way.
 */
import { Suspense } from 'react'
import { event, view } from '#page/core'
import { cn, UiKitButton } from '#page/kit'
import { ReplaceField, SearchField } from './field'
import { Results, SearchOptions } from './later-parts'
import { NothingNote, ReplacedNote } from './notes'
import { CloseButton, keepKeyboard, PlaceChips, ReplaceButtons, StepButtons } from './tools'

/** Floats over the sheet, which scrolls clear of it. Texts that are shown in its place make room. */
export const FindPanel = view('find/find-panel', (_props, { subscribe, system, translate }) => {
  const { text, options, found, filter, replacedCount } = subscribe('find-state')
  // An option that was never set counts as off, so the list is shown from the start, while the
  // replace field and the advanced options are closed.
  const { replacing = false, advanced = false, listHidden = false } = options
  const hasMatches = subscribe('listed-matches').length > 0
  const isListed = !listHidden && hasMatches
  // Compared with `undefined` and not tested for truth, because a count of 0 is an outcome that
  // has to be told too.
  const isReplaced = replacedCount !== undefined
  // Nothing was found only once a search has given a result, so `found` must be there and the
  // query must not be empty. After a replacement its own note speaks: when all 5 matches were
  // replaced and none is left, a second note saying there are no results would only confuse.
  const hasNote = !listHidden && !hasMatches && text !== '' && found !== undefined && !isReplaced
  const sections = Object.values(system.registry('findSections'))
  // If some section reports that it is in view, the panel stands in the flow and takes up room;
  // otherwise it floats. The fixed height is given only for the list or the options, so a note
  // alone leaves it low. In the lower grid an empty `div` stands in for a missing or loading list,
  // because without it the options would slide into the first column.
  return (
    <section
      role="search"
      data-over-text
      aria-label={translate('find.title', 'Find and replace')}
      onMouseDown={keepKeyboard}
      className={cn(
        'tw:z-(--z-bar) tw:flex tw:w-155 tw:max-w-[calc(100%-16px)] tw:flex-col tw:overflow-hidden tw:rounded-lg tw:bg-popover tw:shadow-tool',
        sections.some(({ isInView }) => isInView?.(subscribe))
          ? 'tw:relative tw:my-2 tw:shrink-0 tw:self-center'
          : 'tw:absolute tw:top-[calc(var(--tool-row)+8px)] tw:left-1/2 tw:-translate-x-1/2',
        (isListed || advanced) && 'tw:h-[40vh] tw:min-h-72',
      )}
    >
      <div className="tw:grid tw:shrink-0 tw:grid-cols-[minmax(0,304px)_1fr] tw:items-center tw:gap-2 tw:p-2">
        <SearchField />
        <div className="tw:flex tw:items-center tw:gap-1">
          <StepButtons size="sm" />
          <UiKitButton
            variant="quiet"
            size="sm"
            aria-expanded={replacing}
            className={cn(replacing && 'tw:text-foreground')}
            label={translate('find.replace', 'Replace')}
            event={event('toggle-replace-field', {})}
          />
          <UiKitButton
            variant="quiet"
            size="sm"
            aria-expanded={advanced}
            className={cn('tw:[&_svg]:transition-transform', advanced && 'tw:text-foreground tw:[&_svg]:rotate-180')}
            caret
            label={translate('find.advanced', 'Advanced')}
            event={event('toggle-search-option', { path: 'advanced', noRerun: true })}
          />
          <span className="tw:flex-1" />
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/list"
            aria-expanded={!listHidden}
            className={cn(!listHidden && 'tw:text-foreground')}
            tooltip={
              listHidden
                ? translate('find.show-list', 'Show results list')
                : translate('find.hide-list', 'Hide results list')
            }
            event={event('toggle-search-option', { path: 'listHidden', noRerun: true })}
          />
          <CloseButton size="sm" />
        </div>
        {replacing && (
          <>
            <ReplaceField />
            <div className="tw:flex tw:gap-1">
              <ReplaceButtons size="sm" />
            </div>
          </>
        )}
      </div>
      {isReplaced && <ReplacedNote count={replacedCount} />}
      {!listHidden && (hasMatches || filter !== undefined) && <PlaceChips />}
      {(isListed || advanced || hasNote) && (
        <div
          className={cn(
            'tw:grid tw:min-h-0 tw:flex-1 tw:border-t tw:border-border',
            advanced && 'tw:grid-cols-[1fr_265px]',
          )}
        >
          <Suspense fallback={<div />}>{isListed ? <Results /> : <div>{hasNote && <NothingNote />}</div>}</Suspense>
          <Suspense>{advanced && <SearchOptions />}</Suspense>
        </div>
      )}
    </section>
  )
})
