/*
 * Draws the toolbar's path from the main draft over a branch copy to an older version, and the
 * menu of named snapshots. The topic and the script's draft ids decide which parts appear, and
 * each part then subscribes to the details it needs. No selection is kept here: a press navigates
 * or sends an event, and the path follows from the topic that results.
 */
import { Suspense } from 'react'
import { isNamedSnapshot } from '#domain/history'
import type { Id } from '#domain/ids'
import { event, useClickActions, type ViewContext, view } from '#page/core'
import {
  ButtonGroup,
  ColorSwatch,
  colorLabel,
  formatDatePlain,
  lazyPart,
  type MenuItems,
  UiDropdown,
  UiIcon,
  UiKitButton,
} from '#page/kit'
import { draftName } from '../../drafts'
import { versionTitle } from '../version-title'
import { isVersionTopic } from '../versions-of-topic'
import { menuButton, nameButton, nameGroup } from './row-classes'

/**
 * Comes by dynamic import when it is first needed, which is why DraftSwitch wraps it in Suspense.
 */
const VersionNames = lazyPart(async () => (await import('./version-parts')).VersionNames)

const Caret = () => <UiIcon icon="phosphor/caret-right" size={12} className="tw:mx-1 tw:shrink-0 tw:text-icon" />

/** Whoever presses the draft that they are in wants to see the others. */
const openDraft = ({ translate }: ViewContext) =>
  ({
    'aria-current': 'page',
    tooltip: { label: translate('draft.view-all', 'View drafts'), side: 'bottom' },
    event: event('show-left-sidebar-tab', { tab: 'drafts' }),
  }) as const

/**
 * Items of a menu come from a registry table, so other features can add theirs. Each `item` may
 * give one entry, several or none: flatMap unpacks a list and turns undefined or null into no
 * entry.
 */
const menuOf = (context: ViewContext, table: 'copyMenu' | 'draftMenu', draftId: Id): MenuItems =>
  Object.values(context.system.registry(table)).flatMap(({ item }) => item(context, { draftId }) ?? [])

/** The revision that is being written. */
const CurrentRevision = view('history/current-revision', (_props, { subscribe, translate }) => {
  const color = subscribe('current-revision-color')
  // The label of the first entry with this color, else the color's own name. With || instead of
  // ??, an empty label falls back too. Without a color the view draws nothing.
  const name = subscribe('revision-entries').find((entry) => entry.color === color)?.label || colorLabel(color ?? '')
  return (
    color && (
      <span
        title={translate('draft.revision', 'Revision that is being written')}
        className="tw:flex tw:shrink-0 tw:items-center tw:gap-1 tw:px-1 tw:text-xs tw:text-muted-foreground"
      >
        <ColorSwatch color={color} />
        {name}
      </span>
    )
  )
})

const MainDraft = view<{ draftId: Id }>('history/main-draft', ({ draftId }, context) => {
  const { subscribe, translate } = context
  // A hook, so it stays above the early return below: React needs the same hooks in the same order
  // on each render.
  const { navigateOnClick } = useClickActions()
  const [kind, openId] = subscribe('topic')
  // An older version of this draft has another kind of topic and doesn't count as open, so the
  // button then leads back to the draft itself.
  const isOpen = kind === 'drafts' && openId === draftId
  // Making a copy is offered only from the open draft and to those who can edit it. An empty list
  // also hides the dropdown.
  const copies = isOpen && subscribe('can-edit-topic?') ? menuOf(context, 'copyMenu', draftId) : []
  const label = translate('draft.main', 'Main Draft')
  if (!isOpen)
    return (
      <UiKitButton
        variant="quiet"
        size="sm"
        label={label}
        tooltip={{ label: translate('draft.back-to-main', 'Back to Main Draft'), side: 'bottom' }}
        onClick={navigateOnClick(['drafts', draftId])}
      />
    )
  // From here on the draft is open, and its button shows the list of drafts instead of navigating.
  return (
    <ButtonGroup>
      <UiKitButton variant="outline" size="sm" label={label} {...openDraft(context)} />
      {copies.length > 0 && (
        <UiDropdown
          variant="outline"
          icon="phosphor/plus"
          iconSize={12}
          className={menuButton}
          tooltip={translate('draft.new-copy', 'New Branch Copy')}
          items={[{ header: true, label: translate('draft.new-copy', 'New Branch Copy') }, ...copies]}
        />
      )}
    </ButtonGroup>
  )
})

