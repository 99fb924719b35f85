import type { ComponentType } from 'react'
import type { Id } from '#domain/ids'
import type { Filtering, SavedViewKind, ViewFilter, ViewKind, ViewSettings } from '#domain/schedule'
import type { NoParams, Subscribe, Translate, ViewContext } from '#page/core'
import type { IconId, MenuItem } from '#page/kit'

export interface ViewColumn {
  label: (translate: Translate) => string
  /** Not shown until somebody asks for it. */
  optional?: true
}

/** One way to look at a schedule: its place in the side bar, the crumbs above it and what stands below them. */
export interface ScheduleView {
  order: number
  icon: IconId
  name: (translate: Translate) => string
  view: ComponentType<{ boardId: Id }>
  count?: (subscribe: Subscribe, boardId: Id) => number
  /** Strips without a day stand under it. */
  withInbox?: true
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

declare module '#page/core' {
  interface Registries {
    scheduleViews: { [K in ViewKind]?: ScheduleView }
    schedulePlaces: Record<string, SchedulePlaces>
    /** What else is made of a schedule, such as its paperwork: links in the side bar. */
    scheduleTools: Record<string, { order: number; item: (context: ViewContext, boardId: Id) => MenuItem | undefined }>
  }
  interface Events {
    /** Without a view that has a name, the usual one of its kind. `settled`: what was changed there is saved, or given up. */
    'open-schedule-view': { kind?: ViewKind; viewId?: Id | undefined; settled?: true }
    'add-view-filter': NewFilter
    /** `item`: a resource or a category that is chosen, or not any more. */
    'toggle-view-filter-value': { filterId: Id; operator?: ViewFilter['operator']; value?: string; item?: Id }
    'set-filter-any': { filterId: Id }
    'remove-view-filter': { filterId: Id }
    'set-view-match': { matchMode: 'and' | 'or' }
    'clear-view-changes': NoParams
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
    /** Whether the filters of a view let a strip or a scene through. Days and banners always are. */
    'row-visible?': (kind: SavedViewKind, entityId: Id) => boolean
  }
}
