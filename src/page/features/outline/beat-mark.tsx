/*
 * Draws the sign that ties a paragraph of the script to its beat. BeatMargin decides whether a
 * paragraph gets one and hands the beat's id to BeatMark, which reads colour, title and panel
 * state and turns presses, drags and the context menu into events for that beat.
 */
import { mainOrder } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import type { ParagraphPartProps } from '#page/editor'
import { colorValue, contextMenuHandler, UiIcon, useTooltip } from '#page/kit'
import { beatSource } from './board/drag'
import { beatMenuItems } from './menu'

/** A small sheet in the beat's colour. It names the beat, opens its panel, and can be taken to where the beat begins. */
export const BeatMark = view<{ beatId: Id }>('outline/beat-mark', ({ beatId }, context) => {
  const { subscribe, dispatch, translate } = context
  // The first colour wins; a beat without colours gets gray.
  const [color = 'gray'] = subscribe('beat-colors', beatId)
  const title = subscribe('paragraph-text', beatId, 'title')?.text.trim() || translate('editor.untitled', 'Untitled')
  const { open: isOpen, tab = 'nav' } = subscribe('left-sidebar') ?? {}
  // A sidebar that names no tab counts as showing "nav". When this beat's panel is open already, a
  // click sends the event without a beatId.
  const open = isOpen === true && tab === 'nav' && subscribe('selected-beat') === beatId
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-label={title}
      className={open ? 'beat-mark no-sel open' : 'beat-mark no-sel'}
      style={{ ['--beat' as string]: colorValue(color, 50), ['--beat-hover' as string]: colorValue(color, 60) }}
      {...useTooltip({ label: title, side: 'top' })}
      {...beatSource(context, beatId)}
      onMouseDown={(event) => event.stopPropagation()}
      onClick={() => dispatch(event('open-beat-panel', open ? {} : { beatId }))}
      onContextMenu={contextMenuHandler(context, beatMenuItems({ read: subscribe, translate }, beatId))}
    >
      <UiIcon icon="elements/beat-sheet" />
    </button>
  )
})

/** Where a beat begins in the script. */
export const BeatMargin = view<ParagraphPartProps>(
  'outline/beat-margin',
  ({ paragraphId, orderPath }, { subscribe }) => {
    // On any other path the beat isn't even looked up, and the margin stays empty.
    const beatId =
      orderPath === mainOrder || orderPath.length === 2 ? subscribe('paragraph-beat', paragraphId) : undefined
    // An id alone isn't enough: a beat whose paragraph has no kind, or one that is hidden, gets no
    // mark.
    return beatId && subscribe('paragraph-kind', beatId) && !subscribe('beat-hidden?', beatId) ? (
      <BeatMark beatId={beatId} />
    ) : null
  },
)
