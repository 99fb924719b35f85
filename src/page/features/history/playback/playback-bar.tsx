/*
 * Draws the controls for walking through the edits of a version: a slider, buttons for one step
 * and for the neighbouring versions, and a line with the time and place of the edit on show. The
 * bar keeps no position itself; its controls dispatch events, and it renders again from the
 * 'playback' subscription.
 */
import type { CSSProperties } from 'react'
import { event, view } from '#page/core'
import { formatShortDateTime, UiKitButton } from '#page/kit'
import './playback.css'

/** The edits that led to a version, one after the other. */
export const PlaybackBar = view('history/playback-bar', (_props, context) => {
  const { subscribe, translate, dispatch, system } = context
  // Mount this only while a playback exists: without one the destructuring throws.
  const { entries = [], position } = subscribe('playback')!
  // Undefined at position 0, where no edit is on show; the label then stands in for the time.
  const time = entries[position - 1]?.time
  const label = translate('history.browse', 'Browse changes')
  const place = `${position} / ${entries.length}`
  // The passed share of the track, given to the slider as a CSS property: 3 of 12 is 25%. With no
  // entries the division would be 0 / 0 and give NaN, hence the check.
  const at = { '--at': `${entries.length > 0 ? (100 * position) / entries.length : 0}%` } as CSSProperties
  const button = { variant: 'quiet', size: 'sm' } as const
  // The slider has one stop more than there are edits, because 0 is the state before the first.
  // Its key presses are kept from handlers further up, so an arrow key that moves the thumb does
  // nothing else there.
  return (
    <div role="group" aria-label={label} className="playback-bar">
      <div className="tw:flex tw:h-7 tw:items-center tw:gap-1 tw:touch:h-11">
        <UiKitButton
          {...button}
          icon="phosphor/skip-back"
          tooltip={translate('history.earlier', 'Earlier Snapshot')}
          event={event('play-neighbour', {})}
        />
        <UiKitButton
          {...button}
          icon="phosphor/caret-left"
          tooltip={translate('changes.previous', 'Previous change')}
          disabled={position === 0}
          event={event('step-edit-history', { position: position - 1 })}
        />
        <input
          type="range"
          aria-label={label}
          aria-valuetext={time === undefined ? place : `${place}, ${formatShortDateTime(time)}`}
          min={0}
          max={entries.length}
          value={position}
          disabled={entries.length === 0}
          style={at}
          className="playback-slider"
          onKeyDown={(event) => event.stopPropagation()}
          onChange={({ target }) => {
            // The input is controlled, so React puts the thumb back to the old position unless the
            // new one is rendered in time; hence the flush right after the dispatch.
            dispatch(event('step-edit-history', { position: Number(target.value) }))
            // The thumb stays under the pointer.
            system.flush()
          }}
        />
        <UiKitButton
          {...button}
          icon="phosphor/caret-right"
          tooltip={translate('changes.next', 'Next change')}
          disabled={position === entries.length}
          event={event('step-edit-history', { position: position + 1 })}
        />
        <UiKitButton
          {...button}
          icon="phosphor/skip-forward"
          tooltip={translate('history.later', 'Later Snapshot')}
          event={event('play-neighbour', { later: true })}
        />
      </div>
      <div className="tw:flex tw:h-7 tw:items-center tw:justify-between tw:px-2 tw:text-muted-foreground tw:touch:h-9 tw:tabular-nums">
        <span className="tw:flex tw:items-center tw:gap-2">
          {time === undefined ? label : formatShortDateTime(time)}
          {position > 0 && subscribe('script-editor-role?') && (
            <UiKitButton
              {...button}
              label={translate('history.file-here', 'Create snapshot')}
              loading={subscribe('request-state', 'save-snapshot of-playback')?.loading}
              event={event('file-played-edit')}
            />
          )}
        </span>
        <span>{place}</span>
      </div>
    </div>
  )
})
