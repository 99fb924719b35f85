import { useState } from 'react'
import { isNamedSnapshot } from '#domain/history'
import { view } from '#page/core'
import {
  cn,
  colorLabel,
  formatLongDateTime,
  type MenuItem,
  type MenuItems,
  UiDropdown,
  UiKitButton,
  UiSwitch,
} from '#page/kit'
import type { MarkColoring, Snapshot } from '#protocol'
import { draftHistoryTopicKinds } from '../drafts'
import type { ChangeRange } from '../history'
import { changesMenu } from './commands'

type Context = Parameters<Parameters<typeof view>[1]>[1]

/** Versions since which changes can be marked. */
function baseCandidates({ subscribe }: Context, draftId: string): readonly Snapshot[] {
  const { branchVersion } = subscribe('draft-info', draftId) ?? {}
  const now = subscribe('sync-session')?.baseId
  return subscribe('draft-snapshots', draftId).filter(
    (snapshot) => snapshot.changeId !== now && (isNamedSnapshot(snapshot) || snapshot.changeId === branchVersion),
  )
}

const candidateItems = (context: Context, draftId: string): MenuItem[] => {
  const { subscribe, translate } = context
  const { branchVersion } = subscribe('draft-info', draftId) ?? {}
  const baseId = subscribe('tracking-base-id')
  return baseCandidates(context, draftId).map(({ id, description, changeId, createdAt }) => ({
    key: id,
    label:
      description ||
      (changeId === branchVersion
        ? translate('changes.branch-start', 'Beginning of Branch')
        : translate('changes.snapshot', 'Snapshot')),
    written: !!description,
    description: formatLongDateTime(createdAt),
    ...(baseId !== undefined && { checked: id === baseId, radio: true }),
    event: ['set-tracking-base', { draftId, snapshotId: id }],
  }))
}

/** How the changes of the open draft are marked, and since when. */
function trackingMenu(context: Context, draftId: string): MenuItems {
  const { subscribe, translate } = context
  const candidates = candidateItems(context, draftId)
  if (subscribe('tracking-base-id') === undefined)
    return [
      candidates.length > 0
        ? {
            label: translate('changes.current-version', 'Current version'),
            description: translate('changes.from-here', 'Start marking from here'),
            event: ['start-change-marks'],
          }
        : { label: translate('changes.start', 'Start marking changes'), event: ['start-change-marks'] },
      ...candidates,
    ]
  const revisions = subscribe('draft-snapshots', draftId)
    .toReversed()
    .flatMap(({ revisionColor }) => revisionColor ?? [])
  const hasRevisions = revisions.length > 0
  const { hideStars } = subscribe('mark-settings')
  const coloring = subscribe('mark-coloring')
  const isHidden = coloring === 'none'
  const way = (colorMode: MarkColoring, label: string, description: string, disabled = false): MenuItem => ({
    label,
    description,
    disabled,
    radio: true,
    checked: coloring === colorMode,
    event: ['change-mark-settings', { colorMode }],
  })
  const names = [...new Set(revisions)].map((color) => colorLabel(color)).join(', ')
  const current = colorLabel(subscribe('current-revision-color') ?? '')
  return [
    way(
      'none',
      translate('changes.hide', 'Hide marks for me'),
      translate('changes.hide-text', 'It will keep marking changes for others, but hide the change marks for you'),
    ),
    way(
      'by-author',
      translate('changes.by-writer', 'By writer'),
      translate('changes.by-writer-text', 'Use different colors based on who made the changes'),
    ),
    way(
      'by-revision',
      translate('changes.by-revision', 'By revision'),
      hasRevisions
        ? translate(
            'changes.by-revision-text',
            'Use different colors based on which revision it was made at. Previous revisions: %1. Current revision: %2.',
            [names, current],
          )
        : translate('changes.no-revisions', 'Start revision tracking to mark changes by revision'),
      !hasRevisions,
    ),
    way('by-blue', translate('changes.simple', 'Simple'), translate('changes.simple-text', 'Mark changes in blue')),
    !hasRevisions && {
      label: translate('changes.start-revisions', 'Start Revision Tracking'),
      event: ['take-snapshot', {}],
    },
    !subscribe('prose-edition?') && {
      label: translate('changes.stars', 'Show stars'),
      checked: hideStars !== true && !isHidden,
      disabled: isHidden,
      event: ['change-mark-settings', { hideStars: !hideStars }],
    },
    { separator: true },
    {
      label: translate('changes.deletions', 'Show deletions'),
      event: ['compare-to-current', { snapshotId: subscribe('tracking-base-id')!, draftId }],
    },
    candidates.length > 0 && { separator: true },
    candidates.length > 0 && { label: translate('changes.base', 'Change base snapshot'), items: candidates },
    { separator: true },
    {
      label: translate('changes.off', 'Turn it off for everyone'),
      event: ['set-tracking-base', { draftId }],
    },
  ]
}

