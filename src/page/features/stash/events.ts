/*
 * Moves selected text out of the script into stash items and back, and opens, names and deletes
 * those items. The handlers work out document operations from the db and leave focus, prompts and
 * the side panel to follow-up events. `stashViewState` in the ui state tells which item is open; a
 * handler that takes that item away also sends 'stash-item-open' with `close`. 'stash-return'
 * hands a plain item on to 'stash-unstash' and an omitted scene to 'un-omit-scene'.
 */
import {
  childOrder,
  mainOrder,
  newParagraph,
  type Paragraph,
  paragraphById,
  paragraphPlainText,
  paragraphsOfOrder,
  richtextKeys,
  type SelectedPart,
} from '#domain/document'
import {
  canReturnStash,
  deleteStashOps,
  omittedScene,
  type StashedSelection,
  stashSelectionOps,
  unomitSceneOps,
  unstashOps,
} from '#domain/edits'
import { handOver } from '#domain/operations'
import { type AppEvent, defineEvents, type EventContext, event, set, type UiValues, uiValue } from '#page/core'
import { selectedText, textPlace } from '#page/editor'
import type { StashViewState } from './types'

declare module '#page/core' {
  // The naming prompt writes under this key and 'name-stash-item' reads it back, so both must use
  // the same one.
  interface UiValues {
    'stash-title': string
  }
}

/** The beat whose section the first of the paragraphs stands in. */
function beatTitle({ db, read }: EventContext, paragraphs: readonly Paragraph[]): string | undefined {
  // Paragraphs without a beat, or with a blank beat title, are passed over, so the title may come
  // from a later paragraph.
  for (const { id } of paragraphs) {
    const beat = paragraphById(db, read('paragraph-analysis', id)?.beatId)
    const title = beat && paragraphPlainText(beat, 'title').trim()
    if (title) return title
  }
  return undefined
}

/**
 * One part under the beat "Storm" is called "Section from Storm", several parts just "Storm".
 * Without a beat title there is no name, and 'stash-selection' may ask for one.
 */
function itemName(context: EventContext, parts: readonly SelectedPart[]): string | undefined {
  const title = beatTitle(
    context,
    parts.map(({ paragraph }) => paragraph),
  )
  // The translated text is stored as the item's name, so it stays in the language in use at the
  // time of stashing.
  return title && parts.length === 1 ? context.translate('stash.section-from', 'Section from %1', [title]) : title
}

const toast = (text: string, more: object = {}): AppEvent => event('add-toast', { text, duration: 3000, ...more })

function stash(context: EventContext): StashedSelection | undefined {
  const { db, now, newId } = context
  const selected = selectedText(db)
  if (!selected) return undefined
  const name = itemName(context, selected.parts)
  // `name` is left out altogether when there is none, rather than set to undefined.
  const fields = { withId: newId(), createdAt: now, authorId: db.currentAccount?.id, ...(name && { name }) }
  // The callback makes an empty paragraph with a fresh id on each call; its kind depends on the
  // app.
  return stashSelectionOps(db, selected, fields, () =>
    newParagraph(db.appId === 'quorvel' ? 'general' : 'action', { withId: newId() }),
  )
}

/**
 * Replaces the whole state, so a caller that changes one field must spread the old state first.
 */
const viewState = (state: StashViewState) => set(['ui', 'stashViewState'], state)
const nothingOpen: StashViewState = { editorOpen: false, canReturn: false }

/** How long returned text stays marked. */
const markedFor = 3000
/** More than a window shows. */
const marked = 60

/**
 * Switching off sends empty lists for the same places under the same source, so both calls need
 * the same paragraphs. The infinite end covers a text of whatever length.
 */
const decorate = (paragraphs: readonly Paragraph[], on: boolean): AppEvent => {
  const decorations = on ? [{ start: 0, end: Number.POSITIVE_INFINITY, className: 'tw:bg-ui-off' }] : []
  const places = paragraphs.slice(0, marked).flatMap((each) => richtextKeys(each).map((key) => textPlace(each.id, key)))
  return event('decorate-texts', {
    source: 'returned',
    texts: Object.fromEntries(places.map((place) => [place, decorations])),
  })
}

