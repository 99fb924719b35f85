/*
 * Puts the notes feature together and registers it: events, subscriptions, views, commands and the
 * hooks through which other features reach a note. Links, navigation and the side panel's closing
 * lead to 'open-note'. Two hooks watch the document itself. The interceptor adds operations for
 * titles to an edit's effects, and onDocOps looks at the operations to notice a note that was
 * taken away or references that have to be counted again.
 */
import type { Attributes, Paragraph } from '#domain/document'
import { keepTitlesOps } from '#domain/notes'
import { type ParagraphOp, takesAway } from '#domain/operations'
import { at, defineFeature, event, type Interceptor, localOps, type Subscribe } from '#page/core'
import { lazyPart } from '#page/kit'
import { commands } from './commands'
import { events } from './events'
import { findSection } from './find-section'
import { paletteFind } from './palette-find'
import * as researchView from './research-view'
import { subscriptions } from './subscriptions'
import { BeatNote } from './views/beat-note'
import { CiteTool } from './views/cite-tool'
import { NotePanel } from './views/note-panel'
import { TurnIntoTool } from './views/selection-menu'
import './source-types'
import './types'

/**
 * These views are fetched by a dynamic import, so their code isn't loaded along with this module.
 */
const NotesPanel = lazyPart(async () => (await import('./views/notes-panel')).NotesPanel)
const SourceDialog = lazyPart(async () => (await import('./views/source-dialog')).SourceDialog)
const CiteDialog = lazyPart(async () => (await import('./views/cite-dialog')).CiteDialog)
const BesideNote = lazyPart(async () => (await import('./views/beside-note')).BesideNote)
const CitationDrop = lazyPart(async () => (await import('./views/citation-drop')).CitationDrop)

/**
 * Citing is offered only in the prose edition, and only to those who can edit.
 */
const inProse = (subscribe: Subscribe) => subscribe('prose-edition?') && subscribe('can-edit-topic?')

/** A footnote's number brings along what the footnote cites. */
const leads = (attrs: Attributes | undefined) => attrs?.['paragraph-link'] ?? attrs?.citation ?? attrs?.footnote

/**
 * A note counts by its kind, even if it is empty. Other paragraphs count through their fields or
 * through a linking range in content or title; one plain paragraph among many doesn't matter, one
 * with a link does.
 */
const hasLinks = ({ kind, references, sourceId, content, title }: Paragraph) =>
  kind === 'document/note' ||
  references !== undefined ||
  sourceId !== undefined ||
  [content, title].some((text) => text?.ranges?.some(({ attrs }) => leads(attrs)))

/** Whether an edit can change what points to notes. Most of what is typed can't. */
function concernsLinks([kind, params]: ParagraphOp): boolean {
  // There is no default, so under strict type checks a new kind of operation has to be given its
  // case here.
  switch (kind) {
    case 'insert-paragraphs-after':
    case 'remove-paragraphs-after':
      return params.paragraphs.some(hasLinks)
    case 'change-content':
      // Both sides count: attrs shows a link that is put on, and "was" one that is taken off.
      // Plain typing has neither and causes no recount.
      return params.textOps.some((op) => leads(op.attrs) || ('was' in op && leads(op.was)))
    case 'split':
    case 'merge':
      // The second paragraph is the one that a split brings in and a merge takes away.
      return hasLinks(params.secondParagraph)
    case 'set-fields':
      // Tests how the name begins, so a longer field name that starts with one of these counts as
      // well.
      return Object.keys(params.new).some((field) => /^(references|sourceId|content)/.test(field))
    case 'paragraphs/move':
      return true
  }
}

/** What is taken back needs no help: it brings back what the note was called by. */
const keepTitles: Interceptor = ({ db }, effects) => {
  const ops = localOps(effects).filter(([, { noUndo }]) => !noUndo)
  // Worked out from the state together with the operations on their way.
  const titles = keepTitlesOps(db, ops)
  // The title operations go behind the edit's own and travel in the same effects. Without any, the
  // very same object is returned.
  return titles.length > 0 ? { ...effects, docOps: [...(effects.docOps ?? []), ...titles] } : effects
}

/** What writers know about their story, beside it. */
export const notes = defineFeature({
  name: 'notes',
  events: { ...events, ...researchView.events },
  // Handlers for selections and sources come with their own import, so their events are answered
  // from a module loaded separately.
  laterEvents: async () => (await import('./later-events')).events,
  interceptors: { 'note-titles': keepTitles },
  subscriptions: { ...subscriptions, ...researchView.subscriptions },
  sidebarTabs: {
    notes: {
      side: 'left',
      label: 'Notes',
      order: 40,
      panel: NotesPanel,
      phone: { icon: 'phosphor/notebook', order: 25 },
    },
  },
  sidePanels: { notes: { view: NotePanel, closed: event('open-note', {}), inTab: true } },
  modals: { source: SourceDialog, cite: CiteDialog },
  workspaceParts: {
    cite: { place: 'text-tools', order: 16, view: CiteTool, when: inProse },
    'citation-drop': { place: 'page-tools', order: 92, view: CitationDrop, when: inProse },
    'beside-note': {
      place: 'center',
      order: 30,
      view: BesideNote,
      // Both have to hold: the research view, and something to show beside the note.
      when: (subscribe) => subscribe('secondary-note-open?') && subscribe('beside-note-id') !== undefined,
    },
    'turn-into': {
      place: 'text-tools',
      order: 25,
      view: TurnIntoTool,
      // Offered for a selection in the document only, not while the focus is in a note.
      when: (subscribe) => subscribe('can-edit-topic?') && subscribe('focus-state')?.place === 'document',
    },
  },
  marginSigns: { 'beat-note': { side: 'left', order: 20, view: BeatNote } },
  linkTargets: { 'document/note': (noteId) => event('open-note', { noteId }) },
  findSections: { notes: findSection },
  paletteFinds: { notes: paletteFind },
  commandContexts: {
    'note-open': (read) => read('open-note-id') !== undefined,
    'notes-list-open': (read) => read('left-sidebar')?.tab === 'notes',
  },
  commands: { notes: commands },
  navigationTargets: { noteId: (noteId) => event('open-note', { noteId, keepKeyboard: true }) },
  pathWatchers: { 'notes-view': { paths: [at('ui', 'values', 'workspace-view')], event: event('follow-view') } },
  draftLoaded: {
    notes: { event: event('open-readme') },
    'notes-view': { event: event('follow-view') },
  },
  // Runs over a whole batch of operations and sends each event at most once, however many of them
  // match.
  onDocOps: (system, ops) => {
    // May report too much without harm, since the handler checks the order again before it closes
    // anything.
    if (ops.some((op) => takesAway(op, system.db.ui.openNote))) system.dispatch(event('note-taken-away'))
    // Without notes nothing can be referred to, so the cheap check for them comes before the look
    // at each operation.
    if (system.db.document?.notes?.length && ops.some(concernsLinks)) system.dispatch(event('count-note-references'))
  },
})
