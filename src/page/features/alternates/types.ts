import type { AiSession } from '#domain/assistant'
import type { Paragraph } from '#domain/document'
import type { Id, Time } from '#domain/ids'
import type { NoParams } from '#page/core'
import type { HistoryEntry, HistoryPart } from '#protocol'

export type PanelTab = 'alts' | 'history'

/** The paragraph whose other wordings, or whose past, stand beside the page. */
export interface HistoryPanelState {
  paragraphId: Id
  tab: PanelTab
}

declare module '#page/core' {
  interface UiState {
    historyPanelState?: HistoryPanelState
    /** What the server knows of a paragraph's past. */
    paragraphPanel?: Readonly<Record<Id, HistoryPart<HistoryEntry>>>
    /** How often each paragraph has gone on to its next wording. */
    alternateCycles?: Readonly<Record<Id, number>>
    /** Whose wordings the panel shows of each paragraph: those of a sitting with the assistant, or "kept". */
    alternateSets?: Readonly<Record<Id, Id | 'kept'>>
  }
  interface Subscriptions {
    'history-panel-state': () => HistoryPanelState | undefined
    'paragraph-alternates': (paragraphId: Id) => readonly Id[] | undefined
    /** The wordings that the panel shows, and the sitting that they are of. */
    'shown-alternates': (paragraphId: Id) => { ids: readonly Id[]; session?: Id }
    'alternate-sessions': (paragraphId: Id) => readonly AiSession[]
    'alternate-sets': () => UiState['alternateSets']
    'paragraph-history': (draftId: Id, paragraphId: Id, before?: number) => HistoryPart<HistoryEntry> | undefined
  }
  interface Events {
    /** Asked for again, it closes, unless `keepOpen` says otherwise. */
    'show-paragraph-history': { paragraphId?: Id; tab?: PanelTab; keepOpen?: boolean; close?: boolean }
    'renew-paragraph-history': { paragraphId: Id; deadline?: Time }
    'recover-paragraph-version': { paragraphId: Id; version: Paragraph }
    /** Keeps a wording beside the paragraph: a given one as the last, its own as the first. */
    'alternate-create': { paragraphId?: Id; wording?: Paragraph; focusNew?: boolean }
    /** The paragraph and its alternate take each other's text. */
    'alternate-switch': { paragraphId: Id; alternateId: Id; counter?: number }
    /** Puts the next wording of the paragraph with the caret into the script. */
    'next-alternate': NoParams
    /** Without a session those that people keep. */
    'show-alternate-set': { paragraphId: Id; sessionKey?: Id }
    /** A wording of the assistant's becomes one like all others. */
    'keep-alternate': { paragraphId: Id; alternateId: Id }
    'remove-alternate': { paragraphId: Id; alternateId: Id }
  }
}
