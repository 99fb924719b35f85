import type { Id } from '#domain/ids'
import { beatOrder } from '#domain/outline'
import { event, type ViewContext } from '#page/core'
import { atOnce, type CardActions, cardEditorKeys } from '#page/editor'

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
