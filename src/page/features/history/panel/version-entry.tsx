/*
 * Draws versions on a timeline. VersionEntry is the shared row with the dot, the line, the title,
 * the menu and a slot for details; CardVersion fills that slot with date, author and editors for a
 * draft's card, and other callers put in their own. What is lit comes from subscriptions and not
 * from props: the topic tells which version is open, 'version-view' which ones are spanned. A
 * click goes out as 'open-version', while the menu items come from the caller.
 */
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { event, view } from '#page/core'
import {
  ColorSwatch,
  cn,
  contextMenuHandler,
  formatDatePlain,
  formatLongDateTime,
  type MenuItems,
  UiDropdown,
} from '#page/kit'
import type { Snapshot } from '#protocol'
import { namedVersionMenu } from '../menus'
import { isVersionTopic } from '../versions-of-topic'
import { editorsOf, type VersionRow } from './rows'

/** The name of a version, and its revision. */
const VersionTitle = view<{ snapshot: Snapshot; current?: boolean }>(
  'history/version-title',
  ({ snapshot, current = false }, { translate, subscribe }) => {
    const { description, revisionColor, createdAt, info } = snapshot
    const label = subscribe('revision-entries').find(({ id }) => id === info.revisionEntryId)?.label
    // True when the label would add nothing: there is none, or the name is the same text in
    // another case, as 'Blue Draft' and 'blue draft'. A snapshot with a label but no description
    // gives false, so its date is followed by the label.
    const saysItself = label === undefined || description?.toLowerCase() === label.toLowerCase()
    // An empty description counts as none and gives way to the date, or to 'Current Snapshot'. A
    // white swatch is left out only when the label is left out too; next to a written label it
    // stays.
    return (
      <>
        <span className="tw:written tw:truncate tw:text-xs tw:leading-5">
          {description || (current ? translate('history.current', 'Current Snapshot') : formatLongDateTime(createdAt))}
        </span>
        {revisionColor && !(saysItself && revisionColor === 'white') && (
          <ColorSwatch color={revisionColor} className="tw:ml-2" />
        )}
        {!saysItself && <span className="tw:ml-1 tw:text-xs tw:text-faint-foreground">{label}</span>}
      </>
    )
  },
)

interface VersionEntryProps {
  snapshot: Snapshot
  /**
   * Matters only without a description: the title is then 'Current Snapshot' in place of the date.
   */
  current?: boolean
  /** Nothing older hangs on the line below it. */
  last: boolean
  /**
   * Called twice in each render, for the right-click menu and for the button, so it should be
   * cheap and change nothing.
   */
  menu: () => MenuItems
  /** Before the menu button. */
  faces?: ReactNode
  /**
   * Shown in a box that lets the pointer through to the button beneath; content that needs
   * hovering has to turn pointer events on again, as the editors' line in CardVersion does.
   */
  children?: ReactNode
}

