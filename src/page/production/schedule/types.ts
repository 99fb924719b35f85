import type { ComponentType } from 'react'
import type { Day, Id } from '#domain/ids'
import type {
  Board,
  BoardIndex,
  DateRange,
  DayEntry,
  Filtering,
  indexEntry,
  RowList,
  SavedViewKind,
  ScheduleIndex,
  ScheduleSettings,
  StripColumn,
  StripEntry,
  StripTexts,
  settingsOf,
  ViewKind,
  Way,
} from '#domain/schedule'
import type { FieldChange, NoParams } from '#page/core'
import type { ScheduleFields } from './typed-field'
import type { SheetsShown, ViewNaming } from './views/types'

/** What stands out among the rows, for one person. */
export interface ScheduleFocus {
  id: Id
  /** The cell that is written in. */
  column?: string
}

export interface UnreadCell {
  id: Id
  column: string
  text: string
  /** It went from the screen while somebody wrote in it: they go on as soon as it is back. */
  goesOn?: true
}

export interface ColumnOrder {
  column: string
  descending?: boolean
}

declare module '#page/core' {
  interface Registries {
    /** What the inspector shows of a paragraph, by its kind. */
    inspectorPanels: Record<string, ComponentType<{ id: Id }>>
  }
  interface UiState {
    production?: {
      boardId?: Id
      /** That from which somebody came to it. */
      boardBefore?: Id
      view?: ViewKind
      /** The saved views that are open; kinds without one are shown as usual. */
      viewIds?: Partial<Readonly<Record<SavedViewKind, Id>>>
      sheets?: SheetsShown
      /** Of the resources: those of a category, or the deleted ones. Absent: all. */
      resources?: Id | 'deleted'
      naming?: ViewNaming
      /** While an edge is drawn. */
      resized?: { part: string; size: number }
      /** View, or kind → its filters, as somebody changed them and hasn't saved them. */
      viewChanges?: Readonly<Record<string, Filtering | undefined>>
      /** In which the inbox is shown; the first one counts most. */
      inboxSort?: readonly ColumnOrder[]
      /** Of the Day Out of Days; 'all' for every one. Absent: the cast. */
      doodCategory?: Id
      /** Of the calendar: its first date. */
      calendarMonth?: Day
      focus?: ScheduleFocus
      /** What was typed into a cell and can't be read. */
      unread?: UnreadCell
      /** What was chosen while the schedule is being set up. */
      setup?: ScheduleSettings
      /** Those whose place others took while this page looked on. */
      replacedBoards?: readonly Id[]
      /** Strips of one group show where all of them are while the pointer is at one. */
      hoveredGroupId?: Id
      /** Where a range begins. */
      anchorId?: Id
      selection?: Readonly<Record<Id, true>>
      /** What was looked at before, and where in that somebody is. */
      history?: readonly Id[]
      historyIndex?: number
    }
  }
  interface Events {
    /** A schedule was loaded. */
    'open-schedule': NoParams
    'open-schedule-board': { boardId: Id }
    /** Upwards, then downwards, then not at all. */
    'sort-inbox-by-column': { column: string }
    /** A new board, behind the others. */
    'create-schedule-version': { name?: string; main?: boolean } & Partial<Pick<Board, 'settings' | 'scriptVersions'>>
    /** The open board once more, beside it. */
    'duplicate-schedule-version': { boardId?: Id }
    'rename-schedule-version': { boardId: Id }
    'save-schedule-version-name': { boardId: Id }

    /** Shows it in the inspector; nothing: the selection ends. */
    'focus-schedule-entity': { entityId?: Id; column?: string; historyIndex?: number }
    'hover-strip-group': { groupId?: Id }
    'leave-schedule-cell': { id: Id; column: string }
    'keep-unread-cell': UnreadCell & { problem: string }
    'keep-typed-cell': UnreadCell
    'select-all-schedule-rows': NoParams
    'select-schedule-rows': { entityId: Id; shift?: boolean; toggle?: boolean }

