/*
 * Runs the table read as a queue of paragraph ids, an index into it and a record of the clip known
 * for each line, all kept under ui.tableRead. Starting, resuming and skipping scenes build a queue
 * through begin and hand over to go-on-reading, which asks the server for the lines ahead and
 * plays the current one once its clip is loaded. A clip that ends leads to play-paragraph, which
 * moves the index and returns to go-on-reading. A clip that fails is tried once more, then its
 * line is dropped.
 */
import { type Document, paragraphById } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { clipPath, lineAt, linesFrom, neighbouringScene } from '#domain/table-read'
import {
  type AppDb,
  type AppEvent,
  defineEvents,
  type EffectsMap,
  type EventContext,
  event,
  type Interceptor,
  localOps,
  set,
} from '#page/core'
import { isSynced } from '#page/sync'
import { linesOf, readingSettings, usualPause } from './lines'
import type { HeardLine, Reading } from './types'

export const tableReadMode = 'table-read'

/** Lines that are made ahead of the one that is heard. */
const ahead = 4

/**
 * Defaults come first and the current reading over them, so a partial change also works when no
 * reading exists yet.
 */
const change = (db: AppDb, changes: Partial<Reading>) =>
  set(['ui', 'tableRead'], { status: 'stopped', queue: [], index: 0, heard: {}, ...db.ui.tableRead, ...changes })

/** The heading of the scene that a paragraph stands in. */
function sceneOf({ order, paragraphs }: Document, id: Id): Id | undefined {
  // The slice includes the paragraph itself, so a heading is its own scene; an id missing from the
  // order gives an empty slice and undefined.
  return order.slice(0, order.indexOf(id) + 1).findLast((each) => paragraphs[each]?.kind === 'scene')
}

function queueFrom(context: EventContext, document: Document, startId: Id, isSingle: boolean): Id[] {
  const lines = linesOf(document)
  const { order } = document
  if (isSingle) return [lineAt(lines, order, startId)].flatMap((line) => line?.id ?? [])
  const sceneId = readingSettings(context).autoplayOff === true ? sceneOf(document, startId) : undefined
  const vocalized = readingSettings(context).vocalizedElements
  return linesFrom(lines, order, startId, { ...(vocalized && { vocalized }), sceneId }).map(({ id }) => id)
}

function begin(context: EventContext, startId: Id | undefined, isSingle: boolean): EffectsMap {
  const { db, translate } = context
  const { document } = db
  const queue = document && startId ? queueFrom(context, document, startId, isSingle) : []
  if (queue.length === 0)
    return {
      dispatch: [
        event('stop-table-read', {}),
        event('add-toast', {
          kind: 'warn',
          text: translate('table-read.nothing', 'No readable paragraphs found. Check your settings'),
          duration: 3000,
        }),
      ],
    }
  // Records of known clips survive a new start, so going back to a heard line needs no new request
  // while the line is unchanged. The other marks, such as begun and told, start afresh.
  const { heard = {} } = db.ui.tableRead ?? {}
  return {
    audioPlayer: ['stop'],
    dbUpdates: [set(['ui', 'tableRead'], { status: 'loading', isSingle, queue, index: 0, heard } satisfies Reading)],
    dispatchAfter: [event('go-on-reading')],
  }
}

/** A line that can't be heard is left out, and the reading goes on. */
function leaveOut({ db, translate }: EventContext, paragraphId: Id, reason?: string): EffectsMap | undefined {
  const reading = db.ui.tableRead
  const place = reading?.queue.indexOf(paragraphId) ?? -1
  if (!reading || place < 0) return undefined
  const queue = reading.queue.filter((id) => id !== paragraphId)
  // Where not even the first line has a sound, the others have none either.
  const isOver = queue.length === 0 || (!reading.begun && place === reading.index)
  const text = reason ?? translate('table-read.left-out', 'Some paragraphs could not be played.')
  // With queue A, B, C, D and index 2, leaving out B moves the index to 1, which is still C.
  // Leaving out C itself keeps the index at 2, which is now D. The told mark keeps later failures
  // in the same reading from raising another toast.
  return {
    dbUpdates: [change(db, { queue, index: reading.index - Number(place < reading.index), told: true })],
    dispatch: reading.told
      ? []
      : [
          event('add-toast', {
            kind: 'warn',
            text,
            ...(isOver && { heading: translate('table-read.stopped', 'Table Read stopped') }),
          }),
        ],
    dispatchAfter: [isOver ? event('stop-table-read', {}) : event('go-on-reading')],
  }
}

