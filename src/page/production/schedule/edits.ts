/*
 * Turns the events that change a schedule into operations on the document. Most handlers go
 * through edits, which calls a function of the domain with the document and returns its operations
 * as docOps. The rest are written out because they do more, such as focusing a new row afterwards,
 * passing on the time, or asking first. Where a prompt comes first, it carries the event that
 * follows on OK, so question and edit are two separate events.
 */
import type { Document } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import {
  addBannerAbove,
  addDay,
  breakDayAfter,
  changeAvailability,
  chooseSet,
  createStrip,
  deleteSplit,
  editField,
  entityById,
  groupStrips,
  linkResource,
  makeWorkingDay,
  markDayOff,
  moveRows,
  omitSheet,
  omitStrips,
  orderInboxByPlace,
  removeDay,
  scheduleInbox,
  setFields,
  setTravel,
  splitStrip,
  stripsOfSheet,
  toggleSetup,
  toggleTravel,
  typeWeather,
  ungroupStrips,
  unlinkResource,
  unomitSheet,
  unschedule,
} from '#domain/schedule'
import { defineEvents, type EventContext, type Events, event, flagOpen, type Handler } from '#page/core'
import { boardTitle } from './boards'

/** An event that is an edit and nothing else. */
export const edits = <K extends keyof Events>(
  edit: (document: Document, params: Events[K], context: EventContext) => readonly ParagraphOp[],
) =>
  ((context: EventContext, params: Events[K]) =>
    context.db.document && { docOps: edit(context.db.document, params, context) }) as Handler<K>

/**
 * The done flag that says that no explanation is wanted any more; create-schedule-strip reads it
 * before it opens the prompt.
 */
const explanationKey = 'schedule-strip-explanation'
/**
 * The flag behind the toggle in the prompt. It counts only when OK is pressed:
 * strip-creation-explained then looks whether it is open and, if so, sets the done flag. Ticking
 * it and leaving the prompt without OK doesn't set that flag.
 */
const hideExplanation = 'schedule-strip-explained'

/**
 * A handler wrapped in edits never runs its function without a document; the event then has no
 * effect. Handlers that are written out have to check for the document themselves.
 */
