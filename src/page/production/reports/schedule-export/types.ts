import type { ComponentType } from 'react'
import type { Id, Time } from '#domain/ids'
import type { Sheet } from '#domain/layout'
import type {
  PaperChoice,
  PaperKind,
  PaperLanguageId,
  PaperSource,
  PaperText,
  ScriptSides,
} from '#domain/reports/papers'
import type { AppEvent, NoParams, Subscribe, Translate } from '#page/core'
import type { IconId } from '#page/kit'

/** What is chosen in the dialog of all papers. */
export interface ScheduleExport {
  kind: PaperKind
  /** That it shows when it was made, and that doesn't change while it is looked at. */
  openedAt: Time
  dayId?: Id
  categoryId?: Id
  resourceId?: Id
  /** Days and strips; none: all. */
  scopeIds: Readonly<Record<Id, true>>
  /** Days, strips, sets and cast; none: everything. */
  relatedIds: Readonly<Record<Id, true>>
  format: 'pdf' | 'csv'
  templateId?: Id
}

export type RelatedType = 'board' | 'tag/set' | 'tag/cast'

/** A paper in the dialog. A kind without an entry isn't offered. */
export interface SchedulePaper {
  order: number
  icon: IconId
  name: (translate: Translate) => string
  /** In the name of its file. */
  title: PaperText
  /** What is chosen above the pages. */
  head?: ComponentType
  /** What lies over each of its pages on the screen alone. */
  over?: ComponentType<{ sheet: number }>
  /** Which paper that means; nothing while something has to be chosen first. */
  choice: (subscribe: Subscribe, chosen: ScheduleExport) => Omit<PaperChoice, 'kind' | 'boardId'> | undefined
  /** What else its file is called, beside the paper's name. */
  label?: (subscribe: Subscribe, chosen: ScheduleExport) => string | undefined
  /** Of one shooting day: that which somebody is at is offered first. */
  isOfDay?: boolean
  /** Its pages stand in other documents, and the server lays them out. Nothing while they are on their way. */
  sheetsElsewhere?: (subscribe: Subscribe, chosen: ScheduleExport) => readonly Sheet[] | undefined
  /** Said where there are no pages. */
  empty?: (translate: Translate) => string
  /** Leads to where it is changed. */
  edit?: (chosen: ScheduleExport) => AppEvent
}

declare module '#page/core' {
  interface Registries {
    schedulePapers: { [K in PaperKind]?: SchedulePaper }
  }
  interface Modals {
    'schedule-export': undefined
  }
  interface UiState {
    scheduleExport?: ScheduleExport
  }
  interface Events {
    /** The dialog of all papers. */
    /** `distribute`: it is sent as it is, without a look at it. */
    'schedule-export-open': {
      kind?: PaperKind
      dayId?: Id
      categoryId?: Id
      format?: 'pdf' | 'csv'
      distribute?: boolean
      /** Leads back to where it was opened. */
      onClose?: AppEvent
    }
    'schedule-export-close': NoParams
    /** What is chosen is on the board that is open now. */
    'schedule-export-follows-board': NoParams
    'schedule-export-set-kind': { kind: PaperKind }
    'schedule-export-set-format': { format: 'pdf' | 'csv' }
    /** Of the report of resources: a category, one of them, or all. */
    'schedule-export-set-scope': { categoryId?: Id; resourceId?: Id }
    /** A day or a strip more or less; none: all. */
    'schedule-export-toggle-scope': { entityId?: Id }
    /** What the report has to do with; a type clears what is chosen of it. */
    'schedule-export-toggle-resource': { id: Id } | { type: RelatedType }
    'schedule-export-clear-filters': NoParams
    'schedule-export-select-day': { dayId?: Id }
    'schedule-export-select-template': { templateId: Id }
    'schedule-export-run': NoParams
    'schedule-export-edit': NoParams
    /** A report about what is chosen in the schedule, without the dialog. */
    'print-selection-report': { reportKind: 'strip' | 'day' | 'resource'; ids?: readonly Id[] }
  }
  interface Subscriptions {
    'schedule-export': () => ScheduleExport | undefined
    'scene-pages': (
      parts: readonly ScriptSides[],
      language: PaperLanguageId,
    ) => { sheets: readonly Sheet[] } | undefined
    /** Where pictures and documents are; absent: where the page is from. */
    'files-url': () => string | undefined
    /** All that papers are made of, once one of them was asked for. */
    'paper-source': () => PaperSource | undefined
  }
}
