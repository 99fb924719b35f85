/*
 * Lets the lists of statuses be edited: names, colours, order, new ones and deletions.
 * `StatusListsPage` decides which kinds are shown and whether they can be edited, and a
 * `StatusSection` draws one kind with a `StatusRow` for each status. The components hold no copy
 * of the lists: they dispatch events, and the changed lists come back through `status-lists`.
 * Dragging and the arrow keys both end in `reorder`, which sends the complete new order of keys.
 */
import { useLayoutEffect, useRef } from 'react'
import { newId } from '#domain/ids'
import { roleAtLeast } from '#domain/roles'
import { event, view } from '#page/core'
import {
  cn,
  defaultPalette,
  dragSource,
  dropArea,
  isDragged,
  KeptField,
  movedTo,
  UiColorDot,
  UiIcon,
  UiKitButton,
} from '#page/kit'
import type { Status, StatusKind } from '#protocol'
import { shownStatuses } from './statuses'

interface RowProps {
  kind: StatusKind
  status: Status
  /**
   * When false the grip and the colour are disabled, the name is read-only, and the buttons for
   * adding and deleting are not drawn.
   */
  canEdit: boolean
  /**
   * Takes -1 for up and 1 for down; the section knows the order and turns this into a new one.
   */
  onStep: (by: number) => void
}

/**
 * Shared by the name field and the code that focuses it after a status is added.
 */
const nameFieldId = (statusKey: string) => `status-name-${statusKey}`

/** A status with its colour and its name, both to be changed in place. */
const StatusRow = view<RowProps>('desk/status-row', (props, { dispatch, translate }) => {
  const { kind, status, canEdit, onStep } = props
  const { key, label, color } = status
  // Sends the key and just the field that changed. An empty name, no colour or the colour it
  // already has does not get this far.
  const save = (fields: Partial<Status>) => dispatch(event('save-status', { kind, status: { key, ...fields } }))
  return (
    <>
      <button
        type="button"
        data-grip
        disabled={!canEdit}
        aria-label={translate('status.move', 'Move "%1" with the arrow keys', [label])}
        className="tw:grid tw:size-6 tw:cursor-grab tw:place-items-center tw:rounded-md tw:text-icon tw:outline-none tw:hover:bg-light-ui-off tw:focus-visible:outline-2 tw:focus-visible:outline-ring tw:touch:size-11"
        onKeyDown={(event) => {
          // Other keys give undefined and are left to the browser, so Tab still leaves the grip.
          const by = { ArrowUp: -1, ArrowDown: 1 }[event.key]
          if (by === undefined) return
          event.preventDefault()
          onStep(by)
        }}
      >
        <UiIcon icon="phosphor/dots-six-vertical" />
      </button>
      <UiColorDot
        color={color}
        colors={defaultPalette}
        showNone={false}
        disabled={!canEdit}
        onChange={(next) => next && next !== color && save({ color: next })}
      />
      <KeptField
        whenLeft
        id={nameFieldId(key)}
        aria-label={translate('status.name', 'Name of the status')}
        className="tw:flex-1"
        size="sm"
        readOnly={!canEdit}
        value={label}
        onSave={(name) => name && save({ label: String(name) })}
      />
      {canEdit && (
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/trash"
          tooltip={translate('status.delete', 'Delete status')}
          event={event('ask-delete-status', { kind, key, label })}
        />
      )}
    </>
  )
})

