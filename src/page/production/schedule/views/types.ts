import type { ComponentType } from 'react'
import type { Id } from '#domain/ids'
import type { Filtering, SavedViewKind, ViewFilter, ViewKind, ViewSettings } from '#domain/schedule'
import type { NoParams, ParamsOf, Subscribe, Translate, ViewContext } from '#page/core'
import type { BreadcrumbItem, IconId, MenuItem } from '#page/kit'

export interface ViewColumn {
  label: (translate: Translate) => string
  /** Not shown until somebody asks for it. */
  optional?: true
  /** Absent: always. */
  when?: (subscribe: Subscribe) => boolean
  /** It says one of a few things: filters name one of them. */
  fewValues?: true
}

/** An entry of a menu, or a link, that a feature adds to the schedule. */
export interface ScheduleItem {
  order: number
  item: (context: ViewContext, place: { boardId: Id; kind: ViewKind }) => MenuItem | undefined
}

/** One way to look at a schedule: its place in the side bar, the crumbs above it and what stands below them. */
export interface ScheduleView {
  order: number
  icon: IconId
  name: (translate: Translate) => string
  view: ComponentType<{ boardId: Id }>
  count?: (subscribe: Subscribe, boardId: Id) => number
  /** What can be chosen in it, as it stands on the screen; absent: the rows of the board. */
  rows?: (subscribe: Subscribe, boardId: Id) => readonly Id[]
  /** Strips without a day stand under it. */
  withInbox?: true
  /** Where somebody is in it, behind its name above it. */
  crumbs?: (context: ViewContext) => readonly BreadcrumbItem[]
  /** Before the tools that all views have. */
  tools?: ComponentType
  /** Those that people can choose from, in their usual order. */
  columns?: Readonly<Record<string, ViewColumn>>
}

/** A group of places in the side bar. */
export interface SchedulePlaces {
  order: number
  view: ComponentType<{ boardId: Id }>
}

type NewFilter =
  | (Pick<ViewFilter & { filterKind: 'column' }, 'filterKind' | 'column'> &
      Partial<Pick<ViewFilter & { filterKind: 'column' }, 'operator' | 'value'>>)
  | { filterKind: 'resource'; categoryId: Id; resourceIds: readonly Id[]; operator?: 'contains' | 'contains-not' }
  | { filterKind: 'tag'; tagIds: readonly Id[]; operator?: 'is' | 'is-not' }

export interface SheetsShown {
  scriptId: Id
  versionId?: Id
}

/** The view whose name is being typed; without an id a new one. */
export interface ViewNaming {
  viewId?: Id
}

declare module '#page/core' {
  interface UiValues {
    'view-name': string
  }
  interface Registries {
    scheduleViews: { [K in ViewKind]?: ScheduleView }
    schedulePlaces: Record<string, SchedulePlaces>
    /** What else is made of a schedule, such as its paperwork: links in the side bar. */
    scheduleTools: Record<string, ScheduleItem>
    /** Behind the last button above a view, such as "Print". */
    scheduleViewMenu: Record<string, ScheduleItem>
    /** What can be done with all strips that have no day. */
    inboxMenu: Record<string, ScheduleItem>
  }
  interface Events {
    /** Without a view that has a name, the usual one of its kind. `settled`: what was changed there is saved, or given up. */
    'open-schedule-view': { kind?: ViewKind; viewId?: Id; settled?: true }
    /** The scenes of one script, in the version that the board shows or another one. */
    'open-sheet-view': SheetsShown
    'add-view-filter': NewFilter
    /** `item`: a resource or a category that is chosen, or not any more. */
    'toggle-view-filter-value': { filterId: Id; operator?: ViewFilter['operator']; value?: string; item?: Id }
    'set-filter-any': { filterId: Id }
    'remove-view-filter': { filterId: Id }
    'set-view-match': { matchMode: 'and' | 'or' }
    'clear-view-changes': NoParams
    /** Shows the field for its name. */
    'new-view-name-prompt': NoParams
    'rename-schedule-view': { viewId: Id }
    'cancel-view-name': NoParams
    /** The view whose name was typed; else the open one, as it is shown now. */
    'save-view': { next?: ParamsOf<'open-schedule-view'> }
    'new-board-view-prompt': { kind: SavedViewKind }
    'create-board-view': { kind: SavedViewKind }
    /** Says for everybody how the open view is shown. The path leads into its settings. */
    'set-view-setting': { path: readonly [keyof ViewSettings, ...string[]]; value: unknown }
  }
  interface Subscriptions {
    'schedule-view': () => ViewKind
    /** The open board's, or the schedule's. */
    'saved-views': (kind: SavedViewKind) => readonly Id[]
    /** The one that is shown when somebody goes to this kind; none: the usual one. */
    'view-id': (kind: SavedViewKind) => Id | undefined
    /** How it is shown, to everybody. */
    'view-settings': (kind: SavedViewKind) => ViewSettings
    /** Its filters, with what this person changed and hasn't saved. */
    'view-filters': (kind: SavedViewKind) => Filtering
    'view-changed?': (kind: SavedViewKind) => boolean
    /** Scripts that the open board has scenes of. */
    'scheduled-scripts': () => readonly Id[]
    /** Nothing: all of them. */
    'shown-sheets-of': () => SheetsShown | undefined
    'view-naming': () => ViewNaming | undefined
    /** What strips or scenes say in a column. */
    'column-values': (kind: SavedViewKind, column: string) => readonly string[]
    /** Whether the filters of a view let a strip or a scene through. Days and banners always are. */
    'row-visible?': (kind: SavedViewKind, entityId: Id) => boolean
  }
}
