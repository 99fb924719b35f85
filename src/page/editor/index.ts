import { defineFeature } from '#page/core'
import { listenToCopies } from './clipboard/copy'
import { prepareForPages } from './clipboard/paste'
import { FieldRegistry } from './fields/registry'
import * as analysis from './state/analysis'
import * as blockReplace from './state/block-replace'
import * as blockSelection from './state/block-selection'
import * as completion from './state/completion'
import * as content from './state/content'
import * as decorations from './state/decorations'
import * as deletions from './state/deletions'
import * as document from './state/document'
import * as dualDialogue from './state/dual-dialogue'
import * as elementPicker from './state/element-picker'
import * as elements from './state/elements'
import * as focus from './state/focus'
import * as formatting from './state/formatting'
import * as geometry from './state/geometry'
import * as movedText from './state/moved-text'
import * as paragraphMenu from './state/paragraph-menu'
import * as paste from './state/paste'
import * as presence from './state/presence'
import { mirrorRenderedParagraphs } from './state/rendered-paragraphs'
import * as scrolling from './state/scrolling'
import * as sectionFocus from './state/section-focus'
import * as takenText from './state/taken-text'
import * as viewport from './state/viewport'

export { caretKey } from './caret/caret-keys'
export { lineAt, lineSpans } from './caret/lines'
export { fieldUnder, offsetAtPoint, textElement, textElementId, textRange } from './caret/text-dom'
export { type EditorCommand, runEditorCommand } from './fields/commands'
export type { TextDecoration } from './fields/decorations-plugin'
export type { FieldEditor } from './fields/field-editor'
export { useKeptKeyboard } from './fields/keep-keyboard'
export { atOnce } from './keys/at-once'
export { type CardActions, cardEditorKeys } from './keys/card-editor-keys'
export { type KeyEvent, keyName, readKeyEvent } from './keys/key-event'
export { type RichInputActions, richInputKeys, type TextKeys } from './keys/rich-input-keys'
export { ChangedWords } from './page/changed-words'
export { CitationRules, type CitationRulesProps } from './page/citation-rules'
export { DocumentPage, type DocumentPageProps } from './page/document-page'
export { BlockFieldContainer, type FieldContainerProps, InlineFieldContainer } from './page/field-container'
export { fieldLines } from './page/field-lines'
export { FootnoteRules } from './page/footnote-rules'
export { FreeParagraph } from './page/free-paragraph'
export { ListMarker, ListSign } from './page/list-marker'
export { headerParts } from './page/page-header'
export { pageGapLines } from './page/paragraph-box'
export { ParagraphField, type ParagraphFieldProps } from './page/paragraph-field'
export { type ParagraphPartProps, ParagraphView, type ParagraphViewProps } from './page/paragraph-view'
export { RichInput, type RichInputProps } from './page/rich-input'
export { StaticText } from './page/static-text'
export { firstLine, textStyle } from './page/text-style'
export { type BlockSelection, selectedParts } from './state/block-selection'
export { textPlace } from './state/decorations'
export { elementIcon, elementName } from './state/element-names'
export { isNoteOrder, togglePageBreak } from './state/elements'
export type { FocusPlace, FocusState } from './state/focus'
export type { SidebarState } from './state/geometry'
export { formatMenu, marginsKey, pageBreakKey } from './state/paragraph-menu'
export { indexAtLine } from './state/positions'
export { shownIds } from './state/section-focus'
export { selectedText } from './state/selected-text'
export type { ViewportState } from './state/viewport'

/** Writing: the sheet with its pages, the fields on it, and what keys and pointer do there. */
export const editor = defineFeature({
  name: 'editor',
  events: {
    ...analysis.events,
    ...blockReplace.events,
    ...blockSelection.events,
    ...completion.events,
    ...content.events,
    ...decorations.events,
    ...dualDialogue.events,
    ...elementPicker.events,
    ...elements.events,
    ...focus.events,
    ...formatting.events,
    ...geometry.events,
    ...movedText.events,
    ...paragraphMenu.events,
    ...paste.events,
    ...scrolling.events,
    ...sectionFocus.events,
    ...takenText.events,
    ...viewport.events,
  },
  laterEvents: async () => (await import('./later-events')).events,
  subscriptions: {
    ...analysis.subscriptions,
    ...blockSelection.subscriptions,
    ...completion.subscriptions,
    ...decorations.subscriptions,
    ...deletions.subscriptions,
    ...document.subscriptions,
    ...elementPicker.subscriptions,
    ...focus.subscriptions,
    ...geometry.subscriptions,
    ...presence.subscriptions,
    ...sectionFocus.subscriptions,
    ...viewport.subscriptions,
  },
  effects: {
    ...content.effects,
    ...focus.effects,
    ...movedText.effects,
    ...paragraphMenu.effects,
    ...scrolling.effects,
  },
  interceptors: { 'rendered-paragraphs': mirrorRenderedParagraphs },
  start: (system) => {
    system.components.fields = new FieldRegistry(system)
    listenToCopies(system)
    prepareForPages(system)
  },
  beforeEvent: movedText.bringTyped,
  onDocOps: (system, ops, before) => {
    analysis.noteOps(system, ops)
    system.components.fields.documentChanged(ops)
    movedText.follow(system, ops, before)
    blockSelection.endTaps(system, ops)
  },
  afterEvent: (system) => {
    takenText.bringBack(system)
    system.components.fields.compare()
    analysis.follow(system)
    sectionFocus.endWhenLeft(system)
    elementPicker.closeWhenDone(system)
    blockSelection.endTaps(system)
  },
})
