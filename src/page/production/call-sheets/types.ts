import type { Id, Time } from '#domain/ids'
import type { ComposedPages, Filling, Layout, LayoutEdit, TypedPlace } from '#domain/reports/call-sheet'
import type { NoParams } from '#page/core'
import type { Answered, Refused } from '#page/sync'
import type { CallSheetTemplate } from '#protocol'

export type SheetTab = 'days' | 'templates'
export type ToolboxTab = 'all' | 'widgets' | 'tables' | 'layout'

/** A layout that can be gone back to, and how many steps the schedule had when it was left. */
export interface LayoutStep {
  layout: Layout
  /** What was made of it: whatever differs from that by now, others did. */
  became: Layout
  documentSteps: number
}

/** What somebody makes of a template. Several can be at the same one. */
export interface DesignerWork {
  templateId: Id
  /** Names this work for the server, and the template that it becomes where others were faster. */
  ownId: Id
  /** Absent while the template has all of it: then others' changes are followed. */
  unsaved?: { layout: Layout; baseText: string }
  past: readonly LayoutStep[]
  future: readonly LayoutStep[]
  /** The steps that the schedule had before. */
  documentSteps: Readonly<Record<'undo' | 'redo', number>>
  selectedId?: Id
  /** A text that was just put on the page, and is written at once. */
  begunId?: Id
  /** Where the last words were typed. */
  typedInto?: string
  hasFailed?: boolean
}

export interface CallSheetState {
  openedAt: Time
  tab: SheetTab
  toolbox?: ToolboxTab
  dayId?: Id
  /** The one that is looked at, where the day doesn't name it. */
  templateId?: Id
  work?: DesignerWork
}

declare module '#page/core' {
  interface Modals {
    'call-sheet': undefined
  }
  interface UiState {
    callSheet?: CallSheetState
  }
  interface UiValues {
    'call-sheet-template-title': string
  }
  interface Subscriptions {
    'call-sheet-state': () => CallSheetState | undefined
    /** What fills the page that is shown. */
    'call-sheet-filling': () => Filling
    /** The one that the dialog of all papers shows. */
    'exported-call-sheet': () => ComposedPages | undefined
    'call-sheet-template-ids': (scriptId: Id) => { ids: readonly Id[] } | undefined
    'all-call-sheet-templates': () => Readonly<Record<Id, CallSheetTemplate | undefined>> | undefined
    /** Those of the open schedule, by their names. */
    'call-sheet-templates': () => readonly CallSheetTemplate[]
    /** Those for every day, and the day's own. */
    'offered-call-sheet-templates': (dayId: Id | undefined) => readonly CallSheetTemplate[]
    /** That of a day, unless another one was chosen. Nothing: the page that nobody has composed yet. */
    'call-sheet-template-of': (dayId: Id | undefined, chosenId?: Id) => CallSheetTemplate | undefined
    'shown-call-sheet-template': () => CallSheetTemplate | undefined
    'shown-call-sheet-layout': () => Layout
    'call-sheet-work': () => DesignerWork | undefined
    'can-undo-call-sheet?': () => boolean
    'can-redo-call-sheet?': () => boolean
  }
  interface Events {
    'call-sheet-open-request': { dayId?: Id }
    'close-call-sheet': NoParams
    /** It comes back as it was, behind whatever else is open. */
    'return-to-call-sheet': NoParams
    /** Its day is one of the board that is open now. */
    'call-sheet-follows-board': NoParams
    'call-sheet-switch': { tab?: SheetTab; templateId?: Id }
    /** Begins to compose: in place where the template may be changed for all that have it, else in one of its own. */
    'call-sheet-edit': NoParams
    'call-sheet-save-as-prompt': NoParams
    'call-sheet-save-as': NoParams
    'rename-call-sheet-template-prompt': { templateId: Id }
    'rename-call-sheet-template': { templateId: Id }
    'delete-call-sheet-template-prompt': { templateId: Id }
    'delete-call-sheet-template': { templateId: Id }
    'show-call-sheet-tools': { tab: ToolboxTab }
    'select-call-sheet-widget': { id?: Id }
    'edit-call-sheet': { edit: LayoutEdit; select?: Id }
    'type-on-call-sheet': { place: TypedPlace; text: string }
    'undo-call-sheet': NoParams
    'redo-call-sheet': NoParams
    'save-call-sheet': { ownId?: Id }
    'call-sheet-saved': { templateId: Id; ownId: Id; savedText: string } & Answered<{ savedId: Id }>
    'call-sheet-not-saved': { ownId: Id } & Refused
    'call-sheet-template-refused': { templateId: Id } & Refused
    'upload-call-sheet-image': { id: Id; file: File }
    'call-sheet-image-loaded': { id: Id; image?: Blob }
    'call-sheet-image-uploaded': { id: Id; scriptId: Id } & Answered<{ imageKey: string; imageSize: readonly number[] }>
    'call-sheet-image-failed': Refused
  }
}
