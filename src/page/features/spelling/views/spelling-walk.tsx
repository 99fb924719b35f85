/*
 * Shows the panel that leads through the mistakes one by one. The walk's position and whether it
 * is running are in the spelling state; the panel finds the mistake at that position, has it
 * marked on the page and turns keys and buttons into events. An invisible input holds the keyboard
 * meanwhile, and losing it for longer than a moment is reported as an event. Without mode nothing
 * is drawn.
 */
import { type KeyboardEvent, useEffect, useLayoutEffect, useRef } from 'react'
import { type AppEvent, event, type ViewContext, view } from '#page/core'
import { UiKitButton, UiShortcutKeys } from '#page/kit'
import type { Misspelling } from '../types'
import { mistakeAt } from '../walk'

/**
 * This goes with the keys in eventFor: Enter for the first, 2 to 5 for the others. A higher number
 * would need more keys there.
 */
const shown = 5
/** So long something else may have the keyboard before the walk counts as interrupted. */
const grace = 100

/** What a key does at a mistake. */
function eventFor({ key, ctrlKey, metaKey }: KeyboardEvent, index: number, any: boolean): AppEvent | undefined {
  // Enter ends the walk when there is no mistake to apply it to, so this test has to come before
  // the one for Enter below.
  if (key === 'Escape' || (key === 'Enter' && !any)) return event('spellcheck-mode', {})
  if (key === 'ArrowLeft') return event('go-to-spelling-mistake', { index: index - 1 })
  if (key === 'ArrowRight' || key === 'Tab') return event('go-to-spelling-mistake', { index: index + 1 })
  if (key === 'Enter') return event('apply-spelling-choice', ctrlKey || metaKey ? { learn: true } : { index: 0 })
  // The digits count from one, as the panel shows them: 3 gives index 2. The key 1 does nothing,
  // as Enter stands for the first suggestion.
  return /^[2-5]$/.test(key) ? event('apply-spelling-choice', { index: Number(key) - 1 }) : undefined
}

/** Marks the word on the page that the walk has come to. */
function useMarkedWord({ dispatch }: ViewContext, mistake: Misspelling | undefined): void {
  const { paragraphId, field, start = 0, end = 0 } = mistake ?? {}
  // Depends on the single values, because a list made anew holds new objects, and the word would
  // then be marked again without having moved. When it does move, the cleanup takes the old mark
  // away before the new one is set.
  useEffect(() => {
    if (!paragraphId) return undefined
    const mark = (decorations: readonly { start: number; end: number; className: string }[]) =>
      dispatch(event('decorate-text', { paragraphId, field, source: 'spelling-walk', decorations }))
    mark([{ start, end, className: 'page-text-selected' }])
    return () => mark([])
  }, [paragraphId, field, start, end])
}

/** Leads through all mistakes of the script, with the keys of a list. */
export const SpellingWalk = view('spelling/spelling-walk', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const input = useRef<HTMLInputElement>(null)
  const { mode, suggestions } = subscribe('spelling-state') ?? {}
  // A yes or no rather than mode itself, so that focus is taken when the walk opens and not again
  // at each step.
  const active = mode !== undefined
  // No key comes between what is seen and this: Escape would leave nobody with the keyboard.
  useLayoutEffect(() => {
    if (active) input.current?.focus()
  }, [active])
  const mistakes = subscribe('spelling-mistakes')
  const mistake = mode && mistakeAt(mistakes, mode.index)
  // A paused walk passes no mistake, which takes the mark off the page. This hook has to stay
  // above the return below, since React needs the same hooks called at each render.
  useMarkedWord(context, mode?.running ? mistake : undefined)
  if (!mode) return null
  // Suggestions for another word are not shown. With neither suggestions nor a mistake both sides
  // are undefined and equal, and the inner fallback gives the empty list.
  const list = suggestions?.word === mistake?.word ? (suggestions?.list.slice(0, shown) ?? []) : []
  return (
    <section
      aria-label={translate('spelling.check', 'Spellcheck')}
      className="tw:fixed tw:right-4 tw:bottom-4 tw:z-(--z-menu) tw:w-60 tw:rounded-lg tw:bg-popover tw:p-3 tw:shadow-tool"
      onMouseDown={(event) => event.preventDefault()}
    >
      <input
        ref={input}
        aria-label={translate('spelling.keys', 'Keys of the spellcheck')}
        className="tw:absolute tw:size-0 tw:opacity-0"
        onKeyDown={(event) => {
          // Prevented for every key, known or not, so nothing is typed into the input and Tab
          // doesn't leave it.
          event.preventDefault()
          event.stopPropagation()
          const done = eventFor(event, mode.index, mistake !== undefined)
          if (done) dispatch(done)
        }}
        onBlur={() =>
          setTimeout(() => {
            // Looked at only after the wait: focus that is back by then counts as never lost.
            if (document.activeElement !== input.current) dispatch(event('spellcheck-input-blurred'))
          }, grace)
        }
      />
      <div role="status">
        {!mode.running && translate('spelling.paused', 'Spellcheck is paused')}
        {mode.running && !mistake && translate('spelling.none', 'No spelling mistakes found')}
        {mode.running && mistake && <strong className="tw:written">{mistake.word}</strong>}
      </div>
      {mode.running && mistake && (
        <div className="tw:flex tw:flex-col tw:py-2">
          {list.map((suggestion, index) => (
            <UiKitButton
              key={suggestion}
              variant="quiet"
              className="tw:written"
              label={suggestion}
              shortcut={{ key: index === 0 ? 'Enter' : String(index + 1) }}
              event={event('apply-spelling-choice', { index })}
            />
          ))}
          {list.length === 0 && (
            <p className="tw:text-muted-foreground">{translate('spelling.no-suggestions', 'No suggestions')}</p>
          )}
          <UiKitButton
            variant="quiet"
            label={translate('spelling.learn-short', 'Learn')}
            shortcut={{ mod: true, key: 'Enter' }}
            event={event('apply-spelling-choice', { learn: true })}
          />
        </div>
      )}
      <footer className="tw:flex tw:items-center tw:justify-between tw:pt-2">
        <UiKitButton
          variant="outline"
          size="sm"
          label={translate('spelling.stop', 'Stop')}
          event={event('spellcheck-mode', {})}
        >
          {mode.running && <UiShortcutKeys shortcut={{ key: 'Escape' }} />}
        </UiKitButton>
        {mode.running
          ? mistake && (
              <UiKitButton
                size="sm"
                variant="outline"
                label={translate('spelling.next', 'Next')}
                event={event('go-to-spelling-mistake', { index: mode.index + 1 })}
              />
            )
          : mistakes.length > 0 && (
              <UiKitButton
                size="sm"
                variant="outline"
                icon="phosphor/play"
                label={translate('spelling.continue', 'Continue')}
                onClick={() => {
                  // Focus is taken by hand here, as active stays true through a pause and the
                  // layout effect won't run again.
                  input.current?.focus()
                  dispatch(event('continue-spellcheck'))
                }}
              />
            )}
      </footer>
    </section>
  )
})
