/*
 * Shows the small menu beside a misspelled word: suggestions, learning the word, and the check of
 * the whole document. It is open as long as the spelling state has a popover, which also carries
 * the word and the point to anchor at. Suggestions are stored separately and may come later, so
 * the list can start empty and fill while the menu is open.
 */
import { useRef } from 'react'
import { event, view } from '#page/core'
import { UiAnchoredPopover, UiKitButton } from '#page/kit'

const mostSuggestions = 10

/** What a misspelled word may have meant. */
export const SpellingPopover = view('spelling/spelling-popover', (_props, { subscribe, translate }) => {
  const { popover, suggestions } = subscribe('spelling-state') ?? {}
  const box = useRef<HTMLDivElement>(null)
  const first = useRef<HTMLElement>(null)
  /** Enter takes the first suggestion, however late that comes, and nothing else by itself. */
  const takesEnter = (button: HTMLElement | null) => {
    // React calls this with the button when it appears and with null when it goes. Focus moves
    // only if it still rests on the box; a writer who has moved on to another button isn't pulled
    // back.
    first.current = button
    if (button && document.activeElement === box.current) button.focus()
  }
  // The state keeps the answer for the word asked about last. If that was Thier while the menu is
  // open at tyde, the list stays empty.
  const list = popover && suggestions?.word === popover.word ? suggestions.list.slice(0, mostSuggestions) : []
  return (
    <UiAnchoredPopover
      open={popover !== undefined}
      anchor={popover && { getBoundingClientRect: () => new DOMRect(popover.rect.x, popover.rect.y, 0, 12) }}
      align="center"
      aria-label={translate('spelling.suggestions', 'Spelling')}
      closeEvent={event('close-spelling-popover')}
      initialFocus={() => first.current ?? box.current}
    >
      <div ref={box} tabIndex={-1} className="tw:flex tw:min-w-44 tw:flex-col tw:p-1 tw:outline-none">
        {popover &&
          list.map((suggestion, index) => (
            <UiKitButton
              key={suggestion}
              {...(index === 0 && { ref: takesEnter })}
              variant="quiet"
              className="tw:written tw:justify-start"
              label={suggestion}
              event={event('replace-misspelling', { mistake: popover, suggestion })}
            />
          ))}
        {list.length > 0 && <hr className="tw:my-1 tw:border-border" />}
        {popover && (
          <UiKitButton
            variant="quiet"
            className="tw:justify-start"
            label={translate('spelling.learn', 'Learn spelling')}
            event={event('learn-spelling', { word: popover.word })}
          />
        )}
        <UiKitButton
          variant="quiet"
          className="tw:justify-start"
          label={translate('spelling.document', 'Spellcheck document')}
          event={event('spellcheck-mode', { force: true })}
        />
      </div>
    </UiAnchoredPopover>
  )
})