    'move-schedule-rows': { ids: readonly Id[]; boardId: Id; list: RowList; after?: Id }
    'unschedule-strips': { boardId: Id; ids: readonly Id[] }
    'add-board-day': { boardId: Id }
    'add-day-break': { stripId: Id }
    'remove-schedule-day': { dayId: Id }
    'add-banner-above': { rowId: Id }
    'toggle-setup-time': { stripId: Id }
    'toggle-travel-time': { stripId: Id }
    'set-travel-time': { way: Way; minutes: number | undefined }
    'omit-strips': { ids: readonly Id[]; omitted: boolean }
    /** Asks; the menu sends this one. */
    'confirm-omit-sheet': { boardId: Id; sheetId: Id }
    'omit-sheet': { boardId: Id; sheetId: Id }
    'unomit-sheet': { boardId: Id; sheetId: Id }
    'split-strip': { stripId: Id }
    'delete-split': { stripId: Id }
    'create-strip-group': { stripIds: readonly Id[] }
    'ungroup-strips': { boardId: Id; groupId: Id }
    'mark-day-off': { boardId: Id; date: Day }
    'make-working-day': { boardId: Id; date: Day }
    /** Says first, once, what such a strip is. */
    'create-schedule-strip': { boardId: Id; explained?: true }
    'strip-creation-explained': { boardId: Id }
    'move-strips-to-board': { boardId: Id }
    /** Lays all strips that wait into days, as it costs least. */
    'auto-sort-strips': { boardId: Id }
    'group-strips-by-location': { boardId: Id }
    'link-resource': { entityId: Id; resourceId: Id }
    'unlink-resource': { entityId: Id; resourceId: Id }
    /** Where a strip or a scene is shot. */
    'set-strip-set': { entityId: Id; resourceId: Id }
    /** These dates are added to those on which somebody can come, or taken out of them. */
    'change-availability': { resourceId: Id; range: DateRange; available: boolean }
    'set-board-setting': { boardId: Id } & FieldChange<ScheduleSettings>
    'edit-schedule-field': { entityId: Id } & FieldChange<ScheduleFields>
  }
  interface Subscriptions {
    'schedule-index': () => ScheduleIndex | undefined
    /** The same object until one of them is changed, whatever else is edited. */
    'schedule-resources': () => ScheduleIndex['scenes']['resources'] | undefined
    'board-ids': () => readonly Id[]
    'current-board-id': () => Id | undefined
    'board-index': (boardId: Id) => BoardIndex | undefined
    'board-rows': (boardId: Id) => readonly Id[]
    /** Those that the filters of the board's view leave. */
    'shown-rows': (boardId: Id) => readonly Id[]
    'shown-sheets': (boardId: Id) => readonly Id[]
    'board-sheets': (boardId: Id) => readonly Id[]
    'inbox-sort': () => readonly ColumnOrder[]
    /** The strips without a day, as they are shown. */
    'inbox-rows': (boardId: Id) => readonly Id[]
    /** How many lines a row of the open board takes, where it is more than one. */
    'row-lines': () => Readonly<Record<Id, number>>
    'unscheduled-ids': (boardId: Id) => readonly Id[]
    /** How days and hours are counted on a board; without one, in the whole schedule. */
    'schedule-settings': (boardId?: Id) => ReturnType<typeof settingsOf> | undefined
    'entry-of-any-board': (entityId: Id) => ReturnType<typeof indexEntry>
    /** What it was on the boards whose place others took. */
    'former-selves': (entityId: Id) => readonly Id[]
    /** What stands for it on the open board, which may have taken the place of another one. */
    'row-here': (entityId: Id) => Id | undefined
    'strip-entry': (stripId: Id) => StripEntry | undefined
    'day-entry': (dayId: Id) => DayEntry | undefined
    /** Of a strip, or of a whole scene. */
    'strip-texts': (stripId: Id) => StripTexts | undefined
    /** Where the main set of a strip or a scene is. */
    'set-address': (entityId: Id) => string | undefined
    'strip-color': (stripId: Id) => string | undefined
    'strip-warning': (stripId: Id) => StripWarning | undefined
    /** What a view shows of strips or scenes behind their number. */
    /** Somebody has written what happens in a scene. */
    'has-synopses?': () => boolean
    'strip-columns': (kind: SavedViewKind) => readonly StripColumn[]
    'board-scripts': (boardId: Id) => Readonly<Record<Id, Id>> | undefined
    'unread-cell': () => UnreadCell | undefined
    'strip-group': (stripId: Id) => Id | undefined
    /** The pointer is at a strip of this group, or somebody looks at one. */
    'group-shown?': (groupId: Id) => boolean
    /** The script that has the scene of a strip, as far as somebody may open it. */
    'script-of-scene': (entityId: Id) => { draftId: Id; sceneId: Id } | undefined
    /** As people read it who know the places. */
    'set-name': (resourceId: Id | undefined) => string
    'chosen-board-id': () => Id | undefined
    'schedule-state': () => UiState['production']
    'schedule-wizard-open?': () => boolean
    'schedule-history': () => { history: readonly Id[]; index: number }
    'selected-rows': () => Readonly<Record<Id, true>> | undefined
    'resource-name': (resourceId: Id) => string | undefined
    'schedule-focus': () => ScheduleFocus | undefined
    /** The day that the inspector shows, or that of the strip which it shows. */
    'day-in-focus': () => Id | undefined
    /** The column of the row that is looked at; an empty one where nothing is written. */
    'focused-column': (entityId: Id) => string | undefined
    'row-selected?': (entityId: Id) => boolean
  }
}

export interface StripWarning {
  kind: 'too-long' | 'no-dates' | 'overflows' | 'unavailable'
  resourceIds: readonly Id[]
  isEstimated: boolean
}
