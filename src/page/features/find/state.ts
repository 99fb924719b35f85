import type { Edition } from '#domain/document'
import { type AppDb, entriesHere, type Subscribe, type System, set } from '#page/core'
import type { FindSection, FindState, FoundMatch } from './types'

const closed: FindState = {
  open: false,
  text: '',
  replacement: '',
  options: {},
  withoutKinds: [],
  active: 0,
  replaced: [],
  replacements: 0,
  steps: 0,
}

export const stateOf = ({ ui }: Pick<AppDb, 'ui'>): FindState => ui.findReplace ?? closed

export const update = (db: AppDb, changes: Partial<FindState>) =>
  set(['ui', 'findReplace'], { ...stateOf(db), ...changes })

const none: readonly FoundMatch[] = []

/** The matches that are listed, and that one steps through. */
export const listedMatches = ({ found, filter }: Pick<FindState, 'found' | 'filter'>): readonly FoundMatch[] => {
  const matches = found?.matches ?? none
  return filter === undefined ? matches : matches.filter(({ section }) => section === filter)
}

export const currentMatch = (state: FindState): FoundMatch | undefined => listedMatches(state)[state.active]

type Place = Pick<FoundMatch, 'id' | 'field' | 'offset'>

export const isSameMatch = (a: Place | undefined, b: Place | undefined): boolean =>
  a !== undefined && a.id === b?.id && a.field === b.field && a.offset === b.offset

/** What an edition lets one search, in the order of the list. */
export const offeredSections = (
  registry: System['registry'],
  read: Subscribe,
  edition: Edition,
): readonly (readonly [name: string, section: FindSection])[] =>
  entriesHere(registry('findSections'), read).filter(([, { editions }]) => editions?.includes(edition) ?? true)
