/*
 * Covers the page while the mode has a state, and guards what is typed into the text beneath.
 * Presses are caught on the document and judged by `refusal`: they are either stopped and answered
 * with an event, or left to the page and recorded. Those events change the state that the overlay
 * subscribes to, and from it come the last letters, the encouragement and the backdrop.
 */
import { useEffect, useState } from 'react'
import { event, type System, view } from '#page/core'
import { cn, UiIcon, UiKitButton } from '#page/kit'
import { refusal } from './key-guard'
import type { RefusedKind } from './types'
import './drunk-mode.css'

const texts: Record<RefusedKind | 'none', readonly [key: string, text: string]> = {
  deleted: ['drunk.deleted', "Don't worry about typos, keep going..."],
  moved: ['drunk.moved', 'No going back, keep going...'],
  none: ['drunk.none', 'Keep writing...'],
}

/** Hears of everything that is typed before the page does, and lets through only what goes forwards. */
function useKeyGuard(system: System, active: boolean): void {
  // Capturing on the document comes before handlers on the elements inside it, so a refused key is
  // stopped before they act. The effect depends on whether the mode is on, not on its state, so a
  // keystroke doesn't attach the listeners anew.
  useEffect(() => {
    if (!active) return undefined
    // One signal takes all three listeners away together, when the mode ends or the overlay
    // unmounts.
    const listening = new AbortController()
    const options = { capture: true, signal: listening.signal }
    const stop = (event: Event) => {
      event.preventDefault()
      event.stopImmediatePropagation()
    }
    const record = (key: string) => system.dispatch(event('drunk-mode-keystroke', { key }))
    document.addEventListener(
      'keydown',
      (event) => {
        // The buttons that end the mode keep their keys.
        if (event.isComposing || (event.target instanceof Element && event.target.closest('button'))) return
        // Undefined means that the key writes: `a` goes on to the page and is recorded, while
        // Backspace is stopped and answered. Shift passes too, but its name is longer than one
        // character, so it leaves no trace among the letters.
        const refused = refusal(event)
        if (refused) {
          stop(event)
          system.dispatch(refused)
        } else if (event.key.length === 1 || event.key === 'Enter') record(event.key)
      },
      options,
    )
    // Presses during a composition are skipped above, so its result is recorded here. Spreading
    // splits by code point: `né`, composed as one, adds two entries, and an abandoned composition
    // with empty data adds none.
    document.addEventListener('compositionend', ({ data }) => [...data].forEach(record), options)
    // Keyboards on glass delete without a key.
    document.addEventListener(
      'beforeinput',
      (inputEvent) => {
        // An input method may take back its own letters while it composes, and has to be let
        // through. A Backspace refused at `keydown` doesn't come this far, so it is answered once.
        if (!inputEvent.inputType.startsWith('delete') || inputEvent.isComposing) return
        stop(inputEvent)
        system.dispatch(event('drunk-mode-key-refused', { kind: 'deleted' }))
      },
      options,
    )
    return () => listening.abort()
  }, [system, active])
}

/** The letters typed last, the newest the strongest. */
const Keystrokes = ({ keystrokes }: { keystrokes: readonly string[] }) => (
  <p
    aria-hidden
    className="tw:written tw:flex tw:w-1/2 tw:items-center tw:justify-end tw:self-center drunk-letters tw:font-semibold tw:whitespace-pre"
  >
    {keystrokes.map((key, index) => (
      <span key={index} style={{ opacity: 1 - (keystrokes.length - index) / 10 }}>
        {key === 'Enter' ? <UiIcon icon="phosphor/arrow-elbow-down-left" size={32} /> : key}
      </span>
    ))}
    <span className="drunk-caret tw:text-mark">|</span>
  </p>
)

/** Lies over the page while there is no way back: what was typed last, and a word of encouragement. */
export const DrunkModeOverlay = view('drunk-mode/drunk-mode-overlay', (_props, context) => {
  const { subscribe, dispatch, translate, system } = context
  const mode = subscribe('drunk-mode')
  const [hovered, setHovered] = useState(false)
  // Has to stand before the early return, as hooks must run in the same order at each render.
  useKeyGuard(system, mode !== undefined)
  if (!mode) return null
  // Without a refusal, as at the start or after Home, this falls back to "Keep writing...".
  const [key, text] = texts[mode.refusal ?? 'none']
  const fading = 'tw:transition-opacity tw:duration-1000'
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps the pointer from the text below
    // biome-ignore lint/a11y/useKeyWithClickEvents: keys go on writing
    <div
      className={cn(
        'tw:fixed tw:inset-0 tw:z-(--z-sheet) tw:flex tw:flex-col tw:transition-colors tw:duration-1000',
        mode.backdrop ? 'tw:bg-background/80' : 'tw:bg-background/0',
      )}
      onMouseDown={(event) => event.preventDefault()}
      onClick={(mouseEvent) => {
        mouseEvent.stopPropagation()
        // The prevented mouse press leaves the focus where it was; this asks for the writing place
        // again.
        dispatch(event('drunk-mode-overlay-click'))
      }}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: it shows the buttons in it, which keys reach anyway */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: the buttons take them */}
      <div
        className={cn(
          'tw:flex tw:justify-end tw:gap-1 tw:bg-background tw:p-2 tw:focus-within:opacity-100',
          fading,
          hovered ? 'tw:opacity-100' : 'tw:opacity-0',
        )}
        onMouseEnter={() => setHovered(true)}
        onMouseLeave={() => setHovered(false)}
        onClick={(event) => event.stopPropagation()}
      >
        <UiKitButton
          variant="quiet"
          icon="phosphor/list-magnifying-glass"
          tooltip={translate('drunk.review', 'Exit & Review change')}
          event={event('exit-drunk-mode', { review: true })}
        />
        <UiKitButton
          variant="quiet"
          icon="phosphor/x"
          tooltip={translate('drunk.exit', 'Exit drunk mode')}
          event={event('exit-drunk-mode', {})}
        />
      </div>
      <div className="tw:flex tw:flex-1 tw:flex-col tw:items-center tw:justify-center tw:gap-6 tw:pb-20">
        <UiIcon
          icon="phosphor/martini"
          size={32}
          className={cn('tw:text-mark', fading, mode.backdrop ? 'tw:opacity-90' : 'tw:opacity-0')}
        />
        <p
          role="status"
          className={cn('tw:text-xl tw:text-muted-foreground', fading, mode.message ? 'tw:opacity-90' : 'tw:opacity-0')}
        >
          {translate(key, text)}
        </p>
        <Keystrokes keystrokes={mode.keystrokes} />
      </div>
    </div>
  )
})
