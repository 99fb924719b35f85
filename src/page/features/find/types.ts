import type { Edition, ElementKind, OrderPath } from '#domain/document'
import type { Query, SearchedSection, Spot } from '#domain/find'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import type { AppDb, AppEvent, EventContext, ForDocuments, NoParams, Translate } from '#page/core'
import type { IconId } from '#page/kit'

/** One list of texts within a section: a note, an item of the stash, the wordings of one paragraph. */
export type FindPart = SearchedSection & {
  /** What its matches are listed under: "Note" … */
  title: string
  /** … and what people call it. */
  name?: string
  /** The paragraph that the list belongs to. */
  ownerId?: Id
}

export interface FoundMatch extends Spot {
  section: string
  part: string
  kind: ElementKind
  /** The heading in the script that it stands under. */
  heading?: Id
}

type ShowContext = Pick<EventContext, 'db' | 'read'>

/** A kind of text that can be searched. */
export interface FindSection extends ForDocuments {
  label: string
  icon: IconId
  /** Its place among the chips and in the list; lower ones come first. */
  order: number
  editions?: readonly Edition[]
  /** Its matches stand on the pages, or beside them: whoever is at the board leaves it to see them. */
  onPages?: boolean
  /** The writer is at these texts: their matches come first. */
  isInView?: (read: EventContext['read']) => boolean
  parts: (db: AppDb, translate: Translate) => readonly FindPart[]
  /** Brings the match into sight. The find field keeps the keyboard. */
  show: (match: FoundMatch, part: FindPart, context: ShowContext) => readonly AppEvent[]
}

export type FindField = 'search-input' | 'replace-input'

/** What can be switched on and off in the panel. */
export interface FindOptions {
  matchCase?: boolean
  wholeWords?: boolean
  /** Replacements keep the case in which they were typed. */
  asTyped?: boolean
  replacing?: boolean
  advanced?: boolean
  listHidden?: boolean
}

export type SearchedPart = FindPart & { section: string }

/** A search that the worker is at. */
export interface RunningSearch {
  id: Id
  query: Query
  parts: Readonly<Record<string, SearchedPart>>
  matches: readonly FoundMatch[]
  /** The same words are looked for once more: the writer stays at the match that is current. */
  again: boolean
  /** What was written since it began: it doesn't see that. */
  edits: readonly ParagraphOp[]
  /** Its first matches are in sight. */
  isShown?: boolean
}

/** Where a text of the document goes on. */
export interface PlaceToGoOn {
  spot: Spot
  orderPath: OrderPath
}

export type Findings = Pick<RunningSearch, 'query' | 'parts' | 'matches'>

export interface FindState {
  open: boolean
  text: string
  replacement: string
  options: FindOptions
  /** Elements that are passed over. */
  withoutKinds: readonly ElementKind[]
  /** The field that was last given the keyboard; a new object each time. */
  focus?: { field: FindField }
  /** A search that begins after a pause in typing. */
  waiting?: { id: Id; again: boolean }
  running?: RunningSearch
  found?: Findings
  /** The section that alone is listed. */
  filter?: string
  /** The current match's place among those that are listed. */
  active: number
  /** Replacements may hold the query too; they are no matches. */
  replaced: readonly Spot[]
  /** All are to be replaced as soon as it is known what they are. */
  replacesAll?: boolean
  /** How many were replaced at once, as long as undo would take just that back. */
  replacedCount?: number
  /** Behind it the writer goes on once nothing is left to be found there. */
  lastReplaced?: PlaceToGoOn
  /** How many replacements came after the last letter that was typed in the panel: the key for undo is about them. */
  replacements: number
  /** What was selected in the text when the panel opened, … */
  takenWords?: string
  /** … and where: that match is the current one. */
  takenFrom?: Pick<Spot, 'id' | 'field' | 'offset'>
  /** So far somebody went on before the matches were there. */
  steps: number
}

export interface SearchCounts {
  all: number
  sections: Readonly<Record<string, number>>
}

/** A line of the list of matches. */
export type SearchRow = { heading: FoundMatch; count: number } | { match: FoundMatch; index: number; isFirst: boolean }

declare module '#page/core' {
  interface Registries {
    /** What can be searched beside the script; each feature adds the texts that it brings. */
    findSections: Record<string, FindSection>
  }
  interface UiState {
    findReplace?: FindState
  }
  interface Subscriptions {
    /** As far as it is drawn. */
    'find-state': () => FindState
    'stored-find-state': () => FindState | undefined
    'search-open?': () => boolean
    'listed-matches': () => readonly FoundMatch[]
    'search-counts': () => SearchCounts
    'search-rows': () => readonly SearchRow[]
  }
  interface Events {
    /** With a query, else with what is selected, else with what was searched last. */
    'open-search': { query?: string }
    /** The caret goes to the current match, unless the writer is in the text already. */
    'close-search': { stay?: boolean }
    /** `now`: without waiting for a pause. */
    'search-query-changed': { query?: string; now?: boolean }
    'run-search': { searchId: Id }
    'search-unanswered': { searchId: Id }
    'clear-search-results': NoParams
    'next-search-result': { previous?: boolean; stay?: boolean; index?: number }
    /** Without a section all are listed. */
    'filter-results-by-section': { section?: string }
    'next-search-section': { previous?: boolean }
    'toggle-search-option': { path: keyof FindOptions; noRerun?: boolean }
    'leave-out-of-search': { kinds: readonly ElementKind[] }
    /** `open`: leads to it, and closes nothing. */
    'toggle-replace-field': { open?: boolean }
    'set-replacement': { text: string }
    'replace-one': NoParams
    'replace-all': NoParams
    'undo-replace-all': NoParams
    'undo-replacement': NoParams
    'matches-replaced': { spots: readonly Spot[]; count?: number; last?: PlaceToGoOn }
    'searched-text-edited': { ops: readonly ParagraphOp[] }
    /** Without paragraphs: whatever has changed. */
    'rerun-search-on-change': { paragraphIds?: readonly Id[] }
    'reset-search': NoParams
  }
}
