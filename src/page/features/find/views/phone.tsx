/*
 * Splits the search into two strips for a phone: one with the query, the places, the notes and the
 * options, the other with the replacement and the step buttons. Neither passes anything to the
 * other; both work through the same state and events. There is no list of results here, so the
 * matches are reached by stepping. Without the right to edit, the second strip keeps just its step
 * buttons.
 */
import { Suspense } from 'react'
import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'
import { ReplaceField, SearchField } from './field'
import { SearchOptions } from './later-parts'
import { NothingNote, ReplacedNote } from './notes'
import { CloseButton, keepKeyboard, PlaceChips, ReplaceButtons, StepButtons } from './tools'

/** On a phone the words to find and the places stand above the text … */
export const PhoneFind = view('find/phone-find', (_props, { subscribe, translate }) => {
  const { text, options, found, replacedCount } = subscribe('find-state')
  // This is also true while no result has come in yet, which is why the note further down asks for
  // `found` as well, and for no replacement to have been counted.
  const isNothing = text !== '' && subscribe('listed-matches').length === 0
  // The strip takes at most half the height, so that text stays visible under it. `advanced` may
  // be unset, and comparing it with `true` makes `aria-expanded` a plain false then, where
  // `undefined` would drop the attribute.
  return (
    <section
      role="search"
      aria-label={translate('find.title', 'Find and replace')}
      onMouseDown={keepKeyboard}
      className="tw:flex tw:max-h-[50%] tw:shrink-0 tw:flex-col tw:border-b tw:border-border tw:bg-page"
    >
      <div className="tw:flex tw:h-14 tw:shrink-0 tw:items-center tw:pr-1 tw:pl-3">
        <SearchField />
        <UiKitButton
          variant="quiet"
          size="touch"
          icon="phosphor/sliders-horizontal"
          aria-expanded={options.advanced === true}
          tooltip={translate('find.advanced', 'Advanced')}
          event={event('toggle-search-option', { path: 'advanced', noRerun: true })}
        />
        <CloseButton size="touch" />
      </div>
      <PlaceChips />
      {replacedCount !== undefined && <ReplacedNote count={replacedCount} />}
      {isNothing && found && replacedCount === undefined && <NothingNote />}
      <Suspense>{options.advanced && <SearchOptions />}</Suspense>
    </section>
  )
})

/** … and what can take their place below it. */
export const PhoneReplace = view('find/phone-replace', (_props, { subscribe, translate }) => (
  <section
    role="search"
    aria-label={translate('find.replace', 'Replace')}
    onMouseDown={keepKeyboard}
    className="tw:shrink-0 tw:border-t tw:border-border tw:bg-page tw:px-3 tw:pt-2 tw:pb-7"
  >
    {subscribe('can-edit-topic?') && <ReplaceField />}
    <div className="tw:-ml-3 tw:flex tw:flex-wrap tw:items-center tw:justify-end tw:gap-2 tw:pt-2">
      <span className="tw:mr-auto tw:flex">
        <StepButtons size="touch" />
      </span>
      {subscribe('can-edit-topic?') && <ReplaceButtons size="lg" />}
    </div>
  </section>
))
