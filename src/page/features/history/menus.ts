/*
 * Builds the menus for versions in a draft's history, one for any entry and one for named
 * versions. Items are plain data that carry the event to dispatch. An item that does not apply is
 * left in the list as false or undefined, so whoever renders the list has to skip those.
 */
import { event, type ViewContext } from '#page/core'
import type { MenuItem } from '#page/kit'
import type { Snapshot } from '#protocol'
import { versionTitle } from './version-title'
import { isVersionTopic } from './versions-of-topic'

/** What can be done with any entry of a draft's history. */
export function historyEntryMenu(context: ViewContext, snapshot: Snapshot): (MenuItem | false)[] {
  const { subscribe, translate } = context
  const { id: snapshotId, draftId, revisionColor, description } = snapshot
  const shown = subscribe('shown-snapshot')
  // With no snapshot shown this is false, and the item for comparing with the shown one is left
  // out by its own check.
  const isShown = shown?.id === snapshotId
  // Guards just the naming item; viewing and comparing stay open to readers.
  const mayChange = subscribe('script-editor-role?')
  // A description of blanks counts as no name, so such an entry is offered "Turn into snapshot".
  // In the comparison topic this snapshot comes first whatever its age, because comparedVersions
  // puts the two in order.
  return [
    {
      label: translate('history.view', 'View'),
      event: event('switch-topic', { topic: ['snapshots', snapshotId, draftId] }),
    },
    mayChange && {
      label:
        revisionColor || description?.trim()
          ? translate('history.edit', 'Edit name or revision color')
          : translate('history.name', 'Turn into snapshot'),
      event: event('open-revision-dialog', { snapshotId, draftId }),
    },
    revisionColor !== undefined && {
      label: translate('history.show-revision', 'Show revision'),
      event: event('switch-topic', { topic: ['revisions', snapshotId, draftId] }),
    },
    { separator: true },
    {
      label: translate('history.compare-current', 'Compare to current version'),
      event: event('compare-to-current', { snapshotId, draftId }),
    },
    shown !== undefined &&
      !isShown &&
      subscribe('topic')[0] !== 'revisions' && {
        label: translate('history.compare-with', 'Compare with %1', [
          shown.description ? `"${shown.description}"` : versionTitle(shown),
        ]),
        event: event('switch-topic', { topic: ['snapshots/compare', snapshotId, draftId, shown.id] }),
      },
  ]
}

/** What can be done with a version that somebody named. */
export function namedVersionMenu(context: ViewContext, snapshot: Snapshot): (MenuItem | false | undefined)[] {
  const { subscribe, translate, system } = context
  const { id: snapshotId, draftId } = snapshot
  const [kind, openId] = subscribe('topic')
  // Looks at the second part of the topic alone: while s2 is compared with s4 as
  // ['snapshots/compare', 's2', 'd', 's4'], s2 counts as shown and s4 does not.
  const isShown = isVersionTopic(subscribe('topic')) && openId === snapshotId
  // Stays enabled during a comparison with the current version, since from there it leads to
  // another view.
  const view = {
    label: translate('history.view', 'View'),
    event: event('open-version', { snapshotId, draftId }),
    disabled: isShown && kind !== 'snapshots/compare-current',
  }
  // Disabled in exactly the case that the item above leaves open, so at most one of the two is
  // disabled.
  const compare = {
    label: translate('history.compare-current', 'Compare to current version'),
    event: event('compare-to-current', { snapshotId, draftId }),
    disabled: isShown && kind === 'snapshots/compare-current',
  }
  if (!subscribe('script-editor-role?')) return [view, compare]
  // Items registered under versionMenu go in before the separator and may be undefined. The
  // marking item is a toggle: on the present base it sends set-tracking-base without a snapshotId
  // to stop marking, on another snapshot it sends the id.
  return [
    view,
    {
      label: translate('history.edit', 'Edit name or revision color'),
      event: event('open-revision-dialog', { snapshotId, draftId }),
    },
    {
      label: translate('history.unname', 'Remove name and revision color'),
      event: event('ask-unname-version', { snapshotId, draftId }),
    },
    ...Object.values(system.registry('versionMenu')).map(({ item }) => item(context, { snapshotId, draftId })),
    { separator: true },
    subscribe('tracking-base-id') === snapshotId
      ? {
          label: translate('history.is-base', 'Currently marking changes since this snapshot'),
          description: translate('history.stop-marking', 'Click to stop marking changes for everyone'),
          className: 'tw:text-primary-text',
          event: event('set-tracking-base', { draftId }),
        }
      : {
          label: translate('history.mark-since', 'Mark changes since this snapshot'),
          event: event('set-tracking-base', { draftId, snapshotId }),
        },
    compare,
  ]
}
