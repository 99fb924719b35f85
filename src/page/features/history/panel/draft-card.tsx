/*
 * Draws one draft in the drafts panel: its head with name and menu, its action buttons and its
 * named snapshots. DraftCard loads the record and passes it down, so the parts that take info can
 * rely on it being there. Where the draft stands relative to the open topic is worked out in
 * standingOf, and the head, menu, actions and texts all ask it rather than reading the topic
 * themselves. Changes leave through events; the one piece of local state is whether the snapshot
 * list is unfolded.
 */
import { useState } from 'react'
import { isNamedSnapshot } from '#domain/history'
import type { Id } from '#domain/ids'
import { type AppEvent, event, type ViewContext, view } from '#page/core'
import { cn, InfoHint, type MenuItems, timeAgo, UiDropdown, UiIcon, UiKitButton } from '#page/kit'
import type { DraftInfo } from '#protocol'
import { draftName } from '../../drafts'
import { isVersionTopic } from '../versions-of-topic'
import { versionRows } from './rows'
import { CardVersion } from './version-entry'

/**
 * How many named versions a folded card shows.
 */
const fewVersions = 2

const DraftVersions = view<{ draftId: Id }>('history/draft-versions', ({ draftId }, context) => {
  const { subscribe, translate, dispatch } = context
  // Kept in the component, so the list is folded again once the card has been unmounted.
  const [all, setAll] = useState(false)
  const snapshots = subscribe('draft-snapshots', draftId)
  // Grouping has to come before filtering: versionRows needs the autosaves in the list to hang
  // them under a newer version. Filtering then drops whole rows whose head is unnamed, together
  // with the autosaves under it.
  const rows = versionRows(snapshots).filter(({ snapshot }) => isNamedSnapshot(snapshot))
  // Folding applies just while a draft topic is open; under any other topic the rows are all
  // shown, so a viewed version cannot be hidden behind the button. With five rows, two are shown
  // and the button offers three more. The last flag is measured against all rows, so a folded list
  // has no card marked as last.
  const shown = all || subscribe('topic')[0] !== 'drafts' ? rows : rows.slice(0, fewVersions)
  return (
    <>
      <div className="tw:mr-3 tw:ml-12 tw:flex tw:h-8 tw:items-center tw:justify-between">
        <h3 className="tw:flex tw:items-center tw:gap-1 tw:text-xs tw:font-medium tw:text-muted-foreground">
          {rows.length > 0
            ? translate('history.snapshots', 'Snapshots')
            : translate('history.no-snapshots', 'No previous Snapshots')}
          <InfoHint
            text={translate(
              'history.snapshots-hint',
              'A snapshot captures and files the current state of the document, akin to a historical bookmark. As you continue to edit your document you can track how it has changed by comparing it back to previous snapshots.',
            )}
          />
        </h3>
        <UiKitButton
          id="drafts--history-btn"
          variant="quiet"
          size="xs"
          keepFocus
          icon="phosphor/clock-counter-clockwise"
          label={translate('history.full-link', 'Full history')}
          onClick={() => {
            // The history is that of the open draft.
            if (subscribe('current-draft-id') !== draftId)
              dispatch(event('switch-topic', { topic: ['drafts', draftId] }))
            // Dispatched after the switch above, because the full history shown is that of the
            // open draft. For the draft that is already open this is the sole event.
            dispatch(event('change-drafts-panel', { fullHistory: true }))
          }}
        />
      </div>
      {shown.map((row, index) => (
        <CardVersion key={row.snapshot.id} row={row} last={index === rows.length - 1} />
      ))}
      {rows.length > shown.length && (
        <button
          type="button"
          className="tw:ml-12 tw:text-xs tw:leading-6 tw:text-faint-foreground tw:hover:text-foreground"
          onClick={() => setAll(true)}
        >
          {translate('history.more', 'Show %1 more...', [rows.length - shown.length])}
        </button>
      )}
    </>
  )
})

/** Whether it is the script's first one, and whether the window shows it or a version of it. */
function standingOf({ subscribe }: ViewContext, draftId: Id) {
  const topic = subscribe('topic')
  // The draft id sits in a different place by kind of topic: second in ['drafts', 'd'], third in
  // ['snapshots', 's4', 'd']. Both flags are false for a draft that is not open in either way.
  return {
    isMain: subscribe('current-script')?.mainDraftId === draftId,
    isEditing: topic[0] === 'drafts' && topic[1] === draftId,
    isViewing: isVersionTopic(topic) && topic[2] === draftId,
  }
}

