/*
 * Draws a beat as a card that is either closed, with plain text, or open, with fields to write in.
 * A click on a closed card goes through writeHere, which focuses the beat at the place that was
 * pressed; 'beat-open?' then decides whether BeatCard swaps ClosedText for OpenText. Keys on the
 * card itself go to cardKeys, those in its fields to beatKeys. Dots and facts are shown in both
 * states.
 */
import { type MouseEvent, useLayoutEffect } from 'react'
import { flushSync } from 'react-dom'
import type { Id } from '#domain/ids'
import { beatBeside, beatOrder } from '#domain/outline'
import { event, type ViewContext, view } from '#page/core'
import { BlockFieldContainer, InlineFieldContainer, offsetAtPoint } from '#page/editor'
import { cn, contextMenuHandler, isDragged, RichTextView } from '#page/kit'
import { beatKeys, cardKeys } from '../card-keys'
import { cardId } from '../events'
import { beatMenuItems } from '../menu'
import { BeatDots, BeatFacts } from './beat-facts'
import { beatSource } from './drag'

/** A press puts the caret where it points, as on the sheet; only a card that is closed can be dragged by its text. */
function writeHere({ system }: ViewContext, beatId: Id) {
  return ({ target, clientX, clientY }: MouseEvent) => {
    // A press on the dots, the foot or the card's edge meets no data-field and counts as one on
    // the title, with the caret at its end.
    const text = target instanceof Element ? target.closest<HTMLElement>('[data-field]') : null
    const field = text?.dataset['field'] ?? 'title'
    const offset = text ? offsetAtPoint(text, clientX, clientY) : undefined
    // With ?? an offset of 0 is kept, so a press before the first letter puts the caret there and
    // not at the end.
    const place = { paragraphId: beatId, orderPath: beatOrder, field, offset: offset ?? 'end', scroll: false } as const
    system.dispatch(event('focus-paragraph', place))
    // Draws the change at once, so that the fields are on the page before the click is over and
    // not at some later drawing.
    flushSync(() => system.flush())
  }
}

/**
 * The data-field names are what writeHere reads from a press, so they have to be names of fields.
 * A beat without text has no content element here; pressing such a card leads to the title.
 */
const ClosedText = view<{ beatId: Id }>('outline/closed-text', ({ beatId }, context) => {
  const { subscribe, translate } = context
  const title = subscribe('paragraph-text', beatId, 'title')
  const text = subscribe('paragraph-text', beatId)
  return (
    <>
      <h3 data-field="title" className="beat-title">
        <RichTextView text={title} placeholder={translate('editor.untitled', 'Untitled')} />
      </h3>
      <BeatDots beatId={beatId} />
      {text?.text && (
        <p data-field="content" className="beat-text">
          <RichTextView text={text} />
        </p>
      )}
    </>
  )
})

const OpenText = view<{ beatId: Id }>('outline/open-text', ({ beatId }, context) => {
  const { translate } = context
  // The same order path as in writeHere's place, so that the focus set there matches these fields.
  const shared = { paragraphId: beatId, orderPath: beatOrder }
  // Runs when the card opens, before the browser paints. A card opened by keys or from elsewhere
  // may lie out of sight; "nearest" moves the board no further than needed.
  useLayoutEffect(() => {
    const card = document.getElementById(cardId(beatId))
    // One that was pressed stays under the pointer.
    if (!card?.matches(':hover')) card?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [beatId])
  return (
    <>
      <InlineFieldContainer
        {...shared}
        field="title"
        className="beat-title"
        placeholder={translate('outline.title', 'Title')}
        keys={beatKeys(context, beatId, 'title')}
      />
      <BeatDots beatId={beatId} />
      <BlockFieldContainer
        {...shared}
        className="beat-text"
        placeholder={translate('outline.what-happens', 'What happens?')}
        keys={beatKeys(context, beatId, 'content')}
      />
    </>
  )
})

/** One beat. It is written in where it lies; its text is drawn as plain elements until then. */
export const BeatCard = view<{ beatId: Id }>('outline/beat-card', ({ beatId }, context) => {
  const { subscribe } = context
  const canEdit = subscribe('can-edit-topic?')
  // Without the right to edit a card stays closed, whatever 'beat-open?' says, and it gets neither
  // the click nor the drag.
  const open = canEdit && subscribe('beat-open?', beatId)
  // A closed card is dragged as a whole. Once it is open only its foot takes the drag, so that the
  // mouse can select text in the fields.
  const drag = beatSource(context, beatId)
  // Where cards have levels, each one indents by 16 pixels on top of 12: level 2 begins at 12 + 32
  // = 44.
  return (
    <li
      id={cardId(beatId)}
      data-beat={beatId}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: cards are walked through by keys
      tabIndex={0}
      className={cn(
        'beat-card',
        open && 'open',
        isDragged(beatId) && 'dragged',
        !subscribe('beat-in-front?', beatId) && 'in-back',
        subscribe('selected-beat') === beatId && 'selected',
      )}
      style={context.appId === 'quorvel' ? { paddingLeft: 12 + 16 * subscribe('beat-level', beatId) } : undefined}
      onKeyDown={cardKeys(context, beatId, (direction) => beatBeside(context.system.read('board'), beatId, direction))}
      {...(!open && canEdit && { ...drag, onClick: writeHere(context, beatId) })}
      onContextMenu={contextMenuHandler(
        context,
        beatMenuItems({ read: subscribe, translate: context.translate }, beatId),
      )}
    >
      {open ? <OpenText beatId={beatId} /> : <ClosedText beatId={beatId} />}
      <div className="beat-foot" {...(open && drag)}>
        <BeatFacts beatId={beatId} />
      </div>
    </li>
  )
})
