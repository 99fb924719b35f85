/*
 * Builds the menu about change marks for whatever is open. A draft gets `trackingMenu`, whose
 * entries take effect at once: a base shared by all, and colours, stars and deletions as mark
 * settings. An older version gets `HighlightMenu`, where range and colours are gathered as a
 * choice that is applied or discarded at the end. The menus are plain lists made anew from
 * subscriptions, in which a false entry stands for one that is left out. While the second menu is
 * open it also catches keys ahead of the page.
 */
import { useEffect } from 'react'
import { isNamedSnapshot } from '#domain/history'
import { event, type ViewContext, view } from '#page/core'
import { colorLabel, formatLongDateTime, type MenuItem, type MenuItems, UiDropdownContent } from '#page/kit'
import type { MarkColoring, Snapshot } from '#protocol'
import type { ChangeRange } from '../history'

/** Versions since which changes can be marked. */
function baseCandidates({ subscribe }: ViewContext, draftId: string): readonly Snapshot[] {
  // Of the draft's snapshots only the named ones and the one where the branch began are offered.
  // One at the very change that the session is based on is left out, since marking from there is
  // what "Current version" in `startMenu` offers.
  const { branchVersion } = subscribe('draft-info', draftId) ?? {}
  const now = subscribe('sync-session')?.baseId
  return subscribe('draft-snapshots', draftId).filter(
    (snapshot) => snapshot.changeId !== now && (isNamedSnapshot(snapshot) || snapshot.changeId === branchVersion),
  )
}

const candidateItems = (context: ViewContext, draftId: string): MenuItem[] => {
  const { subscribe, translate } = context
  const { branchVersion } = subscribe('draft-info', draftId) ?? {}
  const baseId = subscribe('tracking-base-id')
  // A description given by somebody wins over "Beginning of Branch", and "Snapshot" is the last
  // resort. Ticks appear only once there is a base: before that the entries are commands to begin
  // from a version, afterwards a choice among versions with the present one marked.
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
    event: event('set-tracking-base', { draftId, snapshotId: id }),
  }))
}

/**
 * Both forms of the first entry do the same. With older versions below it, it has to say that it
 * means the current one; alone, it can simply offer to start.
 */
function startMenu({ translate }: ViewContext, candidates: readonly MenuItem[]): MenuItems {
  return [
    candidates.length > 0
      ? {
          label: translate('changes.current-version', 'Current version'),
          description: translate('changes.from-here', 'Start marking from here'),
          event: event('start-change-marks'),
        }
      : { label: translate('changes.start', 'Start marking changes'), event: event('start-change-marks') },
    ...candidates,
  ]
}

/** What the colours of the marks say to this writer; without revisions these can begin here. */
function coloringItems({ subscribe, translate }: ViewContext, draftId: string): MenuItems {
  // Snapshots without a revision colour drop out here, as an empty array adds nothing to the
  // flattened list. The reversed order matters for the names further down.
  const revisions = subscribe('draft-snapshots', draftId)
    .toReversed()
    .flatMap(({ revisionColor }) => revisionColor ?? [])
  const hasRevisions = revisions.length > 0
  const coloring = subscribe('mark-coloring')
  const way = (colorMode: MarkColoring, label: string, description: string, disabled = false): MenuItem => ({
    label,
    description,
    disabled,
    radio: true,
    checked: coloring === colorMode,
    event: event('change-mark-settings', { colorMode }),
  })
  // The set keeps each colour where it first occurs. If the snapshots carry blue, none, pink and
  // blue, the reversed list is blue, pink, blue, and the names are those of blue and pink.
  const names = [...new Set(revisions)].map((color) => colorLabel(color)).join(', ')
  const current = colorLabel(subscribe('current-revision-color') ?? '')
  // Without revisions the way to colour by them stays visible but disabled, and its description
  // tells how to get there. The last entry then offers to take the first one, to those who may
  // edit.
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
    !hasRevisions &&
      subscribe('can-edit-topic?') && {
        label: translate('changes.start-revisions', 'Start Revision Tracking'),
        event: event('take-snapshot', { asRevision: true }),
      },
  ]
}

/** Since when changes are marked is the same for all who have the draft open. */
const forEveryone = ({ translate }: ViewContext, draftId: string, candidates: readonly MenuItem[]): MenuItems => [
  candidates.length > 0 && { separator: true },
  candidates.length > 0 && { label: translate('changes.base', 'Change base snapshot'), items: candidates },
  { separator: true },
  { label: translate('changes.off', 'Turn it off for everyone'), event: event('set-tracking-base', { draftId }) },
]

/** How the changes of the open draft are marked, and since when. */
function trackingMenu(context: ViewContext, draftId: string): MenuItems {
  const { subscribe, translate } = context
  const candidates = candidateItems(context, draftId)
  // Readers don't get to these entries: `ChangesControl` disables its dropdown for whoever may not
  // edit while a draft has no base.
  if (subscribe('tracking-base-id') === undefined) return startMenu(context, candidates)
  const { hideStars, showDeletions } = subscribe('mark-settings')
  const isIos = context.env.platform === 'ios'
  // With the marks hidden, stars and deletions appear unticked and disabled, whatever is stored
  // for them, so the earlier settings are back when the marks are.
  const isHidden = subscribe('mark-coloring') === 'none'
  // The two settings have opposite defaults. Stars show unless `hideStars` is true, so a first
  // press on an unset value sends true and hides them; deletions show only if `showDeletions` is
  // true, so a first press brings them up. What concerns everybody comes last, and only for those
  // who may edit.
  return [
    ...coloringItems(context, draftId),
    !subscribe('prose-edition?') && {
      label: translate('changes.stars', 'Show stars'),
      checked: hideStars !== true && !isHidden,
      disabled: isHidden,
      event: event('change-mark-settings', { hideStars: !hideStars }),
    },
    { separator: true },
    {
      label: translate('changes.deletions', 'Show deletions'),
      beta: true,
      checked: showDeletions === true && !isHidden && !isIos,
      disabled: isHidden || isIos,
      ...(isIos && { description: translate('changes.not-ios', 'Not available on iOS') }),
      event: event('change-mark-settings', { showDeletions: !showDeletions }),
    },
    ...(subscribe('can-edit-topic?') ? forEveryone(context, draftId, candidates) : []),
  ]
}