const FeaturedCopy = view<{ draftId: Id }>('history/featured-copy', ({ draftId }, context) => {
  const { subscribe, translate } = context
  const { navigateOnClick } = useClickActions()
  const [kind, openId] = subscribe('topic')
  // Open means the draft itself, not one of its versions; while a version is on show, pressing the
  // name goes back to the copy.
  const isOpen = kind === 'drafts' && openId === draftId
  const info = subscribe('draft-info', draftId)
  // Compared with undefined and not tested for truth, so that any time counts as merged. While the
  // info is missing, the copy is drawn as not merged.
  const isMerged = info?.mergedAt !== undefined
  // Without this role the options menu is left out and the group needs just the room for a name.
  const mayEdit = subscribe('script-editor-role?')
  return (
    <ButtonGroup className={mayEdit ? nameGroup : 'tw:min-w-18'}>
      <UiKitButton
        variant={isOpen ? 'outline' : 'quiet'}
        size="sm"
        icon={
          isMerged ? 'phosphor/git-merge' : info?.options.aiEditMode ? 'phosphor/magic-wand' : 'phosphor/git-branch'
        }
        className={nameButton}
        label={
          <>
            <span className="tw:written">{draftName(context, draftId)}</span>
            {isMerged && (
              <span className="tw:ml-1.5 tw:text-xs tw:text-faint-foreground">
                {translate('draft.merged', 'Merged')}
              </span>
            )}
          </>
        }
        {...(isOpen
          ? openDraft(context)
          : {
              tooltip: { label: translate('draft.open-copy', 'Open this Branch Copy'), side: 'bottom' },
              onClick: navigateOnClick(['drafts', draftId]),
            })}
      />
      {mayEdit && (
        <UiDropdown
          variant={isOpen ? 'outline' : 'quiet'}
          icon="phosphor/caret-down"
          iconSize={12}
          className={menuButton}
          tooltip={translate('draft.menu', 'Draft options')}
          items={[
            { label: translate('drafts.rename', 'Rename'), event: event('rename-draft', { draftId }) },
            ...menuOf(context, 'draftMenu', draftId),
            !info?.shared && {
              label: translate('draft.unhide', 'Unhide to collaborators'),
              event: event('publish-draft', { draftId }),
            },
            {
              label: translate('draft.archive-copy', 'Archive Branch Copy'),
              event: event('set-draft-archived', { draftId, archived: true }),
            },
          ]}
        />
      )}
    </ButtonGroup>
  )
})

