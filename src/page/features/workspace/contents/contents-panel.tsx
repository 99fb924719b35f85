import { useEffect, useRef } from 'react'
import type { Id } from '#domain/ids'
import { type ContextMenuItem, event, setting, type ViewContext, view } from '#page/core'
import {
  cn,
  contextMenuHandler,
  dragSource,
  dropArea,
  type IconId,
  isDragged,
  LedgerHint,
  LedgerLink,
  LedgerTitle,
  oneTabStop,
  roomForLong,
  WindowedList,
} from '#page/kit'
import { partsOf } from '../parts'
import { PageLength } from './length'
import { sceneArea } from './scene-drag'
import type { ContentsEntry } from './types'

const listId = 'contents'

/** The row of where the writer is comes into sight by itself. */
function useInSight(current: boolean) {
  const row = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    if (current) row.current?.scrollIntoView({ block: 'nearest' })
  }, [current])
  return row
}

/** All scenes of a script; of a heading those that are as high and stand below the same one. */
function siblings(entries: readonly ContentsEntry[], id: Id): Id[] {
  const place = entries.findIndex((entry) => entry.id === id)
  const { title, level = 0 } = entries[place] ?? { id }
  if (!title) return entries.flatMap((entry) => (entry.title ? [] : entry.id))
  const isHigher = (entry: ContentsEntry) => (entry.level ?? 0) < level
  const above = entries.findLastIndex((entry, index) => index < place && isHigher(entry))
  const below = entries.findIndex((entry, index) => index > place && isHigher(entry))
  return entries
    .slice(above + 1, below < 0 ? undefined : below)
    .flatMap((entry) => (entry.level === level ? entry.id : []))
}

/** What dragging does, for whoever doesn't. */
function moveMenu({ system, translate }: ViewContext, sceneId: Id): ContextMenuItem[] {
  const scenes = siblings(system.read('contents'), sceneId)
  const place = scenes.indexOf(sceneId)
  const move = (targetId: Id | undefined, direction: 'up' | 'down', label: string, icon: IconId): ContextMenuItem => ({
    label,
    icon,
    disabled: targetId === undefined,
    event: event('move-scene', { sceneId, targetId: targetId ?? sceneId, direction }),
  })
  return [
    move(scenes[place - 1], 'up', translate('contents.up', 'Move up'), 'phosphor/arrow-up'),
    move(scenes[place + 1], 'down', translate('contents.down', 'Move down'), 'phosphor/arrow-down'),
  ]
}

export const SceneRow = view<{ id: Id }>('workspace/scene-row', ({ id }, context) => {
  const { subscribe, dispatch, translate } = context
  const canEdit = subscribe('can-edit-topic?')
  const current = subscribe('contents-place') === id
  const row = useInSight(current)
  const text = subscribe('paragraph-text', id)?.text.trim()
  const name = text ? text.toUpperCase() : translate('contents.untitled-scene', 'Untitled scene')
  const color = subscribe('user-setting', setting('sluglineColors')) === true ? subscribe('scene-color', id) : undefined
  return (
    <LedgerLink
      {...dragSource(context, canEdit && { kind: 'scene', id, name })}
      ref={row}
      data-scene={id}
      className={isDragged(id) ? 'tw:opacity-40' : undefined}
      current={current}
      style={color ? { boxShadow: `inset 4px 0 ${color}` } : undefined}
      first={subscribe('scene-number-text', id)}
      written={name}
      measure={<PageLength lines={subscribe('section-lines', id)} />}
      onClick={() => dispatch(event('go-to-heading', { paragraphId: id }))}
      onContextMenu={
        canEdit ? (mouseEvent) => contextMenuHandler(context, moveMenu(context, id))(mouseEvent) : undefined
      }
    />
  )
})

/** A heading of prose, as in the front of a book: deeper ones stand in, and each has its page. */
const HeadingRow = view<{ entry: ContentsEntry }>('workspace/heading-row', ({ entry }, context) => {
  const { subscribe, dispatch, translate } = context
  const { id, level = 0 } = entry
  const canEdit = subscribe('can-edit-topic?')
  const current = subscribe('contents-place') === id
  const row = useInSight(current)
  const text = subscribe('heading-text', id) || translate('contents.untitled', 'Untitled')
  return (
    <LedgerLink
      {...dragSource(context, canEdit && { kind: 'scene', id, name: text })}
      ref={row}
      data-scene={id}
      className={isDragged(id) ? 'tw:opacity-40' : undefined}
      current={current}
      written={
        <span title={text} style={{ paddingLeft: `calc(var(--spacing) * ${3 * level})` }}>
          {text}
        </span>
      }
      measure={subscribe('section-page', id)}
      onClick={() => dispatch(event('go-to-heading', { paragraphId: id }))}
      onContextMenu={
        canEdit ? (mouseEvent) => contextMenuHandler(context, moveMenu(context, id))(mouseEvent) : undefined
      }
    />
  )
})

const TitleRow = view<{ entry: ContentsEntry; first: boolean }>('workspace/title-row', (props, context) => {
  const { entry, first } = props
  const text = context.subscribe('heading-text', entry.id)
  return (
    <LedgerTitle
      first={first}
      level={entry.level}
      onClick={() => context.dispatch(event('go-to-heading', { paragraphId: entry.id }))}
    >
      {text || context.translate('contents.untitled', 'Untitled')}
    </LedgerTitle>
  )
})

/** The scenes of a script with their lengths, or the headings of prose; it leads there, and shows where the writer is. */
const Headings = view('workspace/headings', (_props, context) => {
  const { subscribe, translate, system } = context
  const entries = subscribe('contents')
  const place = subscribe('contents-place')
  const prose = subscribe('prose-edition?')
  useEffect(() => {
    const index = entries.findIndex(({ id }) => id === place)
    const list = document.querySelector('[data-contents] [aria-current]')
    if (index >= 0 && !list) system.read('list-state', listId)?.handle?.scrollToIndex({ index, align: 'center' })
  }, [place])
  if (entries.length === 0)
    return (
      <LedgerHint>
        {prose
          ? translate('contents.no-headings', 'Headings appear here as you write them.')
          : translate('contents.no-scenes', 'Scenes appear here as you write them.')}
      </LedgerHint>
    )
  return (
    <nav
      ref={dropArea(sceneArea(context))}
      {...oneTabStop}
      data-contents
      aria-label={translate('sidebar.nav', 'Contents')}
      className={cn('tw:h-full', roomForLong)}
    >
      <WindowedList
        listId={listId}
        items={entries}
        itemKey={(_index, { id }) => id}
        paddingBottom="12px"
        renderItem={(index, entry) =>
          prose ? (
            <HeadingRow entry={entry} />
          ) : entry.title ? (
            <TitleRow entry={entry} first={index === 0} />
          ) : (
            <SceneRow id={entry.id} />
          )
        }
      />
    </nav>
  )
})

export const ContentsPanel = view('workspace/contents-panel', (_props, { system, subscribe }) => {
  const [instead] = partsOf(system, subscribe, 'contents')
  const Instead = instead?.[1].view
  return Instead ? <Instead /> : <Headings />
})
