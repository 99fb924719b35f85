import type { RichText } from '#domain/document'
import type { Id, Time } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { HistoryEntry } from '#protocol'

export type PanelTab = 'alts' | 'history'

/** The paragraph whose other wordings, or whose past, stand beside the page. */
export interface HistoryPanelState {
  paragraphId: Id
  tab: PanelTab
}

declare module '#page/core' {
  interface UiState {
    historyPanelState?: HistoryPanelState | undefined
    /** What the server knows of a paragraph's past. */
    paragraphPanel?: Readonly<Record<Id, { entries: readonly HistoryEntry[] }>>
    /** How often each paragraph has gone on to its next wording. */
    alternateCycles?: Readonly<Record<Id, number>>
  }
  interface Subscriptions {
    'history-panel-state': () => HistoryPanelState | undefined
    'paragraph-alternates': (paragraphId: Id) => readonly Id[] | undefined
    'paragraph-history': (draftId: Id, paragraphId: Id) => { entries: readonly HistoryEntry[] } | undefined
  }
  interface Events {
    /** Asked for again, it closes, unless `keepOpen` says otherwise. */
    'show-paragraph-history': { paragraphId?: Id; tab?: PanelTab; keepOpen?: boolean; close?: boolean }
    'renew-paragraph-history': { paragraphId: Id; deadline?: Time }
    'recover-paragraph-version': { paragraphId: Id; content: RichText }
    /** Keeps a wording beside the paragraph: a given one as the last, its own as the first. */
    'alternate-create': { paragraphId?: Id; content?: RichText; focusNew?: boolean }
    /** The paragraph and its alternate take each other's text. */
    'alternate-switch': { paragraphId: Id; alternateId: Id; counter?: number }
    /** Puts the next wording of the paragraph with the caret into the script. */
    'next-alternate': NoParams
    'remove-alternate': { paragraphId: Id; alternateId: Id }
  }
}
