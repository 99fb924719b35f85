/*
 * Holds the buttons and chips that the find views on wide and narrow screens share: close, step,
 * replace and choose a place. They read the state to know whether they are enabled or pressed and
 * send events for everything they do. `keepKeyboard` belongs on the section around them: it leaves
 * the focus where it was during a press, and the close button relies on that to tell where
 * somebody was writing.
 */
import { type MouseEvent, useRef } from 'react'
import { event, view } from '#page/core'
import { UiKitButton, type UiKitButtonProps } from '#page/kit'
import { offeredSections } from '../state'

type Size = UiKitButtonProps['size']

/** A press on a tool leaves the keyboard where it is: in the find field, or in the text. */
export const keepKeyboard = (event: MouseEvent) => {
  // Cancelling the mousedown stops the browser from moving the focus, while the click still
  // arrives. Inputs are excepted, because there a press has to set the caret.
  if (!(event.target as Element).closest('input')) event.preventDefault()
}

/** Whoever is in the text already stays there. */
export const CloseButton = view<{ size: Size }>('find/close-button', ({ size }, { dispatch, translate }) => {
  const button = useRef<HTMLButtonElement>(null)
  const close = () => {
    // True when the focus is outside the search region around this button. It is asked at the
    // moment of closing, before the event can take the region away.
    const stay = !button.current?.closest('[role=search]')?.contains(document.activeElement)
    dispatch(event('close-search', { stay }))
  }
  return (
    <UiKitButton
      ref={button}
      variant="quiet"
      size={size}
      icon="phosphor/x"
      tooltip={translate('find.close', 'Close')}
      onClick={close}
    />
  )
})

export const StepButtons = view<{ size: Size }>('find/step-buttons', ({ size }, context) => {
  const { subscribe, translate } = context
  // With no listed match there is nowhere to step to, so both buttons are disabled together.
  const disabled = subscribe('listed-matches').length === 0
  // `true` comes first, which puts the button for the previous result before the one for the next.
  return [true, false].map((previous) => (
    <UiKitButton
      key={String(previous)}
      variant="quiet"
      size={size}
      icon={previous ? 'phosphor/caret-up' : 'phosphor/caret-down'}
      disabled={disabled}
      tooltip={previous ? translate('find.previous', 'Previous result') : translate('find.next', 'Next result')}
      event={event('next-search-result', { previous })}
    />
  ))
})

export const ReplaceButtons = view<{ size: Size }>('find/replace-buttons', ({ size }, context) => {
  const { subscribe, translate } = context
  const canEdit = subscribe('can-edit-topic?')
  // Both buttons are disabled for the same two reasons, but only the missing right to edit is
  // explained in a tooltip.
  const common: UiKitButtonProps = {
    variant: 'outline',
    size,
    disabled: !canEdit || subscribe('listed-matches').length === 0,
    tooltip: canEdit ? undefined : translate('find.read-only', 'You can read this document, but not edit it.'),
  }
  return (
    <>
      <UiKitButton {...common} label={translate('find.replace-one', 'Replace One')} event={event('replace-one')} />
      <UiKitButton {...common} label={translate('find.replace-all', 'Replace All')} event={event('replace-all')} />
    </>
  )
})

interface PlaceChipProps {
  /**
   * Left out for the chip that stands for all places. No filter is `undefined` too, so that chip
   * shows as pressed when nothing is chosen, and pressing it sends the event without a section.
   */
  section?: string
  label: string
  count: number
}

const PlaceChip = view<PlaceChipProps>('find/place-chip', ({ section, label, count }, { subscribe }) => (
  <UiKitButton
    variant="quiet"
    size="sm"
    pressed={subscribe('find-state').filter === section}
    label={label}
    event={event('filter-results-by-section', { section })}
  >
    <span className="tw:text-xs tw:font-normal tw:text-faint-foreground tw:tabular-nums tw:in-aria-pressed:text-primary-text">
      {count}
    </span>
  </UiKitButton>
))

/** Where something was found, and how often; one of them can be chosen to see only that. */
export const PlaceChips = view('find/place-chips', (_props, context) => {
  const { subscribe, translate, system, appId } = context
  const { all, sections } = subscribe('search-counts')
  // The sections on offer decide which chips there are, not the counts, so one without an entry in
  // `sections` still gets a chip, with 0.
  return (
    <div
      role="group"
      aria-label={translate('find.places', 'Places')}
      className="tw:no-scrollbar tw:flex tw:shrink-0 tw:gap-1 tw:overflow-x-auto tw:px-2 tw:pb-2 tw:phone:px-3 tw:phone:pt-1"
    >
      <PlaceChip label={translate('find.all', 'All')} count={all} />
      {offeredSections(system.registry, subscribe, appId).map(([section, { label }]) => (
        <PlaceChip
          key={section}
          section={section}
          label={translate(`find.section-${section}`, label)}
          count={sections[section] ?? 0}
        />
      ))}
    </div>
  )
})
