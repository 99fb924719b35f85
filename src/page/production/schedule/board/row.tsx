import type { HTMLAttributes, KeyboardEvent, MouseEvent } from 'react'
import type { Id } from '#domain/ids'
import { withGroups } from '#domain/schedule'
import { event, type ViewContext } from '#page/core'
import { contextMenuHandler, dragSource, isDragged, type MenuItems, oneTabStop } from '#page/kit'
import { chosenWith } from '../selection'

export const rowKind = 'schedule-row'

interface RowOptions {
  boardId: Id
  id: Id
  name: string
  menu: () => MenuItems
  /** It has no place of its own that it could leave. */
  isFixed?: boolean
  /** The cells that are written in at once: the row has no other use for a press there. */
  direct?: boolean
}

/** Also the strips of chosen days that a filter hides: left behind, they would be shot on the day before. */
function withHidden({ read }: ViewContext['system'], chosen: readonly Id[]): readonly Id[] {
  const selection = read('selected-rows') ?? {}
  return chosen.flatMap((id) => {
    const hidden = read('day-entry', id)?.itemIds.filter((item) => selection[item] && !chosen.includes(item)) ?? []
    return [id, ...hidden]
  })
}

/** What goes along with a row: all that is chosen, or its group; with Ctrl or Command the row alone. */
function draggedWith({ system }: ViewContext, boardId: Id, id: Id, isAlone: boolean): readonly Id[] {
  const document = system.read('document')
  const chosen = chosenWith(system, id)
  if (chosen) return withHidden(system, chosen)
  return isAlone || !document ? [id] : withGroups(document, boardId, [id])
}

const pressRow =
  ({ dispatch, system }: ViewContext, { id, direct }: RowOptions) =>
  (click: MouseEvent<HTMLElement>) => {
    const { shiftKey, ctrlKey, metaKey, target, currentTarget } = click
    const toggle = ctrlKey || metaKey
    const column = (target as Element).closest<HTMLElement>('[data-cell]')?.dataset['cell']
    const isFocused = system.read('schedule-focus')?.id === id
    const opens = column !== undefined && !shiftKey && !toggle && (isFocused || direct)
    if (shiftKey || toggle) dispatch(event('select-schedule-rows', { entityId: id, shift: shiftKey, toggle }))
    else dispatch(event('focus-schedule-entity', { entityId: id, column: opens ? column : undefined }))
    if (!opens) currentTarget.closest('[data-row]')?.querySelector<HTMLElement>('[data-grip]')?.focus()
  }

/** What every row can do: be chosen, dragged, and opened by a right click. */
export function rowProps(context: ViewContext, options: RowOptions): HTMLAttributes<HTMLElement> {
  const { subscribe } = context
  const { boardId, id, name, menu, isFixed } = options
  const canEdit = subscribe('can-edit-topic?')
  return {
    role: 'row',
    'aria-current': subscribe('focused-column', id) === undefined ? undefined : true,
    onClick: pressRow(context, options),
    ...(canEdit && { onContextMenu: (click: MouseEvent) => contextMenuHandler(context, menu() as never)(click) }),
    ...dragSource(
      context,
      canEdit &&
        !isFixed && {
          kind: rowKind,
          id,
          name,
          ids: ({ ctrlKey, metaKey }) => draggedWith(context, boardId, id, ctrlKey || metaKey),
        },
    ),
  }
}

/** For the button that stands for the row: whether it is chosen, and whether it is the one that the inspector shows. */
export const gripState = ({ subscribe }: ViewContext, id: Id) => ({
  'aria-pressed': subscribe('row-selected?', id),
  'aria-current': subscribe('focused-column', id) === undefined ? undefined : true,
})

export const rowClass = ({ subscribe }: ViewContext, id: Id) => [
  subscribe('row-selected?', id) && 'selected',
  isDragged(id) && 'dragged',
]

const frame = () => new Promise(requestAnimationFrame)

/** The row above or below the one that has the keyboard. Of a long list only what is in sight exists: it is scrolled on. */
async function nextRow(list: Element, from: HTMLElement, by: 1 | -1): Promise<HTMLElement | undefined> {
  const scroller = list.querySelector('.strip-scroller')
  for (let tries = 0; tries < 10; tries++) {
    const rows = [...list.querySelectorAll<HTMLElement>('[data-row]')]
    const at = rows.findIndex((row) => row.dataset['row'] === from.dataset['row'])
    if (at >= 0 && rows[at + by]) return rows[at + by]
    const top = scroller?.scrollTop
    scroller?.scrollBy(0, by * 48)
    if (scroller?.scrollTop === top) return undefined
    await frame()
    await frame()
  }
}

const rowAround = (element: Element | null) => element?.closest<HTMLElement>('[data-row]')

/** Arrows go from row to row; with Shift they choose them. */
export const rowKeys = ({ dispatch, system }: ViewContext) => ({
  ...oneTabStop,
  onKeyDown: (keyEvent: KeyboardEvent<HTMLElement>) => {
    const { key, shiftKey, currentTarget: list, target } = keyEvent
    const by = key === 'ArrowDown' ? 1 : key === 'ArrowUp' ? -1 : undefined
    const from = target instanceof Element && target.matches('[data-grip]') ? rowAround(target) : undefined
    if (!by || !from) return oneTabStop.onKeyDown(keyEvent)
    keyEvent.preventDefault()
    void nextRow(list, from, by).then((row) => {
      // Somebody went somewhere else meanwhile.
      if (rowAround(document.activeElement) !== from) return
      // Behind the last row is what adds one.
      const stops = [...list.querySelectorAll('button')]
      const next = row?.querySelector<HTMLElement>('[data-grip]') ?? stops[stops.indexOf(target as never) + by]
      next?.focus()
      if (!row || !shiftKey) return
      const [fromId, entityId] = [from.dataset['row']!, row.dataset['row']!]
      // What is chosen begins with the row that one leaves.
      if (!system.read('row-selected?', fromId)) dispatch(event('select-schedule-rows', { entityId: fromId }))
      dispatch(event('select-schedule-rows', { entityId, shift: true }))
    })
  },
})
