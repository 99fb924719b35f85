/*
 * Answers the outline's events: adding, moving, connecting and deleting beats, naming acts, and
 * keeping panel, board and script on the same beat. A handler changes nothing itself but returns
 * what should happen: operations on the document, updates of the interface, further events, or a
 * card to focus. Where an event names no beat, many handlers fall back to the one written in or
 * told about in the panel. Returning undefined means that there is nothing to do.
 */
import { hidesBeat, mainOrder, orderIds, type Paragraph, paragraphById, paragraphPlainText } from '#domain/document'
import type { Id } from '#domain/ids'
import {
  actOps,
  type BeatPlace,
  beatBeside,
  beatOrder,
  beatStarts,
  beginAct,
  connectBeatOps,
  deleteBeatOps,
  disconnectBeatOps,
  newBeat,
  placeBeatOps,
  placeBeside,
  readBoard,
} from '#domain/outline'
import { keyText } from '#domain/paths'
import {
  type AppDb,
  type AppEvent,
  defineEffects,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  set,
} from '#page/core'
import { actLabel } from './series'
import { isOnBoard } from './view'

/**
 * Focusing finds a card by this id, so whatever draws the card has to carry the same one.
 */
export const cardId = (beatId: Id) => `beat-${beatId}`

/** All of the card comes into sight. Chromium 156 is content with a part of what gets the keyboard. */
export function focusCard(beatId: Id): void {
  // The browser's own scrolling on focus is switched off, so that only the call after it moves the
  // board, and no further than needed. Without such a card nothing happens.
  const card = document.getElementById(cardId(beatId))
  card?.focus({ preventScroll: true })
  card?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
}

/** What a command on the board is about where nobody writes. */
export const cardAtKeyboard = (): { beatId?: Id } => {
  // Without a card around the keyboard the result has no beatId at all, so when it is spread into
  // an event's parameters, the handler's own default still applies.
  const beatId = document.activeElement?.closest<HTMLElement>('.beat-card')?.dataset['beat']
  return beatId ? { beatId } : {}
}

const writeTitle = (beatId: Id): AppEvent =>
  event('focus-paragraph', { paragraphId: beatId, orderPath: beatOrder, field: 'title' })

/** The beat that a command means: the one written in, else the one that the panel tells about. */
const currentBeat = ({ ui }: AppDb): Id | undefined =>
  ui.focusState?.place === 'beats' ? ui.focusState.paragraphId : ui.selectedBeat

/** On a card it is the card's; in the script only while the panel tells about one. */
function beatAtCaret({ db, read }: EventContext): Id | undefined {
  // Being in the place of the beats is not enough, as a paragraph of another kind can be written
  // in there too. In the script, the analysis tells which beat the paragraph belongs to.
  const { place, paragraphId = '' } = db.ui.focusState ?? {}
  if (place === 'beats') return paragraphById(db, paragraphId)?.kind === 'outline/beat' ? paragraphId : undefined
  return place === 'document' && db.ui.selectedBeat ? read('paragraph-analysis', paragraphId)?.beatId : undefined
}

/**
 * The first that is known wins: the inbox, the beat named, the last one of the act named, the
 * current one, and at last the end. For an act with beats a and b the new one goes behind b.
 */
function placeOfNew(db: AppDb, { afterId, actId, inbox }: { afterId?: Id; actId?: Id; inbox?: boolean }): BeatPlace {
  if (inbox) return { inbox: true }
  const last =
    afterId ??
    readBoard(db)
      .acts.find(({ id }) => id === actId)
      ?.beats.at(-1) ??
    currentBeat(db)
  return last ? { afterId: last } : { end: true }
}

/**
 * The title can get the caret only once the beat is in the document, hence the event after the
 * operations.
 */
function addBeat({ db, newId }: EventContext, place: BeatPlace, title = ''): EffectsMap {
  const beat = newBeat({ withId: newId(), title: { text: title } })
  return { docOps: placeBeatOps(db, beat, place), dispatchAfter: [writeTitle(beat.id)] }
}

export const headingLevels: readonly string[] = ['heading-1', 'heading-2', 'heading-3', 'heading-4']
const headingKinds = new Set(['scene', ...headingLevels])

