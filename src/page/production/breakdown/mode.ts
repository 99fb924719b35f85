/*
 * Handles the events that lead into breakdown mode and out of it, that tag words, and that open
 * the elements manager and its dialogs. The handlers do nothing themselves: they return state
 * updates, further events and requests. What is open in the script, the current scene and the
 * category at hand live under ui.breakdown, while the manager's view is kept apart under
 * ui.elementsManager and so outlasts the mode. The mode needs a script with a project, so a script
 * without one first goes through a prompt and a backend request, which carry along the event to go
 * on with.
 */
import { taggingById, taggingsOrder } from '#domain/breakdown'
import { documentTitle, richTextOf } from '#domain/document'
import { type AppDb, type AppEvent, defineEvents, event, set } from '#page/core'
import { remoteQuery } from '#protocol'
import { breakdownMode, isOn, sceneOf, selectedWords } from './state'

/** Whoever wrote in a tagging's text goes on where they were in the script. */
const backToScript = ({ ui }: AppDb): AppEvent[] =>
  ui.focusState?.place === 'taggings' ? [event('return-to-writing-place')] : []

/** Going into breakdown mode and out of it, and what one looks at there. */
export const events = defineEvents({
  'set-breakdown-mode': ({ db, read }, { open, close, fromSidebar }) => {
    // Close wins over open, and with neither of them the mode is toggled.
    const next = !close && (open ?? !isOn(db))
    const script = read('current-script')
    // Leaving is possible without a project; entering is not. The follow-up event says open
    // outright, because a toggle that runs after the project was made would depend on the state at
    // that moment.
    if (next && script && script.projectId === undefined)
      return { dispatch: [event('offer-project', { next: event('set-breakdown-mode', { open: true }) })] }
    // Leaving clears the whole of ui.breakdown, and with it the category and the open element;
    // entering starts with the scene of the focused paragraph. A call from the sidebar does not
    // switch the sidebar's tab again.
    return {
      dbUpdates: [set(['ui', 'breakdown'], next ? { sceneId: sceneOf(db, db.ui.focusState?.paragraphId) } : undefined)],
      dispatchAfter: [
        ...(fromSidebar ? [] : [event('show-right-sidebar-tab', next ? { mode: breakdownMode } : {})]),
        event('set-url-query', { key: 'mode', ...(next && { value: breakdownMode }) }),
        event('return-to-text'),
      ],
    }
  },
  'offer-project': ({ read, translate }, { next }) => {
    const script = read('current-script')
    if (!script) return undefined
    const name = documentTitle(script, { translate })
    return {
      dispatch: [
        event('open-prompt', {
          message: translate('breakdown.project', 'Project required'),
          info: translate('breakdown.project-info', 'Would you like to create a project for "%1"?', [name]),
          okLabel: translate('breakdown.create-project', 'Create Project'),
          okEvent: event('create-project-for-script', { scriptId: script.id, name, next }),
        }),
      ],
    }
  },
  'create-project-for-script': ({ db, read, translate }, { scriptId, name, next, confirmed }) => {
    // The same event marked as confirmed, which skips both checks below. It is used as the answer
    // to the prompt and when the assignments cannot be fetched.
    const goOn = event('create-project-for-script', { scriptId, name, next, confirmed: true })
    // Whoever came by the address of the script knows nothing of their assignments yet.
    if (!db.deskData && !confirmed) {
      // Left unconfirmed on purpose: once the desk data has arrived, the event runs again and can
      // now tell whether the script was handed in. If the fetch fails, the project is created
      // without that question.
      const onSuccess = event('create-project-for-script', { scriptId, name, next })
      return { remoteFetches: [{ ...remoteQuery('desk'), onSuccess, onFailure: goOn }] }
    }
    const isHandedIn = read('assignment-entries').some(({ workIds }) => workIds.includes(scriptId))
    if (isHandedIn && !confirmed)
      return {
        dispatch: [
          event('open-prompt', {
            message: translate('breakdown.replaces-work', 'The project will replace this script in your assignment.'),
            okLabel: translate('breakdown.create-project', 'Create Project'),
            okEvent: goOn,
          }),
        ],
      }
    // The next event waits for the backend's success, so breakdown mode is not entered when
    // creating the project fails.
    return {
      backendRequests: [{ request: ['create-project', { scriptId, name }], onSuccess: next }],
    }
  },
  'press-breakdown-letter': ({ read }, { letter }) => {
    // Only the shortcut is lowered, so the letter has to arrive in lower case. A letter that no
    // offered category uses does nothing.
    const category = read('offered-breakdown-tags').find(({ shortcut }) => shortcut?.toLowerCase() === letter)
    return category && { dispatch: [event('choose-breakdown-tag', { categoryId: category.id })] }
  },
  'choose-breakdown-tag': ({ db, read }, { categoryId }) => {
    // With words selected and the right to edit, the category is applied to them at once.
    // Otherwise it is just remembered as the category at hand.
    const words = selectedWords(db)
    return words && read('can-edit-topic?')
      ? { dispatch: [event('tag-selection', { words, categoryId })] }
      : { dbUpdates: [set(['ui', 'breakdown', 'categoryId'], categoryId)] }
  },
  'breakdown-selection-changed': ({ db }) => {
    const { paragraphId, field = 'content', offset, length = 0, place } = db.ui.focusState ?? {}
    const paragraph = paragraphId === undefined ? undefined : db.document?.paragraphs[paragraphId]
    // Moves of the cursor outside the script's own text, or without a numeric offset, leave the
    // state as it is.
    if (!isOn(db) || !paragraph || place !== 'document' || typeof offset !== 'number') return undefined
    const { open: shown, passed } = db.ui.breakdown ?? {}
    // A bare cursor at exactly the spot noted in passed does not count as a press. It opens no
    // bubble, and it leaves the category at hand alone.
    const hasPassed = length === 0 && passed?.paragraphId === paragraph.id && passed.offset === offset
    const isPressed = length === 0 && !hasPassed
    // The end of a range is exclusive: a mark from 5 to 9 is hit at offsets 5 to 8, and not at 9.
    const mark = richTextOf(paragraph, field)?.ranges?.find(
      ({ start, end, attrs }) => attrs['production-tagging'] && start <= offset && offset < end,
    )
    const taggingId = mark?.attrs['production-tagging']
    // Selecting a stretch of words opens nothing, even inside a mark; it takes a bare cursor. The
    // mark may also name an element that the document does not have, and then nothing opens
    // either.
    const tagging = taggingId && isPressed ? taggingById(db.document!, taggingId) : undefined
    // What the inspector tells stays while one reads on.
    const inspected = shown?.paragraphId === undefined ? shown : undefined
    // An open entry with a paragraphId is the bubble in the text, and one without it is the
    // inspector's. A press on a mark replaces either; any other move closes the bubble but keeps
    // the inspector's entry.
    const open = tagging ? { taggingId: tagging.id, paragraphId: paragraph.id, offset } : inspected
    return {
      dbUpdates: [
        set(['ui', 'breakdown', 'open'], open),
        set(['ui', 'breakdown', 'sceneId'], sceneOf(db, paragraph.id)),
        // Other words may be any of them: pressing the last one again tags these, too.
        ...(hasPassed ? [] : [set(['ui', 'breakdown', 'categoryId'], undefined)]),
      ],
    }
  },
  'close-tagging-bubble': ({ db }) => ({
    dbUpdates: [set(['ui', 'breakdown', 'open'], undefined)],
    dispatch: backToScript(db),
  }),
  'inspect-tagging': ({ db }, { taggingId }) => ({
    dbUpdates: [set(['ui', 'breakdown', 'open'], taggingId === undefined ? undefined : { taggingId })],
    dispatch: taggingId === undefined ? backToScript(db) : [],
  }),
  'rename-tagging': (_context, { taggingId: paragraphId }) => ({
    dispatch: [event('focus-paragraph', { paragraphId, orderPath: taggingsOrder })],
  }),
  'open-elements-manager': ({ db, read }, { categoryId, taggingId, isOpen }) => {
    // Without a project the manager does not open. The event for the mode is sent in its place,
    // and it offers to create the project.
    if (read('current-project-id') === undefined) return { dispatch: [event('set-breakdown-mode', { open: true })] }
    const last = db.ui.elementsManager
    // The last view is the base, so its sort stays, and so do its search, scene and selection when
    // no element is named. For a named element the search and the scene are cleared, since
    // 'shown-elements' drops selected ids that are not among the rows. The named element is opened
    // just with isOpen; otherwise it is merely selected in the list.
    return {
      dispatchBefore: [
        ...(isOn(db) ? [] : [event('set-breakdown-mode', { open: true })]),
        event('inspect-tagging', {}),
      ],
      dbUpdates: [
        set(['ui', 'elementsManager'], {
          ...last,
          categoryId: categoryId ?? last?.categoryId,
          openId: isOpen ? taggingId : undefined,
          namedId: undefined,
          ...(taggingId !== undefined && {
            sceneId: undefined,
            text: undefined,
            selection: { ids: new Set([taggingId]), anchor: taggingId },
          }),
        }),
      ],
      dispatch: [event('open-modal', { modalKey: 'breakdown-taggings' })],
    }
  },
  'change-elements-manager': ({ db }, changes) => ({
    dbUpdates: [set(['ui', 'elementsManager'], { ...db.ui.elementsManager, ...changes })],
  }),
  'open-merge-taggings': ({ read }, { taggingId, paragraphId }) => ({
    dispatch: [
      event('open-modal', {
        modalKey: 'breakdown-merge',
        info: { taggingId, paragraphId },
        // Who came from the manager goes back there.
        ...(read('modal-open?') && { onClose: event('open-elements-manager', { taggingId, isOpen: true }) }),
      }),
    ],
  }),
  'open-create-tagging': ({ read }, { categoryId = read('chosen-breakdown-tag'), ...info }) => ({
    dispatch: [event('open-modal', { modalKey: 'breakdown-create-tagging', info: { ...info, categoryId } })],
  }),
})
