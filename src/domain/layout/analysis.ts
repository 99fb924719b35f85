import type { CueParts, SceneHeadingParts, SceneNumber } from '#domain/document'
import type { Id } from '#domain/ids'
import type { IdTable } from './id-table'
import type { PageNote } from './page-notes'

/** The end of a page before or inside a paragraph. */
export interface PageBreak {
  paragraphId: Id
  /** Place of the page's last character in the paragraph's text; 0: the page ends before the paragraph. */
  splitOffset: number
  /** The paragraph's first line after the break. */
  line: number
  /** What stays empty at the foot of the page, in lines. */
  linesLeft: number
  /** The page would have held more: a new one was asked for. */
  isAsked?: true
  /** Pages are counted from 0; their numbers are what is printed on them. */
  page: number
  nextPage: number
  pageNumber: SceneNumber
  nextPageNumber: SceneNumber
  /** Whose speech goes on: the page ends with (MORE), the next one begins with the cue again. In lower case. */
  speaker?: string
  /** Heading of the scene that goes on. */
  sceneMarker?: Id
}

/** What a paragraph is in the script, and where on its pages. */
export interface ParagraphAnalysis {
  lines: readonly string[]
  /** The lines as reports count them: tall ones weigh more, a picture weighs as much as it is high. */
  lineUnits: number
  /** Where its first line stands, counted from 0. */
  page: number
  /** All pages that it stands on. */
  pages: readonly number[]
  pageBreaks?: readonly PageBreak[]
  /** Footnotes that it is the first to refer to, as they stand on the pages. */
  notes?: readonly PageNote[]
  /** Who spoke last in the scene, in lower case. */
  speaker?: string
  /** Of a cue. */
  cue?: CueParts
  /** The cue takes up again what the same character was saying: it is marked (CONT'D). */
  continuing?: true
  /** Of a scene heading. */
  heading?: SceneHeadingParts
  beatId?: Id
  sceneId?: Id
  /** The innermost part of the script that holds it. */
  nodeId?: Id
  /** Of a scene heading: how many there are up to here. */
  sceneCounter?: number
  listNumber?: number
}

/** A part of the script: a beat's section, a scene, or a heading with all that stands under it. */
export interface StructureNode {
  id: Id
  kind: 'beat' | 'heading' | 'scene'
  /** Of a heading. */
  level?: number
  paragraphIds: readonly Id[]
  childIds: readonly Id[]
  /** The paper that it takes, blank lines included, in lines of which a page has 54 whatever its size. */
  lineUnits: number
  /** Where it starts. */
  page: number
}

export interface CharacterAnalysis {
  sceneIds: readonly Id[]
  /** Lines of dialogue. */
  lines: number
  /** How often the name stands above a speech of its own. */
  cues: number
}

/** The document as pages, and all that falls out of reading it once from the top. Never changed in place. */
export interface DocumentAnalysis {
  paragraphs: IdTable<ParagraphAnalysis>
  /** The paragraph that each page begins with, or in. */
  pageStarts: readonly Id[]
  nodes: Readonly<Record<Id, StructureNode>>
  rootNodes: readonly Id[]
  /** The beat of every paragraph that lies in one. */
  beatIds: readonly Id[]
  idsByKind: Readonly<Record<string, readonly Id[]>>
  /** Who speaks, by the name in the cues in lower case. */
  characters: Readonly<Record<string, CharacterAnalysis>>
  /** Numbers of all scenes: those that were assigned, and what the others would get. */
  sceneNumbers: Readonly<Record<Id, SceneNumber>>
  checklist: { items: number; checked: number }
  /** `lineUnits`: the paper that the script takes, which is that of all its parts together. */
  totals: { textLength: number; lineUnits: number }
  /** By page: its footnotes, in their order. */
  pageNotes: Readonly<Record<number, readonly PageNote[]>>
  /** The number of the first page, which is another one where pages before it are gone. */
  firstPage: SceneNumber
  /** One less than there are pages. */
  lastPage: number
}
