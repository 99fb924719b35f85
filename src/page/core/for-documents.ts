import type { DocumentKind } from '#domain/document'
import type { Subscribe } from './types'

/** Which documents an entry of a table is for: scripts, unless it says so. */
export interface ForDocuments {
  for?: DocumentKind | 'all'
}

export const isForDocument = ({ for: wanted = 'script' }: ForDocuments, subscribe: Subscribe): boolean =>
  wanted === 'all' || wanted === (subscribe('document-kind') ?? 'script')

/** The entries of a table that belong to the open document; where none is open, to scripts. */
export const entriesHere = <K extends string, T extends ForDocuments>(
  table: Readonly<Partial<Record<K, T>>>,
  subscribe: Subscribe,
): [name: K, entry: T][] => (Object.entries(table) as [K, T][]).filter(([, entry]) => isForDocument(entry, subscribe))
