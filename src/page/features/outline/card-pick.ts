/*
 * Keeps track of what somebody is looking up from a card, and puts the result into the beat's
 * text. 'pick-for-card' stores the request in the UI state, where the 'card-pick' subscription
 * finds it, or clears it and gives the caret back. 'link-from-card' ends a link request: it swaps
 * the brackets for a linked name, creates the story element if there is none yet, and closes the
 * pick in the same step.
 */
import { paragraphById, paragraphPlainText } from '#domain/document'
import type { Id } from '#domain/ids'
import { deleteOps, insertOps, type TextOp } from '#domain/operations'
import { addElementOps, beatOrder, idOfNewElement, type StoryElementKind } from '#domain/outline'
import { at, defineEvents, defineSubscriptions, event, set } from '#page/core'

/** What somebody looks for who has typed "#" or "[[" on a card. */
export type CardPick =
  | { beatId: Id; field: 'title' | 'content'; for: 'references' }
  /** The brackets at the offset give way to the name of what is picked. */
  | { beatId: Id; field: 'title' | 'content'; for: 'link'; offset: number }

/**
 * The label becomes the text on the card and the title of a new element. A choice whose id isn't
 * in the document needs a kind, or it can't be linked.
 */
export interface Choice {
  id: Id
  label: string
  kind?: StoryElementKind
  canBeLinked?: boolean
}

declare module '#page/core' {
  interface UiState {
    cardPick?: CardPick
  }
  interface Subscriptions {
    'card-pick': () => CardPick | undefined
  }
  interface Events {
    /** Without a pick it closes, and the caret is back in the text. */
    'pick-for-card': { pick?: CardPick }
    /** A name that only the script has becomes an element of the story. */
    'link-from-card': { pick: CardPick & { for: 'link' }; choice: Choice }
  }
}

const brackets = '[['

export const events = defineEvents({
  'pick-for-card': ({ db }, { pick }) => {
    const before = db.ui.cardPick
    // Opening, or closing when nothing is open, leaves the caret alone.
    if (pick || !before) return { dbUpdates: [set(['ui', 'cardPick'], pick)] }
    // The offset is that of the first bracket, so the caret returns behind both: opened at 4, it
    // goes to 6.
    const { beatId, field } = before
    return {
      dbUpdates: [set(['ui', 'cardPick'], undefined)],
      dispatchAfter: [
        event('focus-paragraph', {
          paragraphId: beatId,
          orderPath: beatOrder,
          field,
          offset: before.for === 'link' ? before.offset + brackets.length : 'end',
        }),
      ],
    }
  },
  'link-from-card': ({ db }, { pick: { beatId, field, offset }, choice }) => {
    const { kind, label: title } = choice
    const beat = paragraphById(db, beatId)
    const isKnown = paragraphById(db, choice.id) !== undefined
    // Without the beat there is no text to change, and without a paragraph or a kind nothing to
    // link to.
    if (!beat || !(isKnown || kind)) return undefined
    // The id is fixed before the element exists, so that the op that adds it and the link in the
    // text name the same one.
    const targetId = isKnown || !kind ? choice.id : idOfNewElement(db, kind, title)
    // The text may have changed since the pick was opened. Brackets are deleted only if they still
    // stand at the offset; otherwise the name is just inserted.
    const isThere = paragraphPlainText(beat, field).startsWith(brackets, offset)
    const link = { text: title, ranges: [{ start: 0, end: title.length, attrs: { 'paragraph-link': targetId } }] }
    // In "see [[" the offset is 4: both brackets go, "Harbour" is inserted at 4, and the caret
    // lands behind it at 4 + 7 = 11.
    const textOps: TextOp[] = [...(isThere ? deleteOps(offset, { text: brackets }) : []), ...insertOps(offset, link)]
    return {
      docOps: [
        ...(isKnown || !kind ? [] : addElementOps(db, kind, { withId: targetId, title })),
        ['change-content', { id: beatId, field, parentOrder: beatOrder, textOps }],
      ],
      dbUpdates: [set(['ui', 'cardPick'], undefined)],
      dispatchAfter: [
        event('focus-paragraph', { paragraphId: beatId, orderPath: beatOrder, field, offset: offset + title.length }),
      ],
    }
  },
})

export const subscriptions = defineSubscriptions({ 'card-pick': () => at('ui', 'cardPick') })