/** Which changes an older version shows, and what their colours say. */
function highlightMenu({ subscribe, translate }: Context, snapshot: Snapshot): MenuItems {
  const { id: snapshotId, draftId, revisionColor } = snapshot
  const [kind] = subscribe('topic')
  const shown: Record<string, ChangeRange> = {
    snapshots: 'none',
    'snapshots/compare': 'this-version',
    revisions: 'this-revision',
    'snapshots/compare-current': 'since-version',
  }
  const coloring = subscribe('mark-coloring')
  const range = (name: ChangeRange, label: string, description: string): MenuItem => ({
    label,
    description,
    radio: true,
    checked: shown[kind] === name,
    event: ['open-version', { snapshotId, draftId, range: name }],
  })
  const color = (versionColorMode: MarkColoring, label: string, description: string): MenuItem => ({
    label,
    description,
    radio: true,
    checked: coloring === versionColorMode,
    event: ['change-mark-settings', { versionColorMode }],
  })
  return [
    range(
      'none',
      translate('highlight.none', 'None'),
      translate('highlight.none-text', "Don't show or mark any changes in the document"),
    ),
    range(
      'this-version',
      translate('highlight.version', 'Made in this snapshot'),
      translate('highlight.version-text', 'Highlight changes made since the previous snapshot'),
    ),
    revisionColor !== undefined &&
      range(
        'this-revision',
        translate('highlight.revision', 'Made in this revision'),
        translate('highlight.revision-text', 'Highlight changes made from last revision up until this one'),
      ),
    range(
      'since-version',
      translate('highlight.since', 'Made since this snapshot'),
      translate('highlight.since-text', 'Highlight changes made since this snapshot up to the latest one'),
    ),
    { separator: true },
    color(
      'by-type',
      translate('highlight.by-type', 'By Type'),
      translate('highlight.by-type-text', 'Highlight changes by additions (green) and deletions (red)'),
    ),
    color(
      'by-author',
      translate('highlight.by-writer', 'By Writer'),
      translate('highlight.by-writer-text', 'Highlight additions by their writer color'),
    ),
    (subscribe('change-record')?.trackingInfo.revisionColors.length ?? 0) > 0 &&
      color(
        'by-revision',
        translate('highlight.by-revision', 'By Revision Color'),
        translate('highlight.by-revision-text', 'Highlight additions by their revision color'),
      ),
    subscribe('script-editor-role?') && { separator: true },
    subscribe('script-editor-role?') && {
      label: translate('highlight.revert-mode', 'Enable Revert Mode'),
      event: ['enter-revert-mode'],
      disabled: subscribe('revert-mode?'),
    },
  ]
}

/** Whether changes are marked, how, and the way from one to the next. */
export const ChangesControl = view('editor.components.changes/control', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const [isCounted, setCounted] = useState(false)
  const [kind] = subscribe('topic')
  const draftId = subscribe('current-draft-id')
  const snapshot = subscribe('shown-snapshot')
  if (draftId === undefined || !draftHistoryTopicKinds.has(kind) || !subscribe('draft-ready?')) return null
  const isDraft = kind === 'drafts'
  const isOn = isDraft ? subscribe('tracking-base-id') !== undefined : kind !== 'snapshots'
  const mayChange = !isDraft || subscribe('can-edit-topic?')
  const label = translate('changes.label', 'Changes')
  const { changes = [], index = 0 } = subscribe('change-list') ?? {}
  const items = isDraft ? trackingMenu(context, draftId) : snapshot ? highlightMenu(context, snapshot) : []
  const toggle = (on: boolean) => {
    if (isDraft) dispatch(on ? ['start-change-marks'] : ['set-tracking-base', { draftId }])
    else if (snapshot)
      dispatch(['open-version', { snapshotId: snapshot.id, draftId, range: on ? 'since-version' : 'none' }])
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
            icon="phosphor/plus-minus"
            label={label}
            className={cn(isOn && 'tw:[&_svg]:text-primary-text')}
            align="end"
            contentClassName="tw:w-72"
            items={items}
            disabled={!mayChange}
          />
        )}
      </span>
      <span id="drafts--track-toggle" className="tw:flex">
        <UiSwitch size="sm" aria-label={label} checked={isOn} disabled={!mayChange} onChange={toggle} />
      </span>
      {isOn && (
        <span
          className="tw:flex"
          onPointerEnter={() => {
            dispatch(['count-changes'])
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
            event={['step-change', { backwards: true }]}
          />
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/arrow-down"
            keepFocus
            tooltip={translate('changes.next', 'Next change')}
            event={['step-change', {}]}
          />
        </span>
      )}
    </div>
  )
})
