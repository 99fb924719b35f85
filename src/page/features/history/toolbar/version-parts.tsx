/*
 * Names the older version on show and the one it is compared with, and offers the tools that go
 * with it. The parts share no props: each takes the version from 'shown-snapshot', so they change
 * together when the topic does. Names are drawn only once that snapshot is found, and the buttons
 * send events.
 */
import { event, view } from '#page/core'
import { ButtonGroup, cn, UiDropdown, UiIcon, UiKitButton } from '#page/kit'
import { comparedVersions } from '../compared-versions'
import { historyEntryMenu } from '../menus'
import { versionTitle } from '../version-title'
import { menuButton, nameButton, nameGroup } from './row-classes'

const ShownVersion = view('history/shown-version', (_props, context) => {
  const snapshot = context.subscribe('shown-snapshot')
  // The topic may name a version that isn't in the draft's list, for instance before the records
  // are there; then there is neither a name nor a menu.
  if (!snapshot) return null
  return (
    <ButtonGroup className={nameGroup}>
      <UiKitButton
        variant="outline"
        size="sm"
        icon="phosphor/clock-counter-clockwise"
        className={nameButton}
        tooltip={{ label: versionTitle(snapshot), side: 'bottom' }}
        label={<span className="tw:written">{versionTitle(snapshot)}</span>}
      />
      <UiDropdown
        variant="outline"
        icon="phosphor/caret-down"
        iconSize={12}
        className={menuButton}
        tooltip={context.translate('history.menu', 'Version options')}
        items={historyEntryMenu(context, snapshot)}
      />
    </ButtonGroup>
  )
})

/** The other side of a comparison. */
const ComparedVersion = view('history/compared-version', (_props, { subscribe, translate }) => {
  const topic = subscribe('topic')
  const shown = subscribe('shown-snapshot')
  // The third item of a version's topic is the draft's id, the same one that 'shown-snapshot'
  // looks in.
  const snapshots = subscribe('draft-snapshots', topic[2] ?? '')
  // Without a comparison the empty object leaves both ids undefined, and the next check ends the
  // view.
  const { newerId, olderId } = comparedVersions(topic, snapshots) ?? {}
  if (!shown || olderId === undefined) return null
  // The version on show may be either side. With older s1 and newer s2, showing s2 names s1, and
  // showing s1 names s2.
  const other = snapshots.find(({ id }) => id === (shown.id === olderId ? newerId : olderId))
  // A side that matches no snapshot is called the current state, and below it also goes without
  // the style for written names.
  const name = other ? versionTitle(other) : translate('history.current', 'Current')
  return (
    <span title={name} className="tw:flex tw:min-w-18 tw:items-center tw:text-muted-foreground">
      <UiIcon
        icon="phosphor/arrows-left-right"
        label={translate('history.compared-with', 'Compared with')}
        size={12}
        className="tw:mx-1 tw:text-icon"
      />
      <span className={cn('tw:truncate', other && 'tw:written')}>{name}</span>
    </span>
  )
})

/** Which version is on show, and with which other one it is compared. */
export const VersionNames = () => (
  <>
    <ShownVersion />
    <ComparedVersion />
  </>
)

/** What belongs to an older version alone. */
export const VersionTools = view('history/version-tools', (_props, { subscribe, translate }) => {
  // Resetting needs a snapshot that was found and the right to revert. Browsing has no such
  // condition, and its button stays pressed as long as 'playback' has a value.
  const snapshotId = subscribe('shown-snapshot')?.id
  return (
    <>
      {snapshotId !== undefined && subscribe('can-revert?') && (
        <UiKitButton
          variant="outline"
          size="sm"
          label={translate('revert.reset', 'Reset to this Snapshot')}
          event={event('ask-reset-to-snapshot', { snapshotId })}
        />
      )}
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/rewind"
        pressed={subscribe('playback') !== undefined}
        tooltip={{ label: translate('history.browse', 'Browse changes'), side: 'bottom' }}
        event={event('browse-changes')}
      />
    </>
  )
})
