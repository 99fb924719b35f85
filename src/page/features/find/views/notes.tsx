/*
 * Shows the short messages of the search: how much was replaced, with a button to undo it, and
 * that nothing was found, with a button that drops the section filter. Both take what they say
 * from props and state, and their buttons only send events.
 */
import { event, view } from '#page/core'
import { cn, UiKitButton } from '#page/kit'

const note =
  'tw:flex tw:h-12 tw:shrink-0 tw:items-center tw:justify-between tw:gap-3 tw:pr-3 tw:pl-10.5 tw:text-muted-foreground'

/** How much was replaced, and the way back. */
export const ReplacedNote = view<{ count: number }>('find/replaced-note', ({ count }, { translate }) => (
  <div role="status" className={cn(note, 'tw:border-t tw:border-border')}>
    {count === 1
      ? translate('find.replaced-one', 'Replaced 1 occurrence')
      : translate('find.replaced', 'Replaced %1 occurrences', [count])}
    {count > 0 && (
      <UiKitButton variant="quiet" size="sm" label={translate('find.undo', 'Undo')} event={event('undo-replace-all')} />
    )}
  </div>
))

/** In place of the list: that there is nothing. */
export const NothingNote = view('find/nothing-note', (_props, { subscribe, translate, system }) => {
  const { text, filter } = subscribe('find-state')
  const { all } = subscribe('search-counts')
  // With no filter, or a filter whose section isn't registered, this is undefined and the sentence
  // without a place is used.
  const label = filter && system.registry('findSections')[filter]?.label
  // The translation gets `%2` where the searched words belong and is then split there, so that
  // they can have their own styling wherever a language puts them. "No results for '%1'." becomes
  // "No results for '" and "'." around the text.
  const [before, after] = (
    label
      ? translate('find.none-in', "No %1 results for '%2'.", [translate(`find.section-${filter}`, label), '%2'])
      : translate('find.none', "No results for '%1'.", ['%2'])
  ).split('%2')
  return (
    <div role="status" className={note}>
      <span className="tw:truncate">
        {before}
        <span className="tw:written tw:text-foreground">{text}</span>
        {after}
      </span>
      {filter && all > 0 && (
        <UiKitButton
          variant="quiet"
          size="sm"
          label={translate('find.view-all', 'View All')}
          event={event('filter-results-by-section', {})}
        />
      )}
    </div>
  )
})
