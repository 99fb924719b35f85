import type { Id } from '#domain/ids'
import type { BeatPlace } from '#domain/outline'
import { event, type ViewContext } from '#page/core'
import { carryWhole, type DropArea, type DropPlace, dragSource } from '#page/kit'

/** What makes an element carry its beat: a card, a row of Contents, the sign in the margin. */
export const beatSource = (context: ViewContext, beatId: Id) => {
  const { subscribe, translate } = context
  const name = subscribe('paragraph-text', beatId, 'title')?.text.trim() || translate('editor.untitled', 'Untitled')
  const canMove = subscribe('can-edit-topic?')
  return dragSource(context, canMove && { kind: 'beat', id: beatId, name, picture: carryWhole('[data-beat]') })
}

function beatPlace({ rowId, columnId, side }: DropPlace): BeatPlace {
  if (rowId) return side === 'before' ? { beforeId: rowId } : { afterId: rowId }
  return columnId === 'inbox' ? { inbox: true } : { end: true }
}

/** Around all columns or rows that beats can be let go on. */
export const beatArea = ({ dispatch }: ViewContext, line: string): DropArea => ({
  takes: ['beat'],
  rows: 'beat',
  line,
  drop: ({ ids: [beatId] }, place) => beatId && dispatch(event('place-beat', { beatId, place: beatPlace(place) })),
})
