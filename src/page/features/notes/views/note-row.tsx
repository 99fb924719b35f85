import type { KeyboardEvent, MouseEvent } from 'react'
import type { NoteStep, NoteRow as Row } from '#domain/notes'
import { event, view } from '#page/core'
import { ColorSwatch, cn, colorValue, contextMenuHandler, dragSource, isDragged, LedgerLink, UiIcon } from '#page/kit'
import { noteMenuItems } from '../menu'

const steps: Readonly<Record<string, NoteStep>> = {
  ArrowUp: 'up',
  ArrowDown: 'down',
  ArrowRight: 'in',
  ArrowLeft: 'out',
}

/** One note of the list: whether others lie in it, its title, and how much points to it. */
export const NoteRow = view<Row>('notes/note-row', ({ id, level, hasChildren }, context) => {
  const { subscribe, dispatch, translate } = context
  const canEdit = subscribe('can-edit-topic?')
  const { color, source } = subscribe('paragraph-by-id', id) ?? {}
  const isSource = source !== undefined
  const title = subscribe('note-title', id) || translate('editor.untitled', 'Untitled')
  const folded = subscribe('ui-flag-open?', ['note-folded', id]) === true
  const fold = (value: boolean) => dispatch(event('toggle-ui-flag', { key: ['note-folded', id], value }))
  const press = ({ target }: MouseEvent) => {
    if (hasChildren && target instanceof Element && target.closest('[data-fold]')) fold(!folded)
    else dispatch(isSource ? event('open-source', { sourceId: id }) : event('open-note', { noteId: id }))
  }
  const key = (keyboardEvent: KeyboardEvent) => {
    const step = steps[keyboardEvent.key]
    if (keyboardEvent.altKey && step && canEdit) dispatch(event('move-note', { noteId: id, step }))
    else if (hasChildren && (keyboardEvent.key === 'ArrowRight' || keyboardEvent.key === 'ArrowLeft'))
      fold(keyboardEvent.key === 'ArrowLeft')
    else if (keyboardEvent.key === 'Delete' && canEdit) dispatch(event('delete-note', { noteId: id }))
    else return
    keyboardEvent.preventDefault()
    keyboardEvent.stopPropagation()
  }
  const active = subscribe('note-list')?.activeId === id
  const isBeside = subscribe('secondary-note-open?') && subscribe('beside-note-id') === id
  return (
    <LedgerLink
      {...dragSource(context, canEdit && !isSource && { kind: 'note', id, name: title })}
      data-note={isSource ? undefined : id}
      className={cn('tw:data-drop-here:bg-ui-off', active && 'tw:bg-light-ui-off', isDragged(id) && 'tw:opacity-40')}
      style={{ paddingLeft: `calc(var(--spacing) * ${4 + 3 * level})` }}
      aria-expanded={hasChildren ? !folded : undefined}
      current={subscribe('open-note-id') === id || isBeside}
      first={
        hasChildren ? (
          <span data-fold style={color ? { color: colorValue(color) } : undefined}>
            <UiIcon icon={folded ? 'phosphor/caret-right' : 'phosphor/caret-down'} size={12} />
          </span>
        ) : (
          color && <ColorSwatch color={color} />
        )
      }
      written={title}
      measure={subscribe('note-references', id).length || ''}
      onClick={press}
      onKeyDown={key}
      onContextMenu={canEdit ? contextMenuHandler(context, noteMenuItems(context, id)) : undefined}
    />
  )
})