/** A version on the line of time: a dot, its name, what there is to know of it, and what can be done with it. */
export const VersionEntry = view<VersionEntryProps>('history/version-entry', (props, context) => {
  const { snapshot, current = false, last, menu, faces, children } = props
  const { subscribe, translate, dispatch } = context
  const { id: snapshotId, draftId } = snapshot
  const topic = subscribe('topic')
  // The second part of the topic is compared only once isVersionTopic has accepted the topic, so
  // an id in another kind of topic cannot light an entry.
  const isShown = isVersionTopic(topic) && topic[1] === snapshotId
  const isSpanned = subscribe('version-view')?.spanned.has(snapshotId) === true
  const element = useRef<HTMLDivElement>(null)
  // Runs on mount and when isShown changes, before the browser paints, so the list is not first
  // seen at the old place. With 'nearest' an entry that is already in view does not move.
  useLayoutEffect(() => {
    if (isShown) element.current?.scrollIntoView({ block: 'nearest' })
  }, [isShown])
  // The whole row is clickable because the title button's `before` layer fills the nearest
  // positioned ancestor, which is this div. Making the button itself `relative` would shrink the
  // click area to the title. The faces and the menu are positioned and come later, so they lie
  // above that layer and stay usable.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the button inside opens the same menu
    <div
      ref={element}
      aria-current={isShown ? 'page' : undefined}
      onContextMenu={contextMenuHandler(context, menu() as never)}
      className={cn(
        'tw:group/version tw:relative tw:mx-2 tw:grid tw:grid-cols-[20px_1fr_auto] tw:gap-x-3 tw:rounded-md tw:py-1 tw:pr-1 tw:pl-2 tw:text-muted-foreground tw:hover:bg-light-ui-off',
        isShown &&
          'tw:bg-primary-wash tw:hover:bg-primary-wash tw:after:absolute tw:after:inset-y-1 tw:after:-right-2 tw:after:w-0.75 tw:after:bg-mark',
        !last &&
          'tw:before:absolute tw:before:top-6 tw:before:-bottom-2 tw:before:left-[19px] tw:before:w-0.5 tw:before:bg-ui-off',
        !last && isSpanned && 'tw:before:bg-mark',
      )}
    >
      <i
        className={cn(
          'tw:mt-1.5 tw:mr-1 tw:size-2 tw:justify-self-end tw:rounded-full tw:bg-dark-ui-off',
          (isShown || isSpanned) && 'tw:bg-mark',
        )}
      />
      <button
        type="button"
        className={cn(
          'tw:flex tw:min-w-0 tw:items-center tw:text-left tw:before:absolute tw:before:inset-0 tw:before:rounded-md tw:focus-visible:outline-none tw:focus-visible:before:outline-2 tw:focus-visible:before:outline-ring',
          (isShown || isSpanned) && 'tw:text-foreground',
        )}
        title={formatLongDateTime(snapshot.createdAt)}
        onClick={({ shiftKey }) =>
          dispatch(event('open-version', { snapshotId, draftId, ...(shiftKey && { newWindow: true }) }))
        }
      >
        <VersionTitle snapshot={snapshot} current={current} />
      </button>
      <span className="tw:relative tw:flex tw:h-5 tw:items-center tw:gap-1">
        {faces}
        <UiDropdown
          size="xs"
          tooltip={translate('history.menu', 'Version options')}
          items={menu()}
          className={cn(
            !isShown &&
              'tw:opacity-0 tw:group-hover/version:opacity-100 tw:focus-visible:opacity-100 tw:data-popup-open:opacity-100 tw:touch:opacity-100',
          )}
        />
      </span>
      <div className="tw:pointer-events-none tw:relative tw:col-span-2 tw:col-start-2 tw:text-xs tw:leading-4 tw:text-faint-foreground">
        {children}
      </div>
    </div>
  )
})

const fewNames = 2

/** A named version on the card of its draft. */
export const CardVersion = view<{ row: VersionRow; last: boolean }>(
  'history/card-version',
  ({ row, last }, context) => {
    const { subscribe, translate } = context
    const { snapshot } = row
    const self = subscribe('current-account')?.id
    const owner = subscribe('current-script')?.ownerId
    // Gives '' for a missing id or an account that is not there, without subscribing to an
    // undefined id. Being falsy, '' lets the date line below drop its 'by'.
    const nameOf = (id: string | undefined) => (id === undefined ? '' : (subscribe('account-by-id', id)?.name ?? ''))
    // A snapshot with no predecessor is credited to the owner of the script and not to its
    // authorId; its editors' line is left out below for the same condition.
    const author = snapshot.previousId === undefined ? owner : snapshot.authorId
    const editors = editorsOf(row).map(nameOf)
    const isCrowd = editors.length > fewNames
    // Two editors are both named: 'Edited by A, B'. With three, only the first is, and the rest
    // are counted: 'Edited by A, +2 More', with all the names in the tooltip.
    const named = editors.slice(0, isCrowd ? 1 : fewNames).join(', ')
    const edited = isCrowd
      ? translate('history.edited-by-more', 'Edited by %1, +%2 More', [named, editors.length - 1])
      : translate('history.edited-by', 'Edited by %1', [named])
    return (
      <VersionEntry snapshot={snapshot} last={last} menu={() => namedVersionMenu(context, snapshot)}>
        <p>
          {author === self
            ? translate('history.date-by-you', '%1 by you', [formatDatePlain(snapshot.createdAt)])
            : nameOf(author)
              ? translate('history.date-by', '%1 by %2', [formatDatePlain(snapshot.createdAt), nameOf(author)])
              : formatDatePlain(snapshot.createdAt)}
        </p>
        {snapshot.previousId !== undefined && editors.length > 0 && (
          <p className="tw:pointer-events-auto" title={isCrowd ? editors.join(', ') : undefined}>
            {edited}
          </p>
        )}
      </VersionEntry>
    )
  },
)