/** Which changes an older version shows, and what their colours say. */
function highlightMenu({ subscribe, translate }: ViewContext, snapshot: Snapshot): MenuItems {
  const { revisionColor } = snapshot
  const [kind] = subscribe('topic')
  const choice = subscribe('highlight-choice')
  // The range that each kind of topic shows by itself, ticked as long as nothing else has been
  // chosen. Under "revisions", for instance, "Made in this revision" is ticked at first.
  const shown: Record<string, ChangeRange> = {
    snapshots: 'none',
    'snapshots/compare': 'this-version',
    revisions: 'this-revision',
    'snapshots/compare-current': 'since-version',
  }
  // Range and colours fall back separately: whoever has chosen only a colour still sees the
  // topic's own range ticked.
  const shownColoring = choice?.coloring ?? subscribe('mark-coloring')
  // An entry sends just its half of the choice and keeps the menu open, so that a range and a
  // colour can be picked together before they are applied.
  const range = (name: ChangeRange, label: string, description: string): MenuItem => ({
    label,
    description,
    radio: true,
    keepOpen: true,
    checked: (choice?.range ?? shown[kind]) === name,
    event: event('choose-highlights', { range: name }),
  })
  const color = (coloring: MarkColoring, label: string, description: string): MenuItem => ({
    label,
    description,
    radio: true,
    keepOpen: true,
    checked: shownColoring === coloring,
    event: event('choose-highlights', { coloring }),
  })
  // Revisions are offered on two different grounds: as a range if this snapshot is a revision
  // itself, as colours if the record of changes knows any revision colour.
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
      event: event('enter-revert-mode'),
      disabled: subscribe('revert-mode?'),
    },
    { separator: true },
    { label: translate('dialog.cancel', 'Cancel'), event: event('discard-highlights') },
    { label: translate('highlight.apply', 'Apply'), event: event('apply-highlights') },
  ]
}

/**
 * A menu looks for entries by their letters. Here each has a key of its own, which is one of the page's commands. So has
 * Enter, but for somebody who has gone to an entry by the arrows.
 */
function passKeys(event: KeyboardEvent): void {
  // The beginning of the role is enough, as entries with a tick or a radio mark have longer names
  // for it, such as "menuitemradio".
  const isOnEntry = event.target instanceof Element && event.target.matches('[role^="menuitem"]')
  // A key with a name of one character is a letter, digit or sign. "ArrowDown" and "Tab" are
  // longer and stay with the menu, as does the space bar. Enter is passed on only while no entry
  // has the focus; on an entry it must go on choosing that one.
  const isCommand = event.key === 'Enter' ? !isOnEntry : event.key.length === 1 && event.key !== ' '
  // The copy sent below comes through the same listener on the window, now with the document as
  // its target. Without this check it would be copied again without end.
  if (event.target === document || !isCommand) return
  // Stopped at the window, the key doesn't reach the menu, which would otherwise jump to an entry
  // that begins with that letter.
  event.stopPropagation()
  event.preventDefault()
  // An event can't be dispatched again while it is under way, so a new one is made. The old one
  // serves as its settings, which carries over the key and the modifiers.
  document.dispatchEvent(new KeyboardEvent('keydown', event))
}

const HighlightMenu = view<{ snapshot: Snapshot }>('changes/highlight-menu', ({ snapshot }, context) => {
  const { dispatch } = context
  useEffect(() => {
    const onKey = (keyEvent: KeyboardEvent) => {
      // Escape has to discard the choice before the menu closes, because the dropdown in
      // `ChangesControl` has `apply-highlights` as its closing event. The key itself isn't stopped
      // here and goes on to the menu.
      if (keyEvent.key === 'Escape') dispatch(event('discard-highlights'))
      else passKeys(keyEvent)
    }
    // Capturing at the window comes before any listener further down, which is what lets
    // `passKeys` withhold a key from the menu.
    window.addEventListener('keydown', onKey, { capture: true })
    // The listener is found again only with the same function and the same capture setting;
    // otherwise it would go on taking keys after the menu is gone.
    return () => window.removeEventListener('keydown', onKey, { capture: true })
  }, [dispatch])
  return <UiDropdownContent items={highlightMenu(context, snapshot)} />
})

/** How changes are marked in what is open. */
export const ChangesMenu = view('changes/changes-menu', (_props, context) => {
  const draftId = context.subscribe('current-draft-id')
  const snapshot = context.subscribe('shown-snapshot')
  const [kind] = context.subscribe('topic')
  // Only a draft has a base to set. Everything else needs a snapshot, and until that is known
  // nothing is drawn.
  if (kind === 'drafts') return draftId !== undefined && <UiDropdownContent items={trackingMenu(context, draftId)} />
  return snapshot && <HighlightMenu snapshot={snapshot} />
})