function draftMenu(context: ViewContext, { id: draftId, shared, archived }: DraftInfo): MenuItems {
  const { translate, system } = context
  const { isMain, isEditing, isViewing } = standingOf(context, draftId)
  // An item may return one entry, several or undefined. The fallback to an empty list drops the
  // undefined ones, so the length check below sees real entries and an empty submenu is not
  // offered.
  const copies = Object.values(system.registry('copyMenu')).flatMap(({ item }) => item(context, { draftId }) ?? [])
  // Copying is offered on the main draft alone, while it or one of its versions is open, and is
  // disabled for a version. Publishing is the reverse, for copies alone, and is disabled once
  // shared. The archive item sends the opposite of the present state, and the main draft cannot be
  // archived from here.
  return [
    { label: translate('drafts.rename', 'Rename'), event: event('rename-draft', { draftId }) },
    isMain &&
      (isEditing || isViewing) &&
      copies.length > 0 && { label: translate('draft.copy-menu', 'Branch Copy'), items: copies, disabled: isViewing },
    !isMain && {
      label: translate('draft.publish', 'Publish to collaborators'),
      event: event('publish-draft', { draftId }),
      disabled: shared,
    },
    ...Object.values(system.registry('draftMenu')).map(({ item }) => item(context, { draftId })),
    {
      label: archived ? translate('draft.unarchive', 'Unarchive Branch') : translate('draft.archive', 'Archive Branch'),
      event: event('set-draft-archived', { draftId, archived: !archived }),
      disabled: isMain,
    },
  ]
}

/** Nobody writes in an archived draft: it comes back first. */
const openingEvent = ({ translate }: ViewContext, { id: draftId, archived }: DraftInfo): AppEvent =>
  archived
    ? event('open-prompt', {
        message: translate('draft.unarchive-question', 'Unarchive this branch?'),
        okLabel: translate('desk.unarchive', 'Unarchive'),
        okEvent: event('set-draft-archived', { draftId, archived: false }),
      })
    : event('switch-topic', { topic: ['drafts', draftId] })

/** Who made a copy, and when somebody was at it last. */
function lastWork(context: ViewContext, { id, creatorId, lastEditedAt }: DraftInfo): string {
  const { subscribe, translate } = context
  const { isMain, isEditing } = standingOf(context, id)
  // The open draft gets a fixed text without a time. For the others, a missing result from timeAgo
  // is worded as "just now".
  const edited = isEditing
    ? translate('draft.editing', 'Editing now...')
    : translate('draft.edited', 'Edited %1.', [
        timeAgo(lastEditedAt, { translate }) ?? translate('time.just-now', 'just now'),
      ])
  // The main draft tells nothing about its maker.
  if (isMain) return edited
  const creator = subscribe('account-by-id', creatorId)?.name ?? ''
  // Compared by account id, so a namesake is not taken for the user.
  const made =
    creatorId === subscribe('current-account')?.id
      ? translate('draft.by-you', 'Created by you.')
      : translate('draft.by', 'Created by %1.', [creator])
  // For the user's own open copy this gives "Created by you. Editing now...".
  return `${made} ${edited}`
}

interface DraftProps {
  /**
   * The loaded record, which DraftCard has checked before mounting anything that needs it.
   */
  info: DraftInfo
}

const DraftKind = view<DraftProps>('history/draft-kind', ({ info }, context) => {
  const { translate } = context
  // The marks are independent and can stand side by side, for example Merged and Archived. Hidden
  // is left out for the main draft even when it is not shared.
  const { isMain } = standingOf(context, info.id)
  return (
    <p className="tw:flex tw:h-6 tw:items-center tw:gap-1">
      {isMain ? translate('draft.main', 'Main Draft') : translate('draft.copy-kind', 'Branch Copy')}
      {!info.shared && !isMain && (
        <>
          <UiIcon icon="phosphor/eye-slash" size={12} className="tw:ml-2 tw:text-icon" />
          {translate('draft.hidden', 'Hidden')}
        </>
      )}
      {info.mergedAt !== undefined && (
        <>
          <UiIcon icon="phosphor/git-merge" size={12} className="tw:ml-2 tw:text-icon" />
          {translate('draft.merged', 'Merged')}
        </>
      )}
      {info.archived && (
        <>
          <UiIcon icon="phosphor/archive" size={12} className="tw:ml-2 tw:text-icon" />
          {translate('draft.archived', 'Archived')}
        </>
      )}
    </p>
  )
})