const StatusSection = view<{ kind: StatusKind; title: string; canEdit: boolean }>(
  'desk/status-section',
  ({ kind, title, canEdit }, context) => {
    const { subscribe, dispatch, translate } = context
    const statuses = shownStatuses(subscribe('status-lists'), kind, translate)
    // The keys as they are shown; both ways of moving compute the new order from this list.
    const order = statuses.map(({ key }) => key)
    const list = useRef<HTMLUListElement>(null)
    // Key of the row that was just moved by keyboard. A ref and not state, as setting it should
    // not cause a render of its own.
    const stepped = useRef<string>(undefined)
    // Has no dependency list, so it runs after each render and catches the one in which the row
    // stands in its new place. The key is escaped because it goes into a CSS selector.
    useLayoutEffect(() => {
      // The browser takes the keyboard from what is put to another place.
      if (stepped.current)
        list.current?.querySelector<HTMLElement>(`[data-status="${CSS.escape(stepped.current)}"] [data-grip]`)?.focus()
      // Cleared at once, or later renders would pull the focus back to this grip.
      stepped.current = undefined
    })
    const reorder = (next: readonly string[]) => dispatch(event('reorder-statuses', { kind, order: next }))
    const step = (key: string, by: number) => {
      // With [a, b, c], moving a by 1 gives the place 1: without a the list is [b, c], and putting
      // a in at 1 gives [b, a, c].
      const to = order.indexOf(key) + by
      // The first row cannot go up nor the last one down. Returning before `stepped` is set leaves
      // no focus waiting for a move that did not happen.
      if (to < 0 || to >= order.length) return
      stepped.current = key
      reorder(order.filter((other) => other !== key).toSpliced(to, 0, key))
    }
    // The kind is part of the name and the area takes just this one, so a beat status cannot be
    // dropped among those of drafts.
    const dragKind = `${kind}-status`
    const area = dropArea({
      takes: [dragKind],
      rows: 'status',
      drop: ({ ids }, place) => reorder(movedTo(order, ids, place)),
    })
    return (
      <section ref={area} aria-label={title}>
        <header className="tw:flex tw:items-center tw:justify-between tw:pb-1">
          <h3 className="tw:font-semibold">{title}</h3>
          {canEdit && (
            <UiKitButton
              variant="quiet"
              size="sm"
              icon="phosphor/plus"
              tooltip={translate('status.add', 'Add status')}
              onClick={() => {
                // The key is made here and not by the server, so the id of the new row's name
                // field is known right away.
                const key = newId()
                dispatch(
                  event('save-status', {
                    kind,
                    isNew: true,
                    status: {
                      key,
                      label: translate('status.new', 'New status'),
                      color: 'gray',
                      ...(kind === 'beat' && { icon: 'circle' }),
                    },
                  }),
                )
                // Has to come after the save, which puts the new row into the list; the writer can
                // then type over the placeholder name.
                dispatch(event('focus-element', { id: nameFieldId(key) }))
              }}
            />
          )}
        </header>
        <ul ref={list}>
          {statuses.map((status) => (
            <li
              key={status.key}
              data-status={status.key}
              className={cn('tw:flex tw:items-center tw:gap-2 tw:py-0.5', isDragged(status.key) && 'tw:opacity-40')}
              {...dragSource(context, canEdit && { kind: dragKind, id: status.key, name: status.label })}
            >
              <StatusRow kind={kind} status={status} canEdit={canEdit} onStep={(by) => step(status.key, by)} />
            </li>
          ))}
        </ul>
      </section>
    )
  },
)

/** How far scripts, copies and beats can be: a project's lists are those of all its scripts. */
export const StatusListsPage = view('desk/status-lists-page', (_props, { subscribe, translate }) => {
  // Without a project the section for scripts is left out, and those for drafts and beats remain.
  const projectId = subscribe('settings-project-id')
  const project = projectId === undefined ? undefined : subscribe('project-record', projectId)
  // In a project the role there counts, from author upwards; otherwise the role in the open script
  // does.
  const canEdit = project ? roleAtLeast(project.role, 'author') : subscribe('script-editor-role?')
  return (
    <div className="tw:flex tw:flex-col tw:gap-6">
      {project && (
        <p className="tw:text-muted-foreground">{translate('status.of-project', 'Settings for %1', [project.name])}</p>
      )}
      {project && (
        <StatusSection kind="script" title={translate('status.of-scripts', 'Script Statuses')} canEdit={canEdit} />
      )}
      <StatusSection kind="draft" title={translate('status.of-copies', 'Branch Statuses')} canEdit={canEdit} />
      <StatusSection kind="beat" title={translate('status.of-beats', 'Beat Statuses')} canEdit={canEdit} />
    </div>
  )
})
