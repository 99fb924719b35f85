/*
 * Draws the card of the guide under way and a ring around what its current step points at. The
 * `skill-center` subscription says which skill and step that is, `skillById` supplies the wording,
 * and `GuidePart` draws each part of it. While the guide is visible, `usePointing` measures the
 * window on every animation frame, moves the ring itself and hands back a corner for the card. The
 * buttons only send events; the next step arrives through the subscription.
 */
import { useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { event, view } from '#page/core'
import { cn, topDialog, UiIcon, UiKitButton, UiShortcutKeys } from '#page/kit'
import { type Part, type Step, skillById } from '../content'
import { Words } from '../words'
import { type Corner, freeCorner, shownPlace, takenPlaces } from './places'

const GuidePart = view<{ part: Part }>('skills/guide-part', ({ part }, { translate }) => {
  if ('info' in part)
    return (
      <p>
        <Words text={part.info} />
      </p>
    )
  if ('type' in part)
    return (
      <code className="tw:justify-self-start tw:rounded-sm tw:bg-light-ui-off tw:px-1.5 tw:py-0.5 tw:font-script tw:text-[13px] tw:select-text">
        {translate(...part.type)}
      </code>
    )
  if ('shortcut' in part) return <UiShortcutKeys shortcut={part.shortcut} className="tw:justify-self-start" />
  if ('cta' in part)
    return (
      <UiKitButton
        size="sm"
        keepFocus
        className="tw:mt-1 tw:justify-self-start"
        label={translate(...part.cta)}
        event={event('tutorial-advance', { manual: true })}
      />
    )
  // A part that has only an `icon` draws nothing here: `GuideCard` shows it large beside the text.
  return null
})

/** Keeps the ring around what is pointed at, wherever that goes, and the card away from what somebody is at. */
function usePointing(at: Step['at'], isShown: boolean) {
  const card = useRef<HTMLElement>(null)
  const ring = useRef<HTMLDivElement>(null)
  const [corner, setCorner] = useState<Corner>('bottom-right')
  useEffect(() => {
    if (!isShown) return
    let frame = 0
    const follow = () => {
      // Booked before anything can return early, so the loop outlives frames in which nothing is
      // mounted or pointed at.
      frame = requestAnimationFrame(follow)
      if (!card.current || !ring.current) return
      const place = at && shownPlace(at, card.current)
      const taken = takenPlaces(card.current, place)
      const size = [card.current.offsetWidth, card.current.offsetHeight] as const
      // The updater reads the current corner without making it a dependency, which would restart
      // the loop at each move. An unchanged corner causes no lasting render work, as React drops
      // equal state.
      setCorner((now) => freeCorner(now, taken, size, [innerWidth, innerHeight]))
      // Written straight to the element, so that following something that scrolls needs no render.
      // The inline `display` overrides the class that hides the ring at first.
      const { style } = ring.current
      style.display = place ? 'block' : 'none'
      if (!place) return
      // Two pixels of room on every side: a place from 100 to 180 across gives a ring that starts
      // at 98 and is 84 wide.
      style.translate = `${place.left - 2}px ${place.top - 2}px`
      style.width = `${place.right - place.left + 4}px`
      style.height = `${place.bottom - place.top + 4}px`
    }
    follow()
    return () => cancelAnimationFrame(frame)
  }, [at, isShown])
  return { card, ring, corner }
}

/**
 * These must agree with `boxAt` in places.ts, which works out in numbers what the card would cover
 * in each corner. There the lower corners keep 56 + 16 = 72 pixels free, which is `bottom-18` at
 * the usual root font size.
 */
const cornerClass: Record<Corner, string> = {
  'bottom-right': 'tw:right-4 tw:bottom-18',
  'top-right': 'tw:top-[calc(var(--top-bar)+var(--tool-row)+16px)] tw:right-4',
  'bottom-left': 'tw:bottom-18 tw:left-4',
  'top-left': 'tw:top-[calc(var(--top-bar)+var(--tool-row)+16px)] tw:left-4',
}

/** The step that somebody is at. It takes neither the keyboard nor the place where they work. */
export const GuideCard = view('skills/guide-card', (_props, { subscribe, translate }) => {
  // An invisible guide still has its card in the page, so that it can fade out; only the ring goes
  // at once.
  const { id, step: place, visible = false } = subscribe('skill-center')?.guide ?? {}
  const skill = id && skillById[id]
  // Compared with undefined because step 0 is a real step. Without a step the card shows the
  // introduction, points at nothing, and has its skip button disabled.
  const step = place === undefined ? undefined : skill?.steps[place]
  // Has to stay above the early return below, since hooks must run in the same order on every
  // render.
  const { card, ring, corner } = usePointing(step?.at, visible)
  const parts = (step ? step.parts : skill?.intro) ?? []
  const picture = parts.find((part) => 'icon' in part)
  if (!skill) return null
  // A dialog makes everything outside itself unreachable.
  return createPortal(
    <>
      {visible && (
        <div
          ref={ring}
          data-slot="guide-ring"
          aria-hidden
          className="tw:pointer-events-none tw:fixed tw:top-0 tw:left-0 tw:z-(--z-toast) tw:hidden tw:rounded-sm tw:shadow-[0_0_0_2px_var(--mark)]"
        />
      )}
      <section
        ref={card}
        aria-label={translate('skills.guide', 'Guide')}
        aria-live="polite"
        className={cn(
          'tw:fixed tw:z-(--z-toast) tw:w-96 tw:max-w-[calc(100vw-32px)] tw:overflow-hidden tw:rounded-lg tw:bg-popover tw:text-sm tw:text-foreground tw:shadow-dialog',
          cornerClass[corner],
          visible
            ? 'tw:[transition:translate_300ms_ease,opacity_600ms_ease]'
            : 'tw:invisible tw:pointer-events-none tw:translate-x-1/5 tw:opacity-0 tw:[transition:translate_600ms_ease,opacity_300ms_ease,visibility_0s_300ms]',
        )}
      >
        <div className="tw:flex tw:gap-4 tw:p-5 tw:pb-4">
          {picture && <UiIcon icon={picture.icon} size={48} className="tw:-mt-1 tw:text-mark" />}
          <div className="tw:grid tw:flex-1 tw:gap-2">
            <h3 className="tw:text-xs tw:font-medium tw:text-muted-foreground">{translate(...skill.title)}</h3>
            {parts.map((part, index) => (
              <GuidePart key={index} part={part} />
            ))}
          </div>
        </div>
        <footer className="tw:flex tw:justify-end tw:gap-2 tw:border-t tw:border-border tw:bg-light-ui-off/50 tw:px-3 tw:py-2">
          <UiKitButton
            variant="quiet"
            size="sm"
            keepFocus
            label={translate('skills.skip', 'Skip Step')}
            disabled={!step?.done}
            event={step?.skip ?? event('tutorial-advance', { manual: true })}
          />
          <UiKitButton
            variant="quiet"
            size="sm"
            keepFocus
            label={translate('skills.exit', 'Exit Guide')}
            event={event('tutorial-exit')}
          />
        </footer>
      </section>
    </>,
    topDialog() ?? document.body,
  )
})
