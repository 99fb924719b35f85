import { type ElementDefinition, elementTables, proseElementTable, screenplayElementTable } from './element-tables'
import type { Edition, ElementFormat, ElementKind } from './types'

const kindsWhere = (table: Readonly<Record<string, ElementDefinition>>, test: (row: ElementDefinition) => unknown) =>
  Object.keys(table).filter((kind) => test(table[kind]!))

/** Kinds whose text is shown in capitals, whatever the writer typed. */
export const capsKinds: ReadonlySet<ElementKind> = new Set(kindsWhere(screenplayElementTable, (row) => row.format.caps))
export const listKinds: ReadonlySet<ElementKind> = new Set(kindsWhere(proseElementTable, (row) => row.list))
export const headingKinds: readonly ElementKind[] = kindsWhere(proseElementTable, (row) => row.heading)

/** Whether a paragraph is a heading that ends the part of a book which begins with another paragraph. Scenes have none. */
export const endsPart = (begins: ElementKind, next: ElementKind): boolean =>
  begins !== 'scene' &&
  headingKinds.includes(next) &&
  (!headingKinds.includes(begins) || headingKinds.indexOf(next) <= headingKinds.indexOf(begins))

/** What the document keeps of a cue and what is said under it. */
export const speechKinds: ReadonlySet<ElementKind> = new Set(['parens', 'dialogue'])

const screenplayKinds = ['scene', 'action', 'character', 'parens', 'dialogue', 'shot', 'transition']

/** The kinds that a document offers, by its elements template. */
export const elementSets = {
  film: screenplayKinds,
  television: [...screenplayKinds, 'start-act', 'end-act'],
  advert: ['scene', 'advert'],
  general: [
    'general',
    'heading-1',
    'heading-2',
    'heading-3',
    'heading-4',
    'list',
    'list-numbered',
    'list-check',
    'quote',
    'image',
  ],
} satisfies Record<string, readonly ElementKind[]>

export interface ElementEntry {
  kind: ElementKind
  label?: string
  shortLabel?: string
  digit?: number
  letter?: string
}

/** The kinds as entries of a menu. A kind without a row, such as a writer's own, has no label here. */
export const elementList = (kinds: readonly ElementKind[]): ElementEntry[] =>
  kinds.map((kind) => {
    const row = elementTables[kind]
    return {
      kind,
      ...(row && { label: row.label }),
      ...(row?.shortLabel && { shortLabel: row.shortLabel }),
      ...row?.shortcut,
    }
  })

type KindsByKey = Readonly<Record<string, ElementKind>>

/** Which key chooses which of the kinds that a document offers; a writer's own choices go over the built-in ones. */
export function elementShortcuts(
  kinds: readonly ElementKind[] = elementSets.television,
  own: ElementKeys = {},
): {
  digits: KindsByKey
  letters: KindsByKey
} {
  const entries = elementList(kinds)
  const keysOf = (key: 'digit' | 'letter') =>
    Object.fromEntries(entries.flatMap((entry) => (entry[key] === undefined ? [] : [[entry[key], entry.kind]])))
  return {
    digits: { ...keysOf('digit'), ...own.digits },
    letters: { ...keysOf('letter'), ...own.letters },
  }
}

/** A writer's own choices of keys; a key without a kind chooses nothing. */
export interface ElementKeys {
  digits?: KindsByKey
  letters?: KindsByKey
}

/** All that the open document offers: built-in kinds, then the writer's own, each with the keys that choose it now. */
export function documentElements(
  kinds: readonly ElementKind[],
  custom: Readonly<Record<string, ElementFormat>> = {},
  own: ElementKeys = {},
): ElementEntry[] {
  const { digits, letters } = elementShortcuts(kinds, own)
  const keyOf = (keys: KindsByKey, kind: ElementKind) => Object.keys(keys).find((key) => keys[key] === kind)
  const entries = [
    ...elementList(kinds).map(({ kind, label, shortLabel }) => ({ kind, label, shortLabel })),
    ...Object.entries(custom).map(([kind, { label }]) => ({ kind, label, shortLabel: undefined })),
  ]
  return entries.map(({ kind, label, shortLabel }) => {
    const digit = keyOf(digits, kind)
    const letter = keyOf(letters, kind)
    return {
      kind,
      ...(label && { label }),
      ...(shortLabel && { shortLabel }),
      ...(digit !== undefined && { digit: Number(digit) }),
      ...(letter !== undefined && { letter }),
    }
  })
}

/** The kind that Enter starts after each kind, unless the writer chose another. */
const nextElementTable: KindsByKey = {
  scene: 'action',
  action: 'action',
  character: 'dialogue',
  parens: 'dialogue',
  dialogue: 'character',
  dual: 'action',
  shot: 'action',
  transition: 'scene',
  'start-act': 'scene',
  'end-act': 'start-act',
  advert: 'advert',
  general: 'general',
  'heading-1': 'general',
  'heading-2': 'general',
  'heading-3': 'general',
  'heading-4': 'general',
  title: 'general',
  quote: 'general',
  image: 'general',
  list: 'list',
  'list-numbered': 'list-numbered',
  'list-check': 'list-check',
}

/** What Enter starts after a paragraph of this kind. `choices` are the writer's own, for the open document. */
export function nextElement(kind: ElementKind, edition: Edition, choices: KindsByKey = {}): ElementKind {
  const fallback = edition === 'quorvel' ? 'general' : 'action'
  const next = choices[kind] ?? nextElementTable[kind] ?? fallback
  // An image stands in both editions, but text that follows one in a screenplay is action.
  return next === 'general' ? fallback : next
}
