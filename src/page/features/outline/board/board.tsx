import { type MouseEvent, useEffect, useLayoutEffect, useState } from 'react'
import type { Id } from '#domain/ids'
import { firstAct } from '#domain/outline'
import { event, type Subscribe, type System, setting, type ViewContext, view, whenQuiet } from '#page/core'
import { useKeptKeyboard } from '#page/editor'
import { cn, dropArea } from '#page/kit'
import { cardId } from '../events'
import { ActColumn, InboxColumn } from './act-column'
import { BoardTools } from './board-tools'
import { beatArea } from './drag'
import '../outline.css'

const noAct = { id: firstAct, beats: [] }

/** Whoever presses beside all cards has done writing; the board's tools come back. */
const leaveBesideCards = ({ dispatch }: ViewContext) => ({
  onClick: ({ target }: MouseEvent) => {
    if (target instanceof Element && target.matches('.beat-board, .act-column, .act-column > :not(button)'))
      dispatch(event('blur-editor'))
  },
})

/** Somebody who came to write prose, and may not know what cards have to do with it. */
const isNewToBlocks = (read: Subscribe): boolean =>
  read('prose-edition?') &&
  read('current-account')?.userSettings?.welcome?.answers !== undefined &&
  read('user-setting', setting('skills', 'how-to-use-blocks')) !== true

interface KeptPlace {
  draftId: Id | undefined
  selected: Id | undefined
  scrollLeft: number
  /** A card that was in sight, and how far below the board's edge: cards out of sight have their height later. */
  cardId: string
  below: number
}

const placesLeft = new WeakMap<System, KeptPlace>()

const belowEdge = (card: Element, board: Element) =>
  card.getBoundingClientRect().top - board.getBoundingClientRect().top

function placeNow({ db, read }: System, board: Element): KeptPlace {
  const card = [...board.querySelectorAll('.beat-card')].find((each) => {
    const below = belowEdge(each, board)
    return below >= 0 && below < board.clientHeight
  })
  return {
    draftId: db.topic[1],
    selected: read('selected-beat'),
    scrollLeft: board.scrollLeft,
    cardId: card?.id ?? '',
    below: card ? belowEdge(card, board) : 0,
  }
}

/** The board comes back as it was left; whoever has gone on to another beat in the script sees that one. */
function useKeptPlace(system: System, ready: boolean): void {
  useLayoutEffect(() => {
    const board = document.getElementById('beat-board')
    if (!board) return undefined
    const selected = system.read('selected-beat')
    const left = placesLeft.get(system)
    const place = left?.draftId === system.db.topic[1] ? left : undefined
    const card = place && document.getElementById(place.cardId)
    if (card) board.scrollBy(place.scrollLeft, belowEdge(card, board) - place.below)
    if (selected && place?.selected !== selected)
      document.getElementById(cardId(selected))?.scrollIntoView({ block: 'center', inline: 'nearest' })
    return () => void placesLeft.set(system, placeNow(system, board))
  }, [ready])
}

/** The story as cards: an inbox, and a sheet for every act. */
export const Board = view('outline/board', (_props, context) => {
  const { subscribe, translate, system } = context
  useKeptKeyboard(system)
  const ready = subscribe('analysis') !== undefined
  useKeptPlace(system, ready)
  useEffect(() => {
    if (isNewToBlocks(system.read))
      system.dispatch(event('start-skill', { id: 'how-to-use-blocks', recommended: true }))
  }, [])
  const [isWhole, setWhole] = useState(false)
  useEffect(() => {
    if (ready) whenQuiet(() => setWhole(true))
  }, [ready])
  if (!ready) return null
  const { inbox, acts } = subscribe('board')
  return (
    <div className="tw:relative tw:h-full">
      <div
        ref={dropArea(beatArea(context, 'beat-gap'))}
        id="beat-board"
        role="group"
        aria-label={translate('outline.board', 'Board')}
        className={cn(
          'beat-board',
          isWhole && 'whole',
          subscribe('ui-flag-open?', 'birds-eye') && 'birds-eye',
          subscribe('ui-flag-open?', 'all-beats-open') && 'all-open',
        )}
        {...leaveBesideCards(context)}
      >
        <InboxColumn beats={inbox} />
        {(acts.length > 0 ? acts : [noAct]).map((act, index) => (
          <ActColumn key={act.id} act={act} index={index} />
        ))}
      </div>
      <BoardTools />
    </div>
  )
})
