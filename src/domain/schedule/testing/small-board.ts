/*
 * Turns a line of row names into a schedule document with one board, and such a board back into a
 * line, so that a test can state both as text. `boardOf` gives the board the fixed id `board`, and
 * `rowsOf` looks for it under that id.
 */
import { type Document, newSchedule, type Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import { type Board, type Entities, type EntityKind, newEntity } from '../entities'

/**
 * Case counts here: "D1" is a day, but "d" is a strip.
 */
const kindOf = (id: Id): EntityKind =>
  id.startsWith('D') ? 'schedule/day' : id.startsWith('_') ? 'schedule/banner' : 'schedule/strip'

/** A board from its rows: "D1 a b _x D2 | c": days begin with D, banners with _, the inbox stands behind the line. */
export function boardOf(rows: string, fields: Readonly<Record<Id, object>> = {}): Document {
  // The bar has to be there even when the inbox is empty: without it `inbox` is undefined, and
  // spreading it below throws.
  const [days, inbox] = rows.split('|').map((part) => part.split(' ').filter(Boolean))
  // What the caller passes in `fields` is spread last, so it wins over the row's own values,
  // `sheetId` included.
  const make = (id: Id, kind: EntityKind, own: object = {}): Paragraph =>
    newEntity(kind, { ...own, ...fields[id] } as Entities[EntityKind], id)
  const rowsOf = [...days!, ...inbox!].map((id) => make(id, kindOf(id), { sheetId: 'scene' }))
  const entities = [
    ...rowsOf,
    make('scene', 'schedule/sheet', { heading: 'INT. HALL - DAY', sceneNumber: { number: 7 }, pageLines: 54 }),
    make('board', 'schedule/board', { title: { text: '' }, days, inbox, settings: { startDate: '2026-05-04' } }),
    make('hall', 'production/resource', { content: { text: 'Hall' }, category: 'set', tagType: 'tag/set' }),
    make('quay', 'production/resource', { content: { text: 'Quay' }, category: 'set', tagType: 'tag/set' }),
  ]
  return {
    ...newSchedule(),
    production: { boards: ['board'], sheets: ['scene'], resources: ['hall', 'quay'], scriptVersions: [] },
    paragraphs: Object.fromEntries(entities.map((entity) => [entity.id, entity])),
  }
}

/** The board as it lies there; what is new is called "new". */
export function rowsOf(document: Document, known: Document): string {
  const { days, inbox } = document.paragraphs['board'] as unknown as Board
  // If a strip was put behind `a` since `known`, "D1 a |" reads "D1 a new |".
  const names = (ids: readonly Id[]) =>
    ids.map((id) => (known.paragraphs[id] ? id : document.paragraphs[id]?.kind === 'schedule/day' ? 'DAY' : 'new'))
  return [...names(days), '|', ...names(inbox)].join(' ')
}
