import { type MouseEvent, useLayoutEffect, useRef } from 'react'
import { event, type ViewContext, view } from '#page/core'
import { useKeptKeyboard } from '#page/editor'
import { cn } from '#page/kit'
import { cardId } from '../events'
import { ActColumn, InboxColumn } from './act-column'
import { BoardTools } from './board-tools'
import { beatDropArea } from './drag'
import '../outline.css'

const noAct = { beats: [] }

/**
 * Opens the board between two cards, over the margins that they have. Nothing makes room for it and it has a layer of
 * its own, so that it follows the pointer among hundreds of cards.
 */
const DropMark = view('outline/drop-mark', (_props, { subscribe }) => {
  const mark = useRef<HTMLDivElement>(null)
  const drop = subscribe('beat-drop')
  const { beatId, side } = drop?.list === 'board' ? drop : {}
  useLayoutEffect(() => {
    const card = beatId && document.getElementById(cardId(beatId))
    const { current } = mark
    const board = current?.parentElement
    if (!card || !board) return
    const [here, there] = [board.getBoundingClientRect(), card.getBoundingClientRect()]
    const left = there.left - here.left + board.scrollLeft
    const top = there[side === 'before' ? 'top' : 'bottom'] - here.top + board.scrollTop
    current.style.width = `${there.width}px`
    current.style.transform = `translate(${left}px, ${top}px) translateY(-50%)`
  }, [beatId, side])
  return <div ref={mark} className="drop-mark" hidden={!beatId} />
})

/** Whoever presses beside all cards has done writing; the board's tools come back. */
const leaveBesideCards = ({ dispatch }: ViewContext) => ({
  onClick: ({ target }: MouseEvent) => {
    if (target instanceof Element && target.matches('.beat-board, .act-column, .act-column > :not(button)'))
      dispatch(event('blur-editor'))
  },
})

/** The story as cards: an inbox, and a sheet for every act. */
export const Board = view('outline/board', (_props, context) => {
  const { subscribe, translate, system } = context
  useKeptKeyboard(system)
  const ready = subscribe('analysis') !== undefined
  // Whoever comes from the script sees the beat that they were at.
  useLayoutEffect(() => {
    const selected = system.read('selected-beat')
    if (ready && selected)
      document.getElementById(cardId(selected))?.scrollIntoView({ block: 'center', inline: 'nearest' })
  }, [ready])
  if (!ready) return null
  const { inbox, acts } = subscribe('board')
  return (
    <div className="tw:relative tw:h-full">
      <div
        id="beat-board"
        role="group"
        aria-label={translate('outline.board', 'Board')}
        className={cn(
          'beat-board',
          subscribe('ui-flag-open?', 'birds-eye') && 'birds-eye',
          subscribe('ui-flag-open?', 'all-beats-open') && 'all-open',
        )}
        {...leaveBesideCards(context)}
        {...beatDropArea(context, 'board')}
      >
        <InboxColumn beats={inbox} />
        {(acts.length > 0 ? acts : [noAct]).map((act, index) => (
          <ActColumn key={act.beats[0] ?? 'first'} act={act} index={index} />
        ))}
        <DropMark />
      </div>
      <BoardTools />
    </div>
  )
})