/** What a draft is called and who was at it; the whole of it opens the draft. */
const DraftHead = view<DraftProps>('history/draft-head', ({ info }, context) => {
  const { subscribe, translate, dispatch } = context
  const { isMain, isEditing, isViewing } = standingOf(context, info.id)
  const name = info.name.trim()
  // A main draft that is unnamed, or called " Main Draft " in any case and spacing around it, gets
  // the translated title in larger type and no kind line. Named "Pilot", it shows its kind above
  // its own name. A copy called "Main draft" is still treated as a copy, because isMain is
  // required.
  const isPlainMain = isMain && (!name || name.toLowerCase() === 'main draft')
  // The title button's before element is stretched over the relatively positioned header, so a
  // click anywhere on it opens the draft. The menu's wrapper is positioned too and comes later,
  // which keeps it on top and clickable. Clicking the draft that is already open does nothing
  // unless it is archived, in which case the question about unarchiving appears.
  return (
    <header
      aria-current={isEditing ? 'page' : undefined}
      className={cn(
        'tw:relative tw:mx-2 tw:grid tw:grid-cols-[20px_1fr_auto] tw:gap-x-3 tw:rounded-lg tw:pt-1.5 tw:pr-1 tw:pb-2 tw:pl-2 tw:text-xs tw:leading-4 tw:text-muted-foreground',
        isEditing && 'tw:bg-primary-wash',
        isViewing && 'tw:bg-light-ui-off',
      )}
    >
      <UiIcon
        icon={isMain ? 'phosphor/file-text' : 'phosphor/git-branch'}
        className="tw:mt-1 tw:justify-self-end tw:text-icon"
      />
      <div className="tw:min-w-0">
        {!isPlainMain && <DraftKind info={info} />}
        <button
          type="button"
          onClick={() => (info.archived || !isEditing) && dispatch(openingEvent(context, info))}
          className={cn(
            'tw:block tw:max-w-full tw:truncate tw:text-left tw:text-foreground tw:before:absolute tw:before:inset-0',
            isPlainMain
              ? 'tw:text-base tw:leading-6 tw:font-medium'
              : 'tw:written tw:text-[13px] tw:leading-5 tw:font-bold',
          )}
        >
          {isPlainMain ? translate('draft.main', 'Main Draft') : draftName(context, info.id)}
        </button>
        <p>{lastWork(context, info)}</p>
      </div>
      {subscribe('script-editor-role?') && (
        <span className="tw:relative tw:-my-0.5">
          <UiDropdown size="sm" tooltip={translate('draft.menu', 'Draft options')} items={draftMenu(context, info)} />
        </span>
      )}
    </header>
  )
})

const DraftActions = view<{ draftId: Id }>('history/draft-actions', ({ draftId }, context) => {
  const { translate, system } = context
  // Both built-in buttons send events without a draft id, so they make sense just on the card of
  // the open draft, which DraftCard sees to. They are disabled while a version is viewed.
  // Registered actions get the draftId and no disabled flag, so they must check for that
  // themselves.
  const { isViewing } = standingOf(context, draftId)
  return (
    <div className="tw:mt-2 tw:mr-2 tw:ml-12 tw:flex tw:flex-wrap tw:gap-2">
      <UiKitButton
        id="drafts--add-snapshot-btn"
        variant="outline"
        size="sm"
        label={translate('history.snapshot', 'Snapshot')}
        disabled={isViewing}
        event={event('take-snapshot', {})}
      />
      <UiKitButton
        id="drafts--browse-changes-btn"
        variant="outline"
        size="sm"
        label={translate('history.browse', 'Browse changes')}
        disabled={isViewing}
        event={event('browse-changes')}
      />
      {Object.entries(system.registry('draftActions')).map(([key, DraftAction]) => (
        <DraftAction key={key} draftId={draftId} />
      ))}
    </div>
  )
})

/** One draft of the script, what can be done with it, and its named versions. */
export const DraftCard = view<{ draftId: Id }>('history/draft-card', ({ draftId }, context) => {
  const { subscribe } = context
  const info = subscribe('draft-info', draftId)
  const { isEditing, isViewing } = standingOf(context, draftId)
  // Nothing is drawn until the record is there; the parts below read its fields without checking.
  if (!info) return null
  // Actions need the draft or a version of it to be open, the editor role, and a draft that has
  // not been merged. The list of versions does not depend on this and is shown for readers and
  // merged drafts too.
  const isWorkedOn = (isEditing || isViewing) && info.mergedAt === undefined && subscribe('script-editor-role?')
  return (
    <section className="tw:not-first:mt-4">
      <DraftHead info={info} />
      {isWorkedOn && <DraftActions draftId={draftId} />}
      <DraftVersions draftId={draftId} />
    </section>
  )
})
