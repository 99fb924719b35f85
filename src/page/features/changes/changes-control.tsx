/*
 * Shows the switch for change marks, the menu that sets them up and the arrows that step through
 * them. The topic decides what the switch acts on: in a draft it sets or clears the base that is
 * shared by all, in an older version it opens that version with another range. `isCounted` links
 * the two ends of the control: a pointer moving over the arrows replaces the menu button with the
 * position among the changes, and leaving them brings the button back.
 */
import { Suspense, useState } from 'react'
import { event, view } from '#page/core'
import { cn, lazyPart, UiDropdown, UiKitButton, UiSwitch } from '#page/kit'
import { draftHistoryTopicKinds } from '../drafts'
import { changesMenu } from './commands'

/**
 * Loaded when it is first drawn, which is why the dropdown wraps it in `Suspense`.
 */
const ChangesMenu = lazyPart(async () => (await import('./changes-menu')).ChangesMenu)

/** Whether changes are marked, how, and the way from one to the next. */
export const ChangesControl = view('changes/changes-control', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const [isCounted, setCounted] = useState(false)
  const [kind] = subscribe('topic')
  const draftId = subscribe('current-draft-id')
  const snapshot = subscribe('shown-snapshot')
  if (draftId === undefined || !draftHistoryTopicKinds.has(kind) || !subscribe('draft-ready?')) return null
  const isDraft = kind === 'drafts'
  // A draft has marks as long as it has a base to compare with. Among the history topics only a
  // plain snapshot is without them.
  const isOn = isDraft ? subscribe('tracking-base-id') !== undefined : kind !== 'snapshots'
  // Switching in a draft concerns everybody who has it open, so it takes the right to edit. In the
  // history it only changes what this reader looks at.
  const mayChange = !isDraft || subscribe('can-edit-topic?')
  const label = translate('changes.label', 'Changes')
  // The index counts from 0 and is shown from 1: index 0 among 5 changes reads "1 of 5". Without a
  // list it reads "None".
  const { changes = [], index = 0 } = subscribe('change-list') ?? {}
  // Setting a base without a `snapshotId` is what turns the marks off. In the history nothing
  // happens until the snapshot is known.
  const toggle = (on: boolean) => {
    if (isDraft) dispatch(on ? event('start-change-marks') : event('set-tracking-base', { draftId }))
    else if (snapshot)
      dispatch(event('open-version', { snapshotId: snapshot.id, draftId, range: on ? 'since-version' : 'none' }))
  }
  return (
    <div id="drafts--track-btn" className="tw:ml-1 tw:flex tw:items-center tw:gap-1">
      <span id="drafts--track-changes-btn">
        {isCounted ? (
          <span
            role="status"
            className="tw:inline-block tw:w-23 tw:text-center tw:font-medium tw:text-muted-foreground tw:tabular-nums"
          >
            {changes.length > 0
              ? translate('changes.count', '%1 of %2', [index + 1, changes.length])
              : translate('changes.none', 'None')}
          </span>
        ) : (
          <UiDropdown
            variant="quiet"
            size="sm"
            caret={false}
            flagKey={changesMenu}
            closeEvent={event('apply-highlights')}
            icon="phosphor/plus-minus"
            label={label}
            className={cn(isOn && 'tw:[&_svg]:text-primary-text')}
            align="end"
            contentClassName="tw:w-72"
            content={
              <Suspense>
                <ChangesMenu />
              </Suspense>
            }
            // Whoever only reads chooses how marks look, as soon as there are any.
            disabled={!mayChange && !isOn}
          />
        )}
      </span>
      <span id="drafts--track-toggle" className="tw:flex">
        <UiSwitch size="sm" keepFocus aria-label={label} checked={isOn} disabled={!mayChange} onChange={toggle} />
      </span>
      {isOn && (
        <span
          className="tw:flex"
          // The arrows come where the switch was: a pointer that rests there hasn't asked for them.
          onPointerMove={() => {
            // Pointer moves come in quick succession; this asks for one count per visit, and
            // leaving the arrows makes the next visit count anew.
            if (isCounted) return
            dispatch(event('count-changes'))
            setCounted(true)
          }}
          onPointerLeave={() => setCounted(false)}
        >
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/arrow-up"
            keepFocus
            tooltip={translate('changes.previous', 'Previous change')}
            event={event('step-change', { backwards: true })}
          />
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/arrow-down"
            keepFocus
            tooltip={translate('changes.next', 'Next change')}
            event={event('step-change', {})}
          />
        </span>
      )}
    </div>
  )
})
