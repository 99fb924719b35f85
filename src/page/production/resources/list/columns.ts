/*
 * Defines the columns of the resource list, keyed by column name, each with a label, a width and a
 * way to get its text. The text function yields the plain value of a cell, and the optional shown
 * function turns that value into what people read. Strips and days are worked out for the given
 * board, whereas status and links come from the resource alone.
 */
import type { Id } from '#domain/ids'
import { availabilityStatus, type Entity } from '#domain/schedule'
import type { Subscribe, Translate } from '#page/core'
import type { ViewColumn } from '../../schedule'
import { useOf } from '../use'

type Resource = Entity<'production/resource'>

interface ResourceColumn extends ViewColumn {
  width: string
  /** Stands at the right, under its name. */
  isNumber?: true
  /** As people read it, where that is something else. */
  shown?: (translate: Translate, text: string) => string
  /**
   * Gets no translate function, so words that depend on the language belong in shown.
   */
  text: (subscribe: Subscribe, boardId: Id, resource: Resource) => string
}

/**
 * Keyed by the values availabilityStatus returns; the status column finds its wording here by that
 * value.
 */
export const statusNames = (translate: Translate) => ({
  unknown: translate('resources.unknown', 'Unknown'),
  always: translate('resources.always', 'Always'),
  dates: translate('resources.on-dates', 'On dates'),
})

/** What the list says of each resource behind its number and its name. */
export const resourceColumns: Readonly<Record<string, ResourceColumn>> = {
  strips: {
    label: (translate) => translate('resources.column-strips', 'Strips'),
    width: 'minmax(80px, 1fr)',
    text: (subscribe, boardId, { id }) => subscribe('strip-numbers', useOf(subscribe, boardId, id).stripIds).join(', '),
  },
  dayCount: {
    label: (translate) => translate('resources.column-days', 'Days'),
    width: '56px',
    isNumber: true,
    // A count of 0 becomes an empty string, so a resource without shoot days has a blank cell and
    // not a zero.
    text: (subscribe, boardId, { id }) => String(useOf(subscribe, boardId, id).dayIds.length || ''),
  },
  availabilityStatus: {
    label: (translate) => translate('resources.column-status', 'Status'),
    width: '84px',
    text: (_subscribe, _boardId, resource) => availabilityStatus(resource),
    // The cast only satisfies the type checker; at run time the text may be any of the three keys.
    shown: (translate, text) => statusNames(translate)[text as 'unknown'],
    optional: true,
  },
  availability: {
    label: (translate) => translate('resources.column-availability', 'Availability'),
    width: '92px',
    text: (subscribe, boardId, { id }) => subscribe('covered-dates', boardId, id),
    // Empty text means that no dates are covered, which is read as always available.
    shown: (translate, text) => text || translate('resources.always', 'Always'),
  },
  linkedCount: {
    label: (translate) => translate('resources.column-linked', 'Linked'),
    width: '60px',
    isNumber: true,
    text: (_subscribe, _boardId, { linkedResources = {} }) => String(Object.keys(linkedResources).length || ''),
  },
}
