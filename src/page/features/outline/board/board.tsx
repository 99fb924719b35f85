import { useLayoutEffect, useRef } from 'react'
import { view } from '#page/core'
import { cn } from '#page/kit'
import { ActColumn, InboxColumn } from './act-column'
import { BoardTools } from './board-tools'
import { beatDropArea } from './drag'
import '../outline.css'

const noAct = { beats: [] }

/** The story as cards: an inbox, and a sheet for every act. */
export const Board = view('editor.components.outline/board', (_props, context) => {
  const { subscribe, translate, system } = context
  const scroller = useRef<HTMLDivElement>(null)
  const ready = subscribe('analysis') !== undefined
  // Whoever comes from the script sees the beat that they were at.
  useLayoutEffect(() => {
    const selected = system.read('selected-beat')
    if (ready && selected)
      document.getElementById(`beat-${selected}`)?.scrollIntoView({ block: 'center', inline: 'nearest' })
  }, [ready])
  if (!ready) return null
  const { inbox, acts } = subscribe('board')
  return (
    <div className="tw:relative tw:h-full">
      <div
        ref={scroller}
        id="beat-board"
        role="group"
        aria-label={translate('outline.board', 'Board')}
        className={cn('beat-board', subscribe('ui-flag-open?', 'birds-eye') && 'birds-eye')}
        {...beatDropArea(context)}
      >
        <InboxColumn beats={inbox} />
        {(acts.length > 0 ? acts : [noAct]).map((act, index) => (
          <ActColumn key={act.beats[0] ?? 'first'} act={act} index={index} />
        ))}
      </div>
      <BoardTools />
    </div>
  )
})
