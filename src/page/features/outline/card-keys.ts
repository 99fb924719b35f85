import type { KeyboardEvent } from 'react'
import { flushSync } from 'react-dom'
import type { Id } from '#domain/ids'
import { beatOrder, type Direction } from '#domain/outline'
import { event, type ViewContext } from '#page/core'
import { atOnce, type CardActions, cardEditorKeys } from '#page/editor'
import { focusCard } from './events'

/** The keys of a beat's title and text, on its card as in the treatment: all beats are one text to walk through. */
export function beatKeys(context: ViewContext, beatId: Id, field: 'title' | 'content') {
  const { system } = context
  const actions: CardActions = {
    goTo: ({ field: to, card, offset }) => {
      const ids = system.read('beat-ids')
      const target = card ? ids[ids.indexOf(beatId) + (card === 'next' ? 1 : -1)] : beatId
      if (!target) return false
      atOnce(
        context,
        event('focus-paragraph', { paragraphId: target, orderPath: beatOrder, field: to, offset: offset ?? 'end' }),
      )
      return true
    },
    add: () => atOnce(context, event('add-beat', { afterId: beatId })),
    // A new card has the caret by then.
    close: () => {
      if (system.db.ui.focusState?.paragraphId === beatId) atOnce(context, event('leave-beat-text'))
    },
    openTagPicker: () => context.dispatch(event('pick-for-card', { pick: { beatId, field, for: 'references' } })),
    ...(context.appId === 'quorvel' && {
      changeLevel: (by) => {
        atOnce(context, event('change-beat-level', { by, beatId }))
        return true
      },
    }),
    // The second bracket is about to be typed.
    openLinkPicker: ({ offset }) =>
      setTimeout(() => context.dispatch(event('pick-for-card', { pick: { beatId, field, for: 'link', offset } }))),
    closeLinkPicker: () => false,
  }
  return cardEditorKeys(field, actions)
}

const directions: Readonly<Record<string, Direction>> = {
  ArrowUp: 'up',
  ArrowDown: 'down',
  ArrowLeft: 'left',
  ArrowRight: 'right',
}

/** Keys of a card that nobody writes on: the arrows lead to the next card, with Alt they take this one there. */
export function cardKeys(
  { system, dispatch, appId }: ViewContext,
  beatId: Id,
  beside: (direction: Direction) => Id | undefined,
) {
  return (keyboardEvent: KeyboardEvent<HTMLElement>) => {
    const { key, altKey, ctrlKey, metaKey, shiftKey, target, currentTarget } = keyboardEvent
    if (target !== currentTarget || ctrlKey || metaKey) return
    const canEdit = system.read('can-edit-topic?')
    const direction = shiftKey ? undefined : directions[key]
    if (direction && altKey && canEdit) {
      dispatch(event('move-beat', { direction, beatId }))
      flushSync(() => system.flush())
      // A card that comes into another column is another element.
      focusCard(beatId)
    } else if (direction && !altKey) {
      const next = beside(direction)
      if (next) focusCard(next)
      // An open panel goes along.
      if (next && system.read('selected-beat')) dispatch(event('follow-beat', { beatId: next }))
    } else if (altKey || !canEdit) return
    else if (key === 'Enter')
      dispatch(
        shiftKey
          ? event('add-beat', { afterId: beatId })
          : event('focus-paragraph', { paragraphId: beatId, orderPath: beatOrder, field: 'title' }),
      )
    else if (key === 'Tab' && appId === 'quorvel')
      dispatch(event('change-beat-level', { by: shiftKey ? -1 : 1, beatId }))
    else return
    keyboardEvent.preventDefault()
    keyboardEvent.stopPropagation()
  }
}
