/*
 * Keeps which view stands in the middle of the screen and moves between them. The other events
 * here end in 'show-view', which writes the choice to the UI values, the address and, for drafts,
 * a setting of that draft. 'workspace-view' doesn't return the stored value as it is, but first
 * weighs access, the kind of document and the width of the screen. The script is the default and
 * is stored as no value at all.
 */
import { type AppEvent, defineEvents, defineSubscriptions, dissoc, event, saveSetting, set, setting } from '#page/core'
import type { WorkspaceView } from './types'

/**
 * The annotation keeps plain strings so that includes accepts an unchecked one, while satisfies
 * still rejects a name that isn't a WorkspaceView.
 */
const views: readonly string[] = ['script', 'research', 'board', 'treatment'] satisfies WorkspaceView[]

export const isView = (value: unknown): value is WorkspaceView => typeof value === 'string' && views.includes(value)

export const isOnBoard = (view: WorkspaceView): boolean => view === 'board' || view === 'treatment'

const openView = (draftId: string | undefined) => setting('drafts', draftId ?? '', 'openView')

export const events = defineEvents({
  'show-view': ({ db, read }, { view, place }) => {
    const onPhone = read('narrow-screen?')
    // There is no room for two texts: the notes are a panel there.
    if (onPhone && view === 'research') return { dispatchAfter: [event('set-narrow-view', { view: 'notes' })] }
    // Worked out before the comparison below, because on a phone the text may have to be uncovered
    // even when the view itself doesn't change.
    const uncover = onPhone ? [event('show-document-text')] : []
    if (read('workspace-view') === view) return { dispatchAfter: uncover }
    // Undefined stands for the script from here on: the UI value is removed, the query key goes
    // without a value, and the setting is saved as undefined.
    const shown = view === 'script' ? undefined : view
    // Just a move to the script without `place` brings the writer back to the writing place.
    const back: AppEvent[] = shown || place ? [] : [event('return-to-writing-place', { show: true })]
    return {
      dispatchBefore: [event('blur-editor')],
      dbUpdates: [shown ? set(['ui', 'values', 'workspace-view'], shown) : dissoc(['ui', 'values'], 'workspace-view')],
      urlQuery: [{ key: 'view', ...(shown && { value: shown }) }],
      dispatchAfter: [
        ...uncover,
        ...(db.topic[0] === 'drafts' ? [saveSetting(openView(db.topic[1]), shown)] : []),
        ...back,
      ],
    }
  },
  'open-board-view': (_context, { kind }) => ({ dispatchAfter: [event('show-view', { view: kind })] }),
  'cycle-view': ({ read }, { backwards }) => {
    const round: WorkspaceView[] = read('prose-edition?') ? ['script', 'board'] : ['script', 'board', 'treatment']
    // The remainder keeps its sign and at() counts negative places from the end. In a round of
    // three, backwards from the script is -1 and gives the treatment; forwards from the treatment
    // is 3, which becomes 0, the script. Research isn't in the round: its index of -1 leads
    // forwards to the script.
    const place = round.indexOf(read('workspace-view')) + (backwards ? -1 : 1)
    return { dispatchAfter: [event('show-view', { view: round.at(place % round.length)! })] }
  },
  'return-to-view': ({ db, read }) => {
    // The saved setting may be absent or hold something else, so it has to pass isView; a narrow
    // screen starts with the script whatever was saved.
    const left = read('user-setting', openView(db.topic[1]))
    const view = isView(left) && !read('narrow-screen?') ? left : 'script'
    return view === read('workspace-view') ? undefined : { dispatchAfter: [event('show-view', { view })] }
  },
})

export const subscriptions = defineSubscriptions({
  'workspace-view': () => (subscribe) => {
    // The order of the checks matters: denied beats come before the series, so a bible without
    // access to its beats falls back to the script and not to the board.
    const view = subscribe('ui-value', 'workspace-view')
    // Some copies keep the board to themselves, and a phone shows one text at a time.
    if (subscribe('beats-access-denied?') || (view === 'research' && subscribe('narrow-screen?'))) return 'script'
    // A series has no pages of its own.
    if (subscribe('series-bible?') && view !== 'research') return 'board'
    // An absent or unknown value counts as the script, which the last step may still turn into the
    // board.
    const open = isView(view) ? view : 'script'
    // A copy of the beats alone has nothing else to show. A phone has no board.
    return open === 'script' && subscribe('script-access-denied?') && !subscribe('narrow-screen?') ? 'board' : open
  },
})