export const events = defineEvents({
  'move-schedule-rows': edits((document, { ids, ...place }) => moveRows(document, ids, place)),
  'unschedule-strips': edits((document, { boardId, ids }) => unschedule(document, boardId, ids)),
  'add-board-day': edits((document, { boardId }) => addDay(document, boardId)),
  'add-day-break': edits((document, { stripId }) => breakDayAfter(document, stripId)),
  'remove-schedule-day': edits((document, { dayId }) => removeDay(document, dayId)),
  'add-banner-above': ({ db, newId }, { rowId }) => {
    // Made up front, because the new banner and the event that focuses it afterwards have to name
    // the same id.
    const id = newId()
    return (
      db.document && {
        docOps: addBannerAbove(db.document, rowId, id),
        dispatchAfter: [event('focus-schedule-entity', { entityId: id, column: 'content' })],
        awaitText: 'here',
      }
    )
  },
  'toggle-setup-time': edits((document, { stripId }) => toggleSetup(document, stripId)),
  'toggle-travel-time': edits((document, { stripId }, { read }) => {
    // The way leads from the set before this strip to the strip's own. If either end or the
    // resources are missing, the result is an empty list, and nothing is edited.
    const { mainSetId: to, previousSetId: from } = read('strip-entry', stripId) ?? {}
    const resources = read('schedule-index')?.scenes.resources
    return resources && from !== undefined && to !== undefined ? toggleTravel(document, resources, { from, to }) : []
  }),
  'set-travel-time': edits((document, { way, minutes }) => setTravel(document, way, minutes)),
  'omit-strips': edits((_document, { ids, omitted }) => omitStrips(ids, omitted)),
  'confirm-omit-sheet': ({ db, translate }, params) => {
    // The same params go on to omit-sheet as the event for OK, so this handler itself changes
    // nothing.
    const { boardId, sheetId } = params
    // Counts the strips of this scene on this one board; strips on other boards are not part of
    // the question.
    const count = db.document ? stripsOfSheet(db.document, boardId, sheetId).length : 0
    const board = db.document && entityById(db.document, 'schedule/board', boardId)
    // With no board or no strips left there is nothing to ask about, so no prompt opens. This also
    // covers a missing document, where the count is 0.
    if (!board || count === 0) return undefined
    const name = boardTitle(board, translate)
    // The two messages number their places differently. For 1 strip, %1 is the name of the board;
    // for 3 strips, %1 is 3 and %2 is the name. The lists of values have to keep to that.
    return {
      dispatch: [
        event('open-prompt', {
          message:
            count === 1
              ? translate(
                  'schedule.omit-strip-question',
                  "This will remove 1 strip on board %1. It won't change the script.",
                  [name],
                )
              : translate(
                  'schedule.omit-sheet-question',
                  "This will remove %1 strips on board %2. It won't change the script.",
                  [count, name],
                ),
          okLabel: translate('schedule.omit-sheet', 'Omit Sheet'),
          okEvent: event('omit-sheet', params),
        }),
      ],
    }
  },
  'omit-sheet': edits((document, { boardId, sheetId }) => omitSheet(document, boardId, sheetId)),
  'unomit-sheet': edits((document, { boardId, sheetId }) => unomitSheet(document, boardId, sheetId)),
  'split-strip': ({ db, newId, now }, { stripId }) =>
    db.document && { docOps: splitStrip(db.document, stripId, { id: newId(), now }) },
  'delete-split': edits((document, { stripId }) => deleteSplit(document, stripId)),
  'create-strip-group': edits((document, { stripIds }, { newId }) => groupStrips(document, stripIds, newId())),
  'ungroup-strips': edits((document, { boardId, groupId }) => ungroupStrips(document, boardId, groupId)),
  'mark-day-off': edits((document, { boardId, date }) => markDayOff(document, boardId, date)),
  'make-working-day': edits((document, { boardId, date }) => makeWorkingDay(document, boardId, date)),
  'move-strips-to-board': edits((document, { boardId }) => scheduleInbox(document, boardId)),
  'group-strips-by-location': edits((document, { boardId }, { read }) =>
    orderInboxByPlace(document, boardId, (id) => read('strip-entry', id)?.mainSetId),
  ),
  'link-resource': edits((document, { entityId, resourceId }) => linkResource(document, entityId, resourceId)),
  'unlink-resource': edits((document, { entityId, resourceId }) => unlinkResource(document, entityId, resourceId)),
  'set-strip-set': edits((document, { entityId, resourceId }, { read }) => {
    // A strip is found by its entry; if there is none, as with the id of a scene, the facts of the
    // scenes are asked.
    const former = read('strip-entry', entityId) ?? read('schedule-index')?.scenes.facts[entityId]
    // Who says which one of several sets is meant wants the others, too.
    const isKnown = former?.setIds.includes(resourceId)
    // The former main set is passed along only if the chosen one is new here. With the sets a and
    // b, of which a is the main one, choosing b passes undefined, while choosing c passes a.
    return chooseSet(document, entityId, resourceId, isKnown ? undefined : former?.mainSetId)
  }),
  'change-availability': edits((document, { resourceId, range, available }) =>
    changeAvailability(document, resourceId, range, available),
  ),
  'set-board-setting': edits((_document, { boardId, field, value }) => [
    setFields(boardId, { [keyText(['settings', field])]: value }),
  ]),
  'edit-schedule-field': edits((document, { entityId, field, value }, { read }) => {
    // For weather.low the second part is low, and typeWeather gets it together with the date of
    // the day. For callTime there is no second part, and the plain field is edited. The first part
    // is not looked at when there is a second, so any name with a dot is taken for weather.
    const [name = '', ofWeather] = field.split('.')
    return ofWeather === undefined
      ? editField(document, entityId, name, value)
      : typeWeather(document, entityId, { field: ofWeather, value, date: read('day-entry', entityId)?.date })
  }),
  'create-schedule-strip': ({ db, newId, now, read, translate }, { boardId, explained }) => {
    // Comes before the prompt, so that nobody is asked about a strip that could not be created.
    if (!db.document) return undefined
    // The explained mark comes from strip-creation-explained, which sends this same event again
    // after OK. Without it the prompt would open once more for everybody who hasn't ticked the
    // toggle.
    if (!explained && !read('done-flag?', explanationKey))
      return {
        dispatch: [
          event('open-prompt', {
            message: translate('schedule.create-strip-title', 'Create a strip directly in the schedule'),
            info: [
              translate(
                'schedule.create-strip-about',
                'This will create a strip in the schedule, but not a scene in the script. Future updates published from the script will not affect these strips.',
              ),
              translate(
                'schedule.create-strip-split',
                'If this strip belongs to an existing scene, please split that scene’s strip instead.',
              ),
            ],
            toggle: {
              label: translate('schedule.explain-no-more', "Don't show this info again"),
              toggleKey: hideExplanation,
            },
            okLabel: translate('schedule.create-strip', 'Create Strip'),
            okEvent: event('strip-creation-explained', { boardId }),
          }),
        ],
      }
    // Reached only once the explanation is done with. The strip and the event that focuses it
    // share this id, and the focus has to wait until the strip is in the document, hence
    // dispatchAfter.
    const id = newId()
    return {
      docOps: createStrip(db.document, boardId, { id, now, createdBy: db.currentAccount?.id }),
      dispatchAfter: [event('focus-schedule-entity', { entityId: id })],
    }
  },
  'strip-creation-explained': ({ db }, { boardId }) => ({
    dispatch: [
      ...(flagOpen(db, hideExplanation) ? [event('set-done-flag', { key: explanationKey })] : []),
      event('create-schedule-strip', { boardId, explained: true }),
    ],
  }),
})