/** The heading that a paragraph stands under. What stands before all headings is one by itself. */
export function headingOf(db: AppDb, paragraphId: Id | undefined): Paragraph | undefined {
  // Walks backwards from the paragraph itself, and one that carries a beat counts as a heading
  // whatever its kind. In the order action, scene, dialogue, the dialogue at 2 finds the scene at
  // 1. The action at 0 finds none and falls through to the last line, which returns the action
  // itself. An unknown paragraph has place -1, and the loop doesn't run.
  const order = orderIds(db, mainOrder)
  const place = paragraphId === undefined ? -1 : order.indexOf(paragraphId)
  for (let index = place; index >= 0; index--) {
    const paragraph = paragraphById(db, order[index])
    if (paragraph && (paragraph.beatId || headingKinds.has(paragraph.kind))) return paragraph
  }
  return paragraphById(db, order[place])
}

export const events = defineEvents({
  'add-beat': (context, params) => addBeat(context, placeOfNew(context.db, params), params.title),
  'add-act': (context, { beatId = currentBeat(context.db), title }) => {
    const { db, read, translate } = context
    const board = readBoard(db)
    const { acts } = board
    // The index that the new act will have. A beat in the act at index 1 gives 2. A beat in no act
    // gives -1 + 1 = 0, which is falsy, so the number of acts is taken and the new one counts as
    // the last.
    const place = acts.findIndex(({ beats }) => beatId && beats.includes(beatId)) + 1 || acts.length
    const name = title ?? actLabel({ subscribe: read, translate }, {}, place)
    // Behind the last card the story goes on.
    const isLast = acts.at(-1)?.beats.at(-1) === beatId
    const begun = beatId && !isLast && beginAct(board, beatId, name)
    // Reached without a beat, behind the last card, or when the board can't be split at this beat.
    // The act then begins with a new, empty beat.
    if (!begun) return addBeat(context, { newAct: name, ...(beatId && { afterId: beatId }) })
    const isWrittenIn = db.ui.focusState?.place === 'beats'
    return {
      docOps: actOps(db, begun.acts),
      // In another column, its card is another element.
      ...(!isWrittenIn && { focusBeatCard: beatId }),
    }
  },
  'rename-act': ({ db }, { actId, name }) => ({
    docOps: actOps(
      db,
      readBoard(db).acts.map(({ name: old, ...act }) => {
        // A name of spaces alone trims to nothing, and the act is then written without a name
        // rather than with an empty one.
        const next = act.id === actId ? name.trim() : old
        return { ...act, ...(next && { name: next }) }
      }),
    ),
  }),
  'place-beat': ({ db }, { beatId, place }) => {
    const beat = paragraphById(db, beatId)
    return beat && { docOps: placeBeatOps(db, beat, place) }
  },
  'move-beat': ({ db }, { direction, beatId = currentBeat(db) }) => {
    // No place means that the beat can't go further in this direction, and then the event does
    // nothing.
    const place = beatId === undefined ? undefined : placeBeside(readBoard(db), beatId, direction)
    if (!beatId || !place) return undefined
    const isWrittenIn = db.ui.focusState?.place === 'beats'
    return {
      dispatchAfter: [event('place-beat', { beatId, place })],
      // In another column, its card is another element.
      ...(!isWrittenIn && { focusBeatCard: beatId }),
    }
  },
  'change-beat-level': ({ db }, { by, beatId = currentBeat(db) }) => {
    const heading = beatId && paragraphById(db, beatStarts(db).get(beatId))
    // Heading-2 has level 1, so by 1 it becomes heading-3. Heading-1 by -1 and heading-4 by 1 fall
    // outside the list and change nothing. A scene has level -1, and without the check for that, 1
    // would turn it into heading-1.
    const level = heading ? headingLevels.indexOf(heading.kind) : -1
    const kind = headingLevels[level + by]
    return heading && level >= 0 && kind
      ? { docOps: [['set-fields', { id: heading.id, old: { kind: heading.kind }, new: { kind } }]] }
      : undefined
  },
  'delete-beat': ({ db, read }, { beatId }) => {
    const board = readBoard(db)
    // Looked up while the beat is still on the board; the one below is preferred, and the one
    // above serves when the last is deleted.
    const neighbour = beatBeside(board, beatId, 'down') ?? beatBeside(board, beatId, 'up')
    return {
      docOps: deleteBeatOps(db, beatId),
      dispatchBefore: currentBeat(db) === beatId ? [event('blur-editor'), event('open-beat-panel', {})] : [],
      // The keyboard would be lost with the card.
      ...(isOnBoard(read('workspace-view')) && neighbour && { focusBeatCard: neighbour }),
    }
  },
  'open-or-add-beat': ({ db, newId }, { paragraphId = db.ui.focusState?.paragraphId }) => {
    const heading = headingOf(db, paragraphId)
    if (!heading) return undefined
    // What is hidden can't be replaced either, which the copy's own rule tells.
    if (heading.beatId && !hidesBeat(db.ui.draft?.branchScope, heading.beatId))
      return { dispatchAfter: [event('open-beat-panel', { beatId: heading.beatId })] }
    // A heading in prose says already what comes; a slugline only says where.
    const text = db.appId === 'quorvel' ? paragraphPlainText(heading).trim() : ''
    // In the edition that takes over the heading, "Arrival" gives a beat of that title and only
    // the panel opens. With an empty title the caret goes there as well, so that it can be
    // written.
    const beat = newBeat({ withId: newId(), title: { text } })
    return {
      docOps: connectBeatOps(db, beat, heading.id),
      dispatchAfter: [event('open-beat-panel', { beatId: beat.id }), ...(text ? [] : [writeTitle(beat.id)])],
    }
  },
  'disconnect-beat': ({ db }, { paragraphId = db.ui.focusState?.paragraphId, ...params }) => {
    // A beat named outright goes before the one found at the heading. A hidden one is left
    // connected.
    const beatId = params.beatId ?? headingOf(db, paragraphId)?.beatId
    return beatId && !hidesBeat(db.ui.draft?.branchScope, beatId)
      ? { docOps: disconnectBeatOps(db, beatId) }
      : undefined
  },
  'drop-beat-in-script': ({ db }, { beatId, afterId }) => {
    const order = orderIds(db, mainOrder)
    // The beat lands on the paragraph behind the drop: in p, q, r a drop after p means q, and one
    // without afterId means p. Behind r there is none, so the beat goes to the end of the board
    // instead.
    const paragraphId = order[afterId === undefined ? 0 : order.indexOf(afterId) + 1]
    return {
      dispatchAfter: [
        paragraphId
          ? event('drop-beat-on-paragraph', { paragraphId, beatId })
          : event('place-beat', { beatId, place: { end: true } }),
      ],
    }
  },
  'drop-beat-on-paragraph': ({ db }, { paragraphId, beatId }) => {
    const beat = paragraphById(db, beatId)
    return beat && { docOps: connectBeatOps(db, beat, paragraphId) }
  },
  'open-beat-panel': (_context, { beatId }) => ({
    dbUpdates: [set(['ui', 'selectedBeat'], beatId)],
    dispatchAfter: beatId ? [event('show-left-sidebar-tab', { tab: 'nav' })] : [],
  }),
  'go-to-beat': ({ read }, { beatId }) => {
    // A beat that has no pages in the script yet has no start; it is still selected, but the
    // script stays where it is.
    const start = read('analysis')?.nodes[beatId]?.paragraphIds[0]
    if (isOnBoard(read('workspace-view')))
      return { dbUpdates: [set(['ui', 'selectedBeat'], beatId)], focusBeatCard: beatId }
    return {
      dbUpdates: [set(['ui', 'selectedBeat'], beatId)],
      dispatchAfter: start ? [event('go-to-heading', { paragraphId: start })] : [],
    }
  },
  'show-beat-on-board': (_context, { beatId }) => ({
    dispatchAfter: [event('show-view', { view: 'board' }), writeTitle(beatId)],
  }),
  'focus-script-on-beat': (_context, { beatId }) => ({
    dispatchAfter: [
      event('show-view', { view: 'script', place: 'elsewhere' }),
      event('focus-beat-section', { beatId }),
    ],
  }),
  'follow-beat': (context, { beatId = beatAtCaret(context) }) => {
    const { selectedBeat, leftSidebar } = context.db.ui
    // The caret moves between many paragraphs of the same beat, and without this the panel would
    // be opened again for each.
    if (!beatId || beatId === selectedBeat) return undefined
    // A sidebar that floats would lie over the cards, or over the text.
    return leftSidebar?.unpinned
      ? { dbUpdates: [set(['ui', 'selectedBeat'], beatId)] }
      : { dispatchAfter: [event('open-beat-panel', { beatId })] }
  },
  'set-beat-status': ({ db }, { beatId, status }) => ({
    docOps: [['set-fields', { id: beatId, old: { status: paragraphById(db, beatId)?.status }, new: { status } }]],
  }),
  'assign-beat': ({ db }, { beatId, accountId }) => {
    const old = paragraphById(db, beatId)?.assignees
    // The same event assigns and takes back: with a assigned, b gives a and b, while a again
    // leaves nobody, which is stored as undefined and not as an empty list.
    const assignees = old?.includes(accountId) ? old.filter((id) => id !== accountId) : [...(old ?? []), accountId]
    const next = assignees.length > 0 ? assignees : undefined
    return { docOps: [['set-fields', { id: beatId, old: { assignees: old }, new: { assignees: next } }]] }
  },
  'toggle-beat-reference': ({ db }, { beatId, targetId }) => {
    // The path reaches down to the one target, so the beat's other references are neither read
    // into the operation nor overwritten.
    const key = keyText(['references', targetId])
    const old = paragraphById(db, beatId)?.references?.[targetId]
    return { docOps: [['set-fields', { id: beatId, old: { [key]: old }, new: { [key]: old ? undefined : true } }]] }
  },
  'toggle-story-elements': ({ read }) => {
    const tab = 'story-elements'
    const sidebar = read('right-sidebar')
    const isShown = sidebar?.open && sidebar.tab === tab && !sidebar.mode
    return {
      dispatchAfter: [
        isShown ? event('toggle-right-sidebar-pin', { close: true }) : event('show-right-sidebar-tab', { tab }),
      ],
    }
  },
  'toggle-birds-eye': () => ({ dispatch: [event('toggle-ui-flag', { key: 'birds-eye' })] }),
  'toggle-board-filter': ({ read }) => {
    // The filter stands where the formatting is while somebody writes.
    const isShown = read('ui-flag-open?', 'board-filter-open') && read('focus-state')?.place !== 'beats'
    // Closing takes the filter away too, or the cards would stay filtered with nothing in sight to
    // tell why.
    if (isShown)
      return {
        dbUpdates: [set(['ui', 'boardFilter'], undefined)],
        dispatch: [event('close-ui-flag', { key: 'board-filter-open' })],
      }
    return {
      dispatchBefore: [event('blur-editor')],
      awaitText: 'here',
      dispatch: [event('open-ui-flag', { key: 'board-filter-open' }), event('focus-element', { id: 'board-filter' })],
    }
  },
  'highlight-beats': ({ db }, filter) => {
    const next = { ...db.ui.boardFilter, ...filter }
    // Choosing the same again switches it off: status "done" over status "done" removes the status
    // and keeps the rest. A filter that has text never counts as the same, so typing can't undo
    // itself. When no value is left that says anything, the whole filter becomes undefined.
    const same = (Object.keys(filter) as (keyof typeof filter)[]).every(
      (key) => key !== 'text' && db.ui.boardFilter?.[key] === filter[key],
    )
    const cleared = same ? Object.fromEntries(Object.entries(next).filter(([key]) => !(key in filter))) : next
    return { dbUpdates: [set(['ui', 'boardFilter'], Object.values(cleared).some(Boolean) ? cleared : undefined)] }
  },
  'leave-beat-text': ({ db, read }) => {
    // Taken before the editor is blurred, since the focus state is what names the beat.
    const beatId = db.ui.focusState?.paragraphId
    return {
      dispatchAfter: [event('blur-editor')],
      ...(isOnBoard(read('workspace-view')) && beatId && { focusBeatCard: beatId }),
    }
  },
})

export const effects = defineEffects({
  // Waits for the next frame, so that a card that is drawn anew by the same change can be there to
  // be found.
  focusBeatCard: (_system, beatId) => void requestAnimationFrame(() => focusCard(beatId)),
})
