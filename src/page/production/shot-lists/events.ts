/*
 * Answers shot events with descriptions of effects: updates of the interface state, operations on
 * the document, and further events. An open shot is remembered in two separate places, one for the
 * dialog and one for the sidebar, and opened picks between them by whether the dialog is up.
 * Adding runs in two stages: 'add-shot' changes the document, and 'shot-added' then opens the new
 * shot and puts the focus in its title.
 */
import type { Id } from '#domain/ids'
import { newId } from '#domain/ids'
import { entityById } from '#domain/schedule'
import {
  addShot,
  deleteShot,
  listOfShot,
  moveShot,
  type NewShot,
  setInShot,
  setShotField,
  shotById,
  shotsOrder,
} from '#domain/shots'
import { type AppDb, type AppEvent, at, defineEvents, type EffectsMap, type EventContext, event, set } from '#page/core'
import { selectedParts } from '#page/editor'
import { acceptedImageTypes, accepts, noPictureText } from '#page/kit'
import { paperFileName, paperLanguage, printPaper } from '../reports'
import { fileLabelOf } from './names'
import { shotListMode } from './state'

/**
 * Holds the dialog's group and shot together. A set replaces the whole value, so whoever changes
 * one of the two has to carry the other over.
 */
const shownPlace = at('ui', 'shotList', 'shown')
/**
 * Holds the id of the shot open outside the dialog, independent of the place above.
 */
const openPlace = at('ui', 'shotList', 'openId')

/**
 * Both conditions count: another modal, or this one when no longer open, leaves shots to the
 * sidebar.
 */
const isShownInDialog = ({ read }: EventContext): boolean => {
  const { modalKey, open } = read('modal-entry') ?? {}
  return modalKey === 'shot-list' && open === true
}

/**
 * Gives undefined before the script is analysed, for an unknown paragraph, or for one that stands
 * in no scene.
 */
const sceneOf = ({ ui }: AppDb, paragraphId: Id): Id | undefined => ui.analysis?.paragraphs.get(paragraphId)?.sceneId

/** Whoever opens a shot writes its name. */
const nameEvent = (db: AppDb, shotId: Id, listId = listOfShot(db.document!, shotId)?.id): AppEvent[] =>
  listId === undefined
    ? []
    : [event('focus-paragraph', { paragraphId: shotId, orderPath: shotsOrder(listId), field: 'title' })]

/**
 * The dialog names a scene or a sheet, the sidebar a scene, and the paragraph menu a paragraph.
 * The cases are told apart by the key being present, so a key set to undefined would still count.
 */
type Wanted = { sceneId: Id } | { sheetId: Id } | { paragraphId: Id }

/** What the new shot is about; nothing where no scene is. */
function meantShot(db: AppDb, wanted: Wanted): NewShot | undefined {
  const id = newId()
  if ('sheetId' in wanted) {
    // A sheet that is not linked to a scene stands in for one with its own id. If the sheet itself
    // is gone, the result is undefined and no shot is made.
    const sheet = entityById(db.document!, 'schedule/sheet', wanted.sheetId)
    const sceneId = sheet?.sceneId ?? wanted.sheetId
    return sheet && { id, sceneId, paragraphIds: [sceneId], sheetId: sheet.id }
  }
  if ('sceneId' in wanted) return { id, sceneId: wanted.sceneId, paragraphIds: [wanted.sceneId] }
  const selected = selectedParts(db).map(({ paragraph }) => paragraph.id)
  // A paragraph inside the selection brings the whole selection along; one outside it counts
  // alone, so an unrelated selection does not end up in the shot.
  const paragraphIds = selected.includes(wanted.paragraphId) ? selected : [wanted.paragraphId]
  // Takes the first paragraph that has a scene: with p1 in none and p2 in s3, the shot goes to s3.
  // If none has one, the first scene of the script is used, and without any scene the caller shows
  // a warning.
  const sceneId = paragraphIds.map((each) => sceneOf(db, each)).find(Boolean) ?? db.ui.analysis?.idsByKind.scene?.[0]
  return sceneId === undefined ? undefined : { id, sceneId, paragraphIds, quotes: true }
}

/**
 * Reached from 'open-shot' when one may edit, and from 'shot-added'. In the dialog it keeps the
 * group and changes the shot alone. The focus event is left out when no list holds the shot.
 */
function opened(context: EventContext, shotId: Id, listId?: Id): EffectsMap {
  const isInDialog = isShownInDialog(context)
  const { shown } = context.db.ui.shotList ?? {}
  return {
    dbUpdates: [isInDialog ? set(shownPlace, { ...shown, shotId }) : set(openPlace, shotId)],
    dispatchAfter: nameEvent(context.db, shotId, listId),
  }
}

