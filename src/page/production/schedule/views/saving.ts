/*
 * Writes views into the document and handles their naming. 'save-view' renames a view, saves
 * filters into the open one or creates a new one, depending on whether a name is being given and
 * for which view. The typed name lies in the UI state under 'view-name', which the field above the
 * view and the prompt both use. Saving also drops the unsaved changes that went into the document.
 */
import type { Id } from '#domain/ids'
import {
  addView,
  type SavedViewKind,
  saveFilters,
  setFields,
  setViewSetting,
  type ViewSettings,
} from '#domain/schedule'
import { defineEvents, type EffectsMap, type EventContext, event, uiValue } from '#page/core'
import { changeState } from '../address'
import { kindHere } from './filtering'
import type { ViewNaming } from './types'

/**
 * Fallback words for a new view's name, where the translation has none of its own.
 */
const names: Readonly<Record<SavedViewKind, string>> = {
  board: 'View',
  dood: 'DOOD',
  calendar: 'Calendar',
  sheet: 'Sheets',
  resource: 'Resources',
}

/**
 * Numbers by how many views of the kind are saved: with two saved boards the next is 'View 3'.
 */
const nextName = ({ read, translate }: EventContext, kind: SavedViewKind): string =>
  `${translate(`schedule.new-${kind}-view`, names[kind])} ${read('saved-views', kind).length + 1}`

/** What a new view takes over from the one that is shown. */
const shownSettings = ({ read }: EventContext, kind: SavedViewKind): ViewSettings => {
  // The settings are picked by name, so a new one has to be added both here and in the object
  // below to be carried over.
  const { columnOrder, shownColumns, pinnedColumns, hidePauses, showSetLocation, hideColors, resourceSort } = read(
    'view-settings',
    kind,
  )
  // Settings that were never set are dropped, so the new view doesn't store undefined fields.
  const settings = { columnOrder, shownColumns, pinnedColumns, hidePauses, showSetLocation, hideColors, resourceSort }
  return Object.fromEntries(Object.entries(settings).filter(([, value]) => value !== undefined))
}

/**
 * Takes out the changes of this one view and ends the naming. Unsaved changes of other views stay
 * in the map.
 */
const withoutChanges = ({ db }: EventContext, view: Id | SavedViewKind) => {
  const { [view]: _saved, ...others } = db.ui.production?.viewChanges ?? {}
  return changeState(db, { naming: undefined, viewChanges: others })
}

/** The name stands above the view, in a field. */
const nameView = ({ db }: EventContext, naming: ViewNaming, name: string): EffectsMap => ({
  ...changeState(db, { naming }),
  dispatchBefore: [event('set-ui-value', { key: 'view-name', value: name })],
  awaitText: 'here',
})

export const events = defineEvents({
  'new-view-name-prompt': (context) => nameView(context, {}, nextName(context, kindHere(context))),
  'rename-schedule-view': (context, { viewId }) =>
    nameView(context, { viewId }, context.db.document?.paragraphs[viewId]?.content?.text ?? ''),
  'cancel-view-name': ({ db }) => changeState(db, { naming: undefined }),
  'save-view': (context, { next }) => {
    // Without a document or a board there is nowhere to save to, and the event does nothing.
    const { db, read, newId, translate } = context
    const boardId = read('current-board-id')
    if (!db.document || boardId === undefined) return undefined
    const kind = kindHere(context)
    const open = read('view-id', kind)
    const filters = read('view-filters', kind)
    const dispatchAfter = next ? [event('open-schedule-view', next)] : []
    const naming = read('view-naming')
    // The typed text counts only while a name is being given, so text left over from earlier is
    // ignored. A blank name becomes 'Untitled View'.
    const typed = naming && uiValue(db, 'view-name')?.trim()
    const content = { text: typed || translate('schedule.untitled-view', 'Untitled View') }
    // Renaming touches the name alone: unsaved filter changes stay unsaved.
    if (naming?.viewId !== undefined)
      return {
        docOps: [setFields(naming.viewId, { content })],
        ...changeState(db, { naming: undefined }),
        dispatchAfter,
      }
    // With no naming under way and a saved view open, its filters are overwritten in place under
    // the same id.
    if (!naming && open !== undefined)
      return { docOps: saveFilters(open, filters), ...withoutChanges(context, open), dispatchAfter }
    // A new view takes over the settings and filters as they are shown now.
    const id = newId()
    const view = { id, name: content.text, viewKind: kind, ...shownSettings(context, kind), ...filters }
    // The changes were kept under the view that was open, or under the kind. They are cleared
    // there because the new view now holds them, so the old view goes back to its saved filters.
    // The new view is then opened, unless the user was on the way to another one.
    return {
      docOps: addView(db.document, boardId, view),
      ...withoutChanges(context, open ?? kind),
      dispatchAfter: next ? dispatchAfter : [event('open-schedule-view', { kind, viewId: id })],
    }
  },
  'new-board-view-prompt': (context, { kind }) => {
    const { translate } = context
    // Kinds without a title here get the one for boards.
    const titles: Partial<Record<SavedViewKind, string>> = {
      dood: translate('schedule.new-dood-view-title', 'New DOOD View'),
      calendar: translate('schedule.new-calendar-view-title', 'New Calendar View'),
    }
    // The input is kept under 'view-name', where 'create-board-view' reads it after the prompt is
    // confirmed.
    return {
      dispatch: [
        event('open-prompt', {
          message: titles[kind] ?? translate('schedule.new-board-view-title', 'New Board Display View'),
          input: {
            valueKey: 'view-name',
            default: nextName(context, kind),
            label: translate('schedule.view-name', 'Name of the view'),
          },
          okLabel: translate('schedule.create', 'Create'),
          okEvent: event('create-board-view', { kind }),
        }),
      ],
    }
  },
  'create-board-view': (context, { kind }) => {
    // Unlike 'save-view', this starts from a bare view: no settings or filters are taken over from
    // the one shown.
    const { db, read, newId } = context
    const boardId = read('current-board-id')
    if (!db.document || boardId === undefined) return undefined
    const id = newId()
    // An emptied field falls back to the numbered name that the prompt suggested.
    const name = uiValue(db, 'view-name')?.trim() || nextName(context, kind)
    return {
      docOps: addView(db.document, boardId, { id, name, viewKind: kind }),
      dispatchAfter: [event('open-schedule-view', { kind, viewId: id })],
    }
  },
  'set-view-setting': (context, { path, value }) => {
    // The viewId may be undefined when no saved view is open, so kind and board are passed along
    // with it. Without a board nothing is written.
    const kind = kindHere(context)
    const boardId = context.read('current-board-id')
    return boardId === undefined
      ? undefined
      : { docOps: setViewSetting({ kind, boardId, viewId: context.read('view-id', kind) }, path, value) }
  },
})