export const events = defineEvents({
  'stash-selection': (context) => {
    const { db, translate } = context
    const selected = selectedText(db)
    // One paragraph of an omitted scene is enough to refuse the whole selection, before any
    // operation is made.
    if (selected?.parts.some(({ paragraph }) => omittedScene(db, paragraph))) {
      const text = translate('stash.omitted', 'Omitted scenes must be un-omitted before they can be stashed.')
      return { dispatch: [toast(text, { kind: 'error' })] }
    }
    const stashed = selected && stash(context)
    if (!stashed) return undefined
    const { orderPath } = selected
    // Focus goes to the caret that stashSelectionOps worked out, in the order that the selection
    // came from.
    const goOn = event('focus-paragraph', { ...stashed.caret, orderPath })
    // A line is known by its words, several need a name.
    const asksForTitle = selected.parts.length > 1 && !stashed.item.name
    // The item is stored before the prompt opens. Cancelling only leaves it unnamed, and both
    // answers end in `goOn`, so the writer gets the caret back either way.
    return {
      docOps: [...handOver(stashed.moved, stashed.next, orderPath), ...stashed.ops],
      dispatchAfter: [
        event('clear-block-selection'),
        asksForTitle
          ? event('open-prompt', {
              message: translate('stash.choose-title', 'Choose a title'),
              input: {
                valueKey: 'stash-title' satisfies keyof UiValues,
                label: translate('stash.title', 'Title'),
                placeholder: translate('stash.untitled', 'Untitled stash'),
              },
              okEvent: event('name-stash-item', { stashId: stashed.item.id, goOn }),
              cancelEvent: goOn,
            })
          : goOn,
      ],
    }
  },
  'name-stash-item': ({ db }, { stashId, goOn }) => {
    // A blank title or an item that has gone by now gives no operation, but `goOn` still follows.
    const name = uiValue(db, 'stash-title')?.trim()
    const item = paragraphById(db, stashId)
    return {
      docOps: name && item ? [['set-fields', { id: stashId, old: { name: item.name }, new: { name } }]] : [],
      dispatchAfter: [goOn],
    }
  },
  'stash-item-open': ({ db, read }, { stashId, open, close, keepKeyboard }) => {
    const before = db.ui.stashViewState
    const item = paragraphById(db, stashId)
    // With item A open, asking for A again closes it and asking for B switches to B. `open` turns
    // this toggle off, while `close` or an unknown id closes whatever is open.
    const closes = close || !item || (!open && before?.openItem === stashId)
    // The side panel's own `closed` event is this one with `close`. When nothing is open any more
    // it ends here, so closing cannot go round in circles.
    if (closes)
      return before?.openItem === undefined
        ? undefined
        : {
            dbUpdates: [viewState(nothingOpen)],
            dispatchAfter: [event('switch-side-panel', { panel: 'stash', close: true })],
          }
    return {
      dbUpdates: [viewState({ openItem: item.id, editorOpen: true, canReturn: canReturnStash(db, item) })],
      // Its text may come a moment later than the first letters for it.
      ...(!keepKeyboard && read('can-edit-topic?') && { awaitText: 'here' }),
      dispatchAfter: [
        event('switch-side-panel', { panel: 'stash' }),
        ...(keepKeyboard ? [] : [event('focus-paragraph', { orderPath: childOrder(item.id) })]),
      ],
    }
  },
  'stash-unstash': ({ db }, { stashId, orderPath = mainOrder, afterId }) => {
    const item = paragraphById(db, stashId)
    if (!item) return undefined
    // Read before the operations take effect, while the paragraphs still stand in the item's own
    // order; their ids then serve for focus, scrolling and marking.
    const paragraphs = paragraphsOfOrder(db, childOrder(stashId))
    const [first] = paragraphs
    // Without `orderPath` the text goes to the main order. The mark is set at once and taken off
    // by a second event after 3000 ms.
    return {
      docOps: item.omitted
        ? unomitSceneOps(db, item, { orderPath, after: afterId })
        : unstashOps(db, item, orderPath, afterId),
      dispatchAfter: [
        ...(db.ui.stashViewState?.openItem === stashId ? [event('stash-item-open', { close: true })] : []),
        event('show-document-text'),
        event('focus-paragraph', { paragraphId: first?.id, orderPath, offset: 0 }),
        event('scroll-to-paragraph', { paragraphId: first?.id ?? '', orderPath, block: 'nearest' }),
      ],
      dispatch: [decorate(paragraphs, true), { event: decorate(paragraphs, false), delayMs: markedFor }],
    }
  },
  'stash-return': ({ db, translate }, { stashId }) => {
    const item = paragraphById(db, stashId)
    if (!item) return undefined
    if (item.omitted) return { dispatchAfter: [event('un-omit-scene', { stashId })] }
    // `canReturn` was worked out when the item was opened and may be out of date, so it is checked
    // again here and corrected in the view if the place is gone.
    if (!canReturnStash(db, item))
      return {
        dbUpdates: db.ui.stashViewState ? [viewState({ ...db.ui.stashViewState, canReturn: false })] : [],
        dispatch: [toast(translate('stash.cannot-return', "The stash can't be returned to its previous position."))],
      }
    // An empty `previousId` is passed on as undefined, that is, as no paragraph to follow.
    return {
      dispatchAfter: [event('stash-unstash', { stashId, afterId: item.previousId || undefined })],
      dispatch: [
        toast(translate('stash.returned', 'Stash returned'), { bubble: true, icon: 'phosphor/arrow-u-up-left' }),
      ],
    }
  },
  'delete-stash-item': ({ db, translate }, { stashId, force }) => {
    const item = paragraphById(db, stashId)
    if (!item) return undefined
    // The first call only asks; the prompt's okEvent sends the same event again with `force`,
    // which gets past this point.
    if (item.omitted && !force)
      return {
        dispatchAfter: [
          event('open-prompt', {
            message: translate('stash.delete-omitted', 'Delete the text of this scene?'),
            info: translate('stash.number-stays', 'In the script, “OMITTED” keeps its number.'),
            okLabel: translate('stash.delete-ok', 'Delete'),
            okEvent: event('delete-stash-item', { stashId, force: true }),
          }),
        ],
      }
    return {
      docOps: deleteStashOps(db, item),
      dispatchAfter: db.ui.stashViewState?.openItem === stashId ? [event('stash-item-open', { close: true })] : [],
    }
  },
})
