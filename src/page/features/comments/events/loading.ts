/*
 * Decides when the comments of the open document are fetched, records where commented text has
 * moved, and works out whether the margin beside the page is wanted. The state of the connection
 * steers fetching: a page that is still connecting waits for 'comments-online', with a delayed
 * request in reserve.
 */
import { movedTexts, withMoves } from '#domain/comments'
import { defineEvents, event, set } from '#page/core'
import { remoteQuery } from '#protocol'
import { sidebarsBesidePage } from '../../workspace'
import { isCommented } from '../place'
import { stateOf, unsent, update } from './state'

const longestGreeting = 1_500

export const events = defineEvents({
  'load-comments': ({ db }, { force, alone }) => {
    const { topic } = db
    if (!isCommented(topic) || !topic[1]) return undefined
    // A page that has just started asks as soon as it is connected: then it misses nothing that is written meanwhile.
    const isConnecting = db.env.connected === undefined && db.currentAccount !== undefined
    // The plain request comes back after 1500 ms with `alone` set, in case 'comments-online'
    // hasn't asked by then.
    if (isConnecting && !force && !alone)
      return { dispatch: [{ event: event('load-comments', { alone: true }), delayMs: longestGreeting }] }
    // Once the state of the connection is known, the delayed request is dropped and
    // 'comments-online' is in charge.
    if (alone && !isConnecting) return undefined
    const asked = remoteQuery('draft-comments', topic)
    // Whoever comes back has heard nothing of this document meanwhile.
    const isBack = db.draftComments?.[topic[1]] !== undefined
    return {
      remoteFetches: [{ ...asked, ...((force || isBack) && { force: true }), onSuccess: event('comments-loaded') }],
    }
  },
  'comments-online': ({ db }) => ({
    dispatch: db.env.connected
      ? [event('load-comments', { force: true }), ...unsent(db).map(({ id }) => event('send-again', { commentId: id }))]
      : [],
  }),
  'commented-text-moved': ({ db }, { ops }) => {
    const before = stateOf(db).textMoves ?? new Map()
    const textMoves = withMoves(before, ops.flatMap(movedTexts))
    // Compares by identity, so it relies on withMoves handing back the same map when nothing was
    // added.
    return textMoves === before ? undefined : { dbUpdates: [update(db, { textMoves })] }
  },
  'fit-comment-margin': ({ db, read, registry }) => {
    const { openThread, composer } = stateOf(db)
    const { open, unpinned, tab, mode } = read('right-sidebar') ?? {}
    const isVisited = open && tab !== undefined && registry('sidebarTabs')[tab]?.visiting === true
    // The list of comments would make way for the visitor, and with the list what it asks for.
    const wouldClose = isVisited && sidebarsBesidePage({ ...db, ui: { ...db.ui, commentMarginWanted: true } }) < 2
    const hasLine = openThread !== undefined && read('thread-places', openThread).length > 0
    // The first five conditions are vetoes. Past them one reason is enough: the list is shown and
    // can stay, the open thread has a place in the text, or the composer is tied to paragraphs.
    const wanted =
      isCommented(db.topic) &&
      db.document?.kind !== 'schedule' &&
      !read('narrow-screen?') &&
      mode === undefined &&
      !(isVisited && unpinned) &&
      ((read('comments-shown?') && !wouldClose) || hasLine || (composer?.paragraphs.length ?? 0) > 0)
    if (wanted === (db.ui.commentMarginWanted ?? false)) return undefined
    return {
      dbUpdates: [set(['ui', 'commentMarginWanted'], wanted)],
      dispatchAfter: [event('restore-sidebars')],
    }
  },
})