/** Shots: what one looks at, and what people do to them. */
export const events = defineEvents({
  'toggle-shot-list-mode': ({ read }, { open, close, fromSidebar }) => {
    // An explicit close wins over open, and with neither given the mode flips. So close with open
    // still gives false, and an empty request while the mode is on gives false too.
    const next = !close && (open ?? !read('shot-list-mode?'))
    return {
      dispatchAfter: [
        ...(fromSidebar ? [] : [event('show-right-sidebar-tab', next ? { mode: shotListMode } : {})]),
        event('set-url-query', { key: 'mode', ...(next && { value: shotListMode }) }),
      ],
    }
  },
  'open-shot-list-dialog': (_context, { sheetId, dayId }) => ({
    dbUpdates: [set(shownPlace, { groupId: dayId ?? sheetId })],
    dispatchAfter: [event('open-modal', { modalKey: 'shot-list' })],
  }),
  'shots-follow-board': ({ db, read }) => {
    const { shown } = db.ui.shotList ?? {}
    // The shown group belongs to the former board, so its counterpart on the present one is looked
    // up. Where there is none, the state is left alone, and shownOf shows everything if the id
    // matches no group.
    const groupId = shown?.groupId && read('row-here', shown.groupId)
    return groupId ? { dbUpdates: [set(shownPlace, { ...shown, groupId })] } : undefined
  },
  'show-shots': (_context, { groupId, shotId }) => ({ dbUpdates: [set(shownPlace, { groupId, shotId })] }),
  'open-shot': (context, { shotId }) =>
    shotId === undefined
      ? { dbUpdates: [set(openPlace, undefined)], dispatchAfter: [event('return-to-writing-place')] }
      : context.read('can-edit-topic?')
        ? opened(context, shotId)
        : { dbUpdates: [set(openPlace, shotId)] },
  'add-shot': (context, wanted) => {
    const { db, read, translate } = context
    // Checked here as well as on the buttons, because the paragraph menu offers its entry without
    // asking for the right to edit.
    if (!db.document || !read('can-edit-topic?')) return undefined
    const shot = meantShot(db, wanted)
    if (!shot) {
      const text = translate('shots.no-scene', 'Add a scene before creating shots.')
      return { dispatch: [event('add-toast', { kind: 'warn', text })] }
    }
    // The second event comes after the operations because opening looks up the shot's list in the
    // document, where the new shot must already be.
    return { docOps: addShot(db.document, shot), dispatchAfter: [event('shot-added', { shotId: shot.id })] }
  },
  'shot-added': (context, { shotId }) => opened(context, shotId),
  'move-shot': ({ db }, { shotId, side, otherId }) =>
    db.document && { docOps: moveShot(db.document, shotId, side, otherId) },
  'delete-shot': (context, { shotId }) => {
    const { db } = context
    const { openId, shown } = db.ui.shotList ?? {}
    // Both places are cleared only if they point to the deleted shot, and the dialog keeps its
    // group, so one lands back in the same list. Inside the dialog the focus is not sent back to
    // the writing place.
    return (
      db.document && {
        docOps: deleteShot(db.document, shotId),
        dbUpdates: [
          ...(openId === shotId ? [set(openPlace, undefined)] : []),
          ...(shown?.shotId === shotId ? [set(shownPlace, { groupId: shown.groupId })] : []),
        ],
        dispatchAfter: isShownInDialog(context) ? [] : [event('return-to-writing-place')],
      }
    )
  },
  'set-shot-field': (_context, { shotId, field, value }) => ({ docOps: setShotField(shotId, field, value) }),
  'set-in-shot': (_context, { shotId, castId, isIn }) => ({ docOps: setInShot(shotId, castId, isIn) }),
  'update-shot-scene': ({ read }, { shotId }) => {
    const sceneId = read('shot-scene-now', shotId)
    // Without a present scene the shot keeps the one it has.
    return sceneId === undefined ? undefined : { docOps: setShotField(shotId, 'sceneId', sceneId) }
  },
  'export-shot-list': (context) => {
    const { db, read } = context
    const isSchedule = db.document?.kind === 'schedule'
    const boardId = isSchedule ? read('current-board-id') : read('current-script-id')
    if (boardId === undefined) return undefined
    // No match means everything is shown; ids then stays undefined in the print request, and the
    // file is labelled with all days or all scenes.
    const group = read('shot-groups').find(({ id }) => id === read('shown-shots')?.groupId)
    const kind = read('shot-view') === 'storyboard' ? 'storyboard' : 'shot-list'
    const title = kind === 'storyboard' ? 'Storyboard' : 'Shot List'
    // The label follows the language of the paper, which need not be that of the interface.
    const language = paperLanguage(read)
    const label = group ? fileLabelOf(group, language) : language.say(isSchedule ? 'All Days' : 'All Scenes')
    return printPaper(context, { kind, boardId, ids: group && [group.id] }, paperFileName(context, title, label))
  },
  'upload-shot-image': ({ db, translate }, { shotId, file }) => {
    // The shot is looked up first, as it may have been deleted before the file arrives; only then
    // is the type of the file checked. Both refusals end in a message and no upload.
    if (!db.document || !shotById(db.document, shotId)) {
      const text = translate('shots.not-found', 'Shot not found.')
      return { dispatch: [event('add-toast', { kind: 'error', text })] }
    }
    if (accepts(acceptedImageTypes, file))
      return { dispatch: [event('upload-entity-image', { entityId: shotId, file })] }
    return { dispatch: [event('add-toast', { kind: 'warn', text: noPictureText(translate, file) })] }
  },
})
