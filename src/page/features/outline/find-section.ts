/*
 * Tells the search which lists of the outline it can look through and what opens for a match. One
 * section covers the beats alone; the other is built on it and adds storylines, characters and
 * locations.
 */
import { beatOrder, elementOrder, kindOfElement } from '#domain/outline'
import { event } from '#page/core'
import type { FindSection } from '../find'
import { isOnBoard } from './view'

const beats: FindSection = {
  label: 'Beats',
  icon: 'phosphor/kanban',
  order: 20,
  editions: ['quorvel'],
  parts: (_db, translate) => [{ id: '', title: translate('find.beats', 'Beats'), orderPath: beatOrder }],
  isInView: (read) => isOnBoard(read('workspace-view')),
  show: ({ id: beatId }) => [event('open-beat-panel', { beatId })],
}

/** Scripts tell of people, places and storylines beside the beats. */
const board: FindSection = {
  ...beats,
  label: 'Board',
  editions: ['velmorapro'],
  parts: (db, translate) => [
    ...beats.parts(db, translate),
    { id: 'storylines', title: translate('find.storylines', 'Storylines'), orderPath: elementOrder('storylines') },
    { id: 'characters', title: translate('find.characters', 'Characters'), orderPath: elementOrder('characters') },
    { id: 'locations', title: translate('find.locations', 'Locations'), orderPath: elementOrder('locations') },
  ],
  // The match itself decides, not the part it was found in: a story element opens by its id, and
  // the rest is handed to the section for beats.
  show: (match, part, context) =>
    kindOfElement(match) ? [event('open-story-element', { elementId: match.id })] : beats.show(match, part, context),
}

export const findSections = { beats, board }