const paragraphOf = (reading: Reading | undefined, audioId: Id): Id | undefined =>
  Object.entries(reading?.heard ?? {}).find(([, heard]) => heard.audioId === audioId)?.[0]

export const events = defineEvents({
  'toggle-table-read': ({ db, read }, { open, close, fromSidebar }) => {
    // A close flag beats open; with neither given, the present state is flipped. Closing discards
    // the whole reading, so no queue is left to resume.
    const next = !close && (open ?? !read('table-read-open?'))
    return {
      dbUpdates: next ? [] : [set(['ui', 'tableRead'], undefined)],
      ...(!next && db.ui.tableRead && { audioPlayer: ['stop'] }),
      dispatchAfter: [
        ...(next ? [event('load-voices', {}), event('refresh-export-status')] : [event('close-voice-picker')]),
        ...(fromSidebar ? [] : [event('show-right-sidebar-tab', next ? { mode: tableReadMode } : {})]),
      ],
    }
  },
  'start-table-read': (context, { paragraphId, readAloud = false }) => {
    const { db, read } = context
    const startId = paragraphId ?? db.ui.focusState?.paragraphId ?? db.document?.order[0]
    const isSingle = readAloud || read('prose-edition?')
    const opens = !isSingle && !read('table-read-open?')
    return {
      dispatchBefore: opens ? [event('toggle-table-read', { open: true })] : [],
      analytics: [[isSingle ? 'read-aloud--started' : 'table-read--started', {}]],
      ...begin(context, startId, isSingle),
    }
  },
  'stop-table-read': ({ db, read }, { fromEdit }) => {
    const reading = db.ui.tableRead
    if (!reading) return undefined
    // Writing while a clip is still awaited doesn't cancel the wait; it only marks the reading, so
    // that playing leaves the caret where it is.
    if (fromEdit && reading.status === 'loading') return { dbUpdates: [change(db, { keepsCaret: true })] }
    // A single line read without the table read open leaves nothing behind. Otherwise queue and
    // index stay, so that resume-table-read can return to the same line.
    const isGone = reading.isSingle && !read('table-read-open?')
    return {
      audioPlayer: ['stop'],
      dbUpdates: [isGone ? set(['ui', 'tableRead'], undefined) : change(db, { status: 'stopped' })],
    }
  },
  'resume-table-read': (context) => {
    const { tableRead, focusState } = context.db.ui
    return begin(
      context,
      tableRead?.queue[tableRead.index] ?? focusState?.paragraphId ?? context.db.document?.order[0],
      false,
    )
  },
  'go-on-reading': (context) => {
    const { db, read } = context
    const { document, topic } = db
    const reading = db.ui.tableRead
    if (!document || !reading || reading.status === 'stopped') return undefined
    // The request names paragraphs by id and carries no text, so the latest edits have to be
    // synced first; the event then comes back.
    if (!isSynced(db)) return { whenSynced: { event: event('go-on-reading') } }
    const lines = new Map(linesOf(document).map((line) => [line.id, line]))
    // Lines before the index stay even when their paragraphs are gone, since removing them would
    // shift what the index points at.
    const queue = reading.queue.filter((id, index) => index < reading.index || lines.has(id))
    // Four lines at most, the current one included: with index 2 these are places 2 to 5.
    const [current, ...others] = queue.slice(reading.index, reading.index + ahead)
    if (!current) return { dispatchAfter: [event('stop-table-read', {})] }
    const coming = [current, ...others]
    // A line counts as unasked when it has no record, when it differs from the one recorded, or
    // when a failure wiped the record.
    const unasked = coming.filter((id) => !equal(reading.heard[id]?.line, lines.get(id)))
    const asked = unasked.map((id): [Id, HeardLine] => {
      const { isSecondTry } = reading.heard[id] ?? {}
      return [id, { line: lines.get(id)!, ...(isSecondTry && { isSecondTry }) }]
    })
    const heard = { ...reading.heard, ...Object.fromEntries(asked) }
    // The server forgets what was asked before, so that whoever jumps doesn't wait for lines that nobody hears.
    const paragraphIds = coming.filter((id) => !heard[id]!.loaded)
    const { audioId, loaded } = heard[current]!
    // Only a waiting reading starts a clip. While one is already playing, this event merely orders
    // lines ahead, so a clip that loads in the meantime can't restart it.
    const plays = reading.status === 'loading' && loaded && audioId
    const rate = readingSettings(context).playbackSpeed ?? 1
    return {
      dbUpdates: [change(db, { queue, heard, ...(plays && { status: 'playing', begun: true }) })],
      ...(plays && {
        audioPlayer: ['play', { audioId, rate, paragraphId: current, keepsCaret: reading.keepsCaret === true }],
      }),
      channelMessages:
        unasked.length > 0
          ? [
              {
                command: ['audio-request', { topic, provider: read('voice-provider'), paragraphIds }],
                onFailure: event('clips-refused', {}),
              },
            ]
          : [],
      // Who is heard with a voice keeps it, whatever is written later.
      dispatch: plays && !reading.begun && !reading.isSingle ? [event('auto-assign-voices')] : [],
    }
  },
  'voices-changed': ({ db }) => {
    const { heard = {}, queue = [], index = 0 } = db.ui.tableRead ?? {}
    // The line that is heard goes on in the old voice.
    const current = Object.entries(heard).filter(([id]) => id === queue[index])
    // Dropping the other records makes go-on-reading ask for those lines again.
    return {
      dbUpdates: db.ui.tableRead ? [change(db, { heard: Object.fromEntries(current) })] : [],
      dispatchAfter: [event('go-on-reading')],
    }
  },
  'clips-refused': ({ db, translate }) => ({
    dbUpdates: [change(db, { heard: {} })],
    dispatch: [
      event('stop-table-read', {}),
      event('add-toast', {
        kind: 'error',
        text: translate('table-read.failed', 'Playback failed. Try again.'),
        duration: 3000,
      }),
    ],
  }),
  'load-clips': ({ db, read }, { audioIds }) => {
    // Just the first clip of the message is used, and a paragraph without a record is ignored, as
    // after the records were cleared.
    const [clip] = audioIds
    const heard = clip && db.ui.tableRead?.heard[clip.paragraphId]
    const scriptId = read('current-script-id')
    if (!heard || !scriptId) return undefined
    const url = `${db.env.clientConfig?.filesUrl ?? ''}${clipPath(scriptId, clip)}`
    return {
      dbUpdates: [set(['ui', 'tableRead', 'heard', clip.paragraphId, 'audioId'], clip.audioId)],
      audioPlayer: ['load', { audioId: clip.audioId, url }],
    }
  },
  'clip-loaded': ({ db }, { audioId }) => {
    const reading = db.ui.tableRead
    // More than one paragraph may carry the same audio id, so each matching record is marked.
    const loaded = Object.entries(reading?.heard ?? {}).filter(([, heard]) => heard.audioId === audioId)
    return {
      dbUpdates: loaded.map(([id]) => set(['ui', 'tableRead', 'heard', id, 'loaded'], true)),
      dispatchAfter: [event('go-on-reading')],
    }
  },
  'clip-ended': (context, { audioId }) => ({
    dispatch: [
      {
        event: event('play-paragraph', { next: true, after: audioId }),
        delayMs: readingSettings(context).pauseBetweenParagraphs ?? usualPause,
      },
    ],
  }),
  'clip-failed': (context, { audioId }) => {
    const { db } = context
    const paragraphId = paragraphOf(db.ui.tableRead, audioId)
    const heard = paragraphId && db.ui.tableRead?.heard[paragraphId]
    if (!heard) return undefined
    // A first failure leaves a record with nothing but isSecondTry, and the missing line makes
    // go-on-reading ask again. A failure on that second try drops the paragraph and reports it.
    if (heard.isSecondTry)
      return {
        ...leaveOut(context, paragraphId),
        reportError: { kind: 'table-read--load-error', data: { paragraphId, audioId } },
      }
    return {
      dbUpdates: [set(['ui', 'tableRead', 'heard', paragraphId], { isSecondTry: true })],
      dispatchAfter: [event('go-on-reading')],
    }
  },
  'server-stopped-reading': (context, { message, paragraphId, all }) => {
    const { db, translate } = context
    const text = translate('server.refused', message)
    // A refusal tied to one paragraph goes to leaveOut, which may let the reading go on; one that
    // concerns all, or names no paragraph, ends the reading and forgets its clips.
    if (!all && paragraphId) return leaveOut(context, paragraphId, text)
    if ((db.ui.tableRead?.status ?? 'stopped') === 'stopped') return undefined
    const heading = translate('table-read.stopped', 'Table Read stopped')
    return {
      dbUpdates: [change(db, { heard: {} })],
      dispatch: [event('stop-table-read', {}), event('add-toast', { kind: 'warn', heading, text })],
    }
  },
  'play-paragraph': ({ db }, { next, previous, after }) => {
    const reading = db.ui.tableRead
    if (!reading) return undefined
    const { queue, status, heard } = reading
    // The event that clip-ended sends after its pause is dropped if the listener stopped or moved
    // on in the meantime; otherwise a line would be skipped.
    if (after && (status !== 'playing' || heard[queue[reading.index] ?? '']?.audioId !== after)) return undefined
    // Going back from index 0 stays at 0 and replays the first line; with neither flag the current
    // line is played again. In a queue of 3, next at index 2 gives 3 and stops.
    const index = Math.max(0, reading.index + Number(next ?? false) - Number(previous ?? false))
    if (index >= queue.length) return { dispatchAfter: [event('stop-table-read', {})] }
    return {
      audioPlayer: ['stop'],
      dbUpdates: [change(db, { index, status: 'loading' })],
      dispatchAfter: [event('go-on-reading')],
    }
  },
  'skip-scene': (context, { previous }) => {
    const { document, ui } = context.db
    const current = ui.tableRead?.queue[ui.tableRead.index] ?? ui.focusState?.paragraphId
    if (!document || !current) return undefined
    const isHeading = (id: Id) => paragraphById({ document }, id)?.kind === 'scene'
    const heading = neighbouringScene(document.order, isHeading, current, previous ? 'previous' : 'next')
    return heading ? begin(context, heading, false) : { dispatch: [event('stop-table-read', {})] }
  },
})

/**
 * go-on-reading itself dispatches auto-assign-voices as the first line plays, so a document change
 * made by it must not end the reading.
 */
const givesVoices: ReadonlySet<AppEvent[0]> = new Set(['assign-voice', 'auto-assign-voices'])

/** Whoever writes doesn't listen. */
export const stopsOnEdit: Interceptor = ({ db, event: [name] }, effects) => {
  const { status = 'stopped' } = db.ui.tableRead ?? {}
  // Effects pass unchanged unless a reading is under way and the event changes the document
  // locally. The stop added below says fromEdit, which a reading that is still loading survives.
  if (status === 'stopped' || givesVoices.has(name) || localOps(effects).length === 0) return effects
  return { ...effects, dispatch: [...(effects.dispatch ?? []), event('stop-table-read', { fromEdit: true })] }
}
