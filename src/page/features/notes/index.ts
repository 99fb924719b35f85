import type { Paragraph } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { defineFeature } from '#page/core'
import { lazyPart } from '#page/kit'
import { commands } from './commands'
import * as develop from './develop'
import { events } from './events'
import { findSection } from './find-section'
import { paletteFind } from './palette-find'
import * as selection from './selection'
import { subscriptions } from './subscriptions'
import { NotePanel } from './views/note-panel'
import { TurnIntoTool } from './views/selection-menu'
import './types'

const NotesPanel = lazyPart(async () => (await import('./views/notes-panel')).NotesPanel)

const hasLinks = ({ kind, references, content, title }: Paragraph) =>
  kind === 'document/note' ||
  references !== undefined ||
  [content, title].some((text) => text?.ranges?.some(({ attrs }) => attrs['paragraph-link']))

/** Whether an edit can change what points to notes. Most of what is typed can't. */
function concernsLinks([kind, params]: ParagraphOp): boolean {
  switch (kind) {
    case 'insert-paragraphs-after':
    case 'remove-paragraphs-after':
      return params.paragraphs.some(hasLinks)
    case 'change-content':
      return params.textOps.some((op) => op.attrs?.['paragraph-link'] || ('was' in op && op.was?.['paragraph-link']))
    case 'split':
    case 'merge':
      return hasLinks(params.secondParagraph)
    default:
      return true
  }
}

/** What writers know about their story, beside it. */
export const notes = defineFeature({
  name: 'notes',
  events: { ...events, ...selection.events, ...develop.events },
  subscriptions: { ...subscriptions, ...develop.subscriptions },
  sidebarTabs: {
    notes: {
      side: 'left',
      label: 'Notes',
      order: 40,
      panel: NotesPanel,
      phone: { icon: 'phosphor/note', order: 25 },
    },
  },
  sidePanels: { notes: { view: NotePanel, closed: ['open-note', {}], inTab: true } },
  workspaceParts: {
    'turn-into': {
      place: 'text-tools',
      order: 25,
      view: TurnIntoTool,
      when: (subscribe) => subscribe('can-edit-topic?') && subscribe('focus-state')?.place === 'document',
    },
  },
  linkTargets: { 'document/note': (noteId) => ['open-note', { noteId }] },
  findSections: { notes: findSection },
  paletteFinds: { notes: paletteFind },
  commandContexts: {
    'note-open': (read) => read('open-note-id') !== undefined,
    'notes-list-open': (read) => read('left-sidebar')?.tab === 'notes',
  },
  commands: { notes: commands },
  navigationTargets: { noteId: (noteId) => ['open-note', { noteId, keepKeyboard: true }] },
  pathWatchers: { 'notes-view': { paths: [['ui', 'values', 'workspace-view']], event: ['follow-view'] } },
  draftLoaded: { notes: ['open-readme'], 'notes-view': ['follow-view'], 'note-references': ['count-note-references'] },
  onDocOps: (system, ops) => {
    if (system.db.document?.notes?.length && ops.some(concernsLinks)) system.dispatch(['count-note-references'])
  },
})
