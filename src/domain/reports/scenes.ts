import { type ElementFormat, formatSceneNumber } from '#domain/document'
import type { Id } from '#domain/ids'
import type { DocumentAnalysis } from '#domain/layout'
import { locationName } from './location-name'

export interface SceneRow {
  /** Of a series: in which script. */
  script?: string
  number: string
  heading: string
  /** Of which a page has 54. */
  lines: number
  location: string
  /** Who has a cue there, by their names. */
  characters: readonly string[]
}

/** What numbers of scenes look like in a script. */
export type NumberFormat = Pick<ElementFormat, 'numberStyle' | 'numbers'>

export const sceneIds = ({ idsByKind }: DocumentAnalysis): readonly Id[] => idsByKind['scene'] ?? []

export function sceneNumber({ sceneNumbers }: DocumentAnalysis, id: Id, format?: NumberFormat): string {
  const number = sceneNumbers[id]
  return number ? formatSceneNumber(number, format) : ''
}

/** All of a heading, however many lines it takes on the page. */
export const headingText = ({ paragraphs }: DocumentAnalysis, id: Id): string =>
  (paragraphs.get(id)?.lines ?? []).join('').trim().toUpperCase()

/** The scenes of a script in their order. */
export function sceneRows(analysis: DocumentAnalysis, format?: NumberFormat): SceneRow[] {
  const characters = new Map<Id, string[]>()
  for (const [name, { sceneIds }] of Object.entries(analysis.characters))
    for (const id of sceneIds) characters.set(id, [...(characters.get(id) ?? []), name.toUpperCase()])
  return sceneIds(analysis).map((id) => ({
    number: sceneNumber(analysis, id, format),
    heading: headingText(analysis, id),
    lines: analysis.nodes[id]?.lineUnits ?? 0,
    location: locationName(analysis.paragraphs.get(id)?.heading?.location ?? ''),
    characters: (characters.get(id) ?? []).sort((a, b) => a.localeCompare(b)),
  }))
}