/** Which of the script's drafts is on show, and the way to the others. */
export const DraftSwitch = view('history/draft-switch', (_props, context) => {
  const { subscribe, translate } = context
  const topic = subscribe('topic')
  const openId = subscribe('current-draft-id')
  const mainId = subscribe('current-script')?.mainDraftId
  // Nothing is drawn until both drafts are known and the open one is ready, so the code below can
  // rely on both ids.
  if (mainId === undefined || openId === undefined || !subscribe('draft-ready?')) return null
  const isVersion = isVersionTopic(topic)
  const mayMerge = subscribe('script-editor-role?')
  const onMain = openId === mainId
  // The copies that are neither main nor open. Ids without info drop out through the empty list,
  // then archived and merged ones, and the last edited comes first. toSorted makes a new array, so
  // the filtered one isn't reordered.
  const others = (subscribe('current-script')?.draftIds ?? [])
    .filter((id) => id !== mainId && id !== openId)
    .flatMap((id) => subscribe('draft-info', id) ?? [])
    .filter(({ id, archived, mergedAt }) => id && !archived && mergedAt === undefined)
    .toSorted((a, b) => b.lastEditedAt - a.lastEditedAt)
  // On the main draft the last edited copy stands beside it: with copies edited at 300 and 200,
  // the first is featured and the menu says "1 more". On a copy it is that copy, even if archived
  // or merged, since the filters above don't apply to it.
  const featured = onMain ? others[0]?.id : openId
  // Keeps a copy from appearing twice. This matters on the main draft; elsewhere the open copy was
  // left out of `others` already.
  const more = others.filter(({ id }) => id !== featured)
  // Four cases come out of these conditions. The main draft shows the current revision and the
  // featured copy without a caret; a copy gives Main > Copy; a version of the main draft gives
  // Main > Version; a version of a copy gives Main > Copy > Version. The menu of further copies is
  // left out for versions.
  return (
    <>
      <MainDraft draftId={mainId} />
      {onMain && !isVersion && <CurrentRevision />}
      {(!onMain || isVersion) && <Caret />}
      {featured !== undefined && !(onMain && isVersion) && <FeaturedCopy draftId={featured} />}
      {!isVersion && more.length > 0 && (
        <UiDropdown
          label={translate('draft.more', '%1 more', [more.length])}
          contentClassName="tw:max-w-64"
          items={more.map(({ id, shared, options }) => ({
            key: id,
            label: draftName(context, id),
            written: true,
            icon: options.aiEditMode ? 'phosphor/magic-wand' : shared ? 'phosphor/git-branch' : 'phosphor/lock-simple',
            // Whoever had edits made wants to see what they are.
            event:
              options.aiEditMode && mayMerge
                ? event('merge/open', { mergeId: id })
                : event('switch-topic', { topic: ['drafts', id] }),
          }))}
        />
      )}
      {isVersion && !onMain && <Caret />}
      {isVersion && (
        <Suspense>
          <VersionNames />
        </Suspense>
      )}
    </>
  )
})

/**
 * Limits the menu's length. It is applied after the filter, so snapshots without a name don't use
 * up places.
 */
const mostVersions = 16

/** The named versions of the open draft, and the way to one more. */
export const SnapshotsMenu = view('history/snapshots-menu', (_props, context) => {
  const { subscribe, translate } = context
  const draftId = subscribe('current-draft-id')
  const isVersion = isVersionTopic(subscribe('topic'))
  if (draftId === undefined || !subscribe('draft-ready?')) return null
  // 'draft-snapshots' has the newest first, so the cut drops the oldest named ones.
  const named = subscribe('draft-snapshots', draftId).filter(isNamedSnapshot).slice(0, mostVersions)
  // Undefined while no version is on show, and then no entry of the menu is checked.
  const shownId = subscribe('shown-snapshot')?.id
  // Starts with the way back while a version is on show, else with saving a new snapshot for those
  // who can edit. Conditions that fail leave `false` in the list in place of an item, so without
  // named snapshots there is no separator or heading either.
  return (
    <UiDropdown
      icon="phosphor/clock-counter-clockwise"
      tooltip={translate('history.snapshots', 'Snapshots')}
      align="end"
      contentClassName="tw:max-w-[min(16rem,var(--available-width))]"
      items={[
        isVersion
          ? {
              label: translate('history.back-to-current', 'Back to current version'),
              event: event('back-to-current-version', {}),
            }
          : subscribe('can-edit-topic?') && {
              label: translate('history.save-new', 'Save new Snapshot'),
              event: event('take-snapshot', {}),
            },
        named.length > 0 && { separator: true },
        named.length > 0 && { header: true, label: translate('history.snapshots', 'Snapshots') },
        ...named.map((snapshot) => ({
          key: snapshot.id,
          label: versionTitle(snapshot),
          written: true,
          description: formatDatePlain(snapshot.createdAt),
          checked: snapshot.id === shownId,
          radio: true,
          event: event('open-version', { snapshotId: snapshot.id, draftId }),
        })),
      ]}
    />
  )
})
