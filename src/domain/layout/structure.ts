import { assignSceneNumbers, type ElementKind, endsPart, listKinds, type Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import type { DocumentAnalysis, ParagraphAnalysis, StructureNode } from './analysis'
import { keepOld, keepOldValues } from './keep-old'
import type { LayoutFormat } from './layout-format'
import type { Place } from './page-flow'
import { linesPerPage } from './page-length'
import type { PageNote } from './page-notes'
import type { Row } from './row'

/** What a paragraph is by what came before it. */
export type Story = Pick<ParagraphAnalysis, 'beatId' | 'sceneId' | 'nodeId' | 'sceneCounter' | 'listNumber'>

type NodeOpening = Pick<StructureNode, 'id' | 'kind' | 'level'>

/** A node that has its place in the script, but not yet on the pages. */
interface Section extends NodeOpening {
  from: number
  to: number
  childIds: Id[]
}

type Lists = Pick<DocumentAnalysis, 'rootNodes' | 'beatIds' | 'idsByKind' | 'sceneNumbers' | 'checklist'>

/** The script read from the top, without its pages. */
export interface Structure extends Lists {
  stories: readonly Story[]
  sections: readonly Section[]
}

/** Whether a part of the script holds another one that opens in it, or ends there. */
function structureContains(open: Omit<NodeOpening, 'id'>, next: Omit<NodeOpening, 'id'>): boolean {
  if (next.kind === 'beat' || open.kind === 'scene') return false
  return open.kind === 'beat' || (next.kind === 'heading' && (open.level ?? 0) < (next.level ?? 0))
}

const nothingOpens: readonly NodeOpening[] = []

function openings({ paragraph: { id, kind }, headingLevel }: Row, beatId: Id | undefined): readonly NodeOpening[] {
  if (!beatId && kind !== 'scene' && !headingLevel) return nothingOpens
  const nodes: NodeOpening[] = beatId ? [{ id: beatId, kind: 'beat' }] : []
  if (kind === 'scene') nodes.push({ id, kind: 'scene' })
  else if (headingLevel) nodes.push({ id, kind: 'heading', level: headingLevel })
  return nodes
}

/** The heading that a beat brought along is no scene before somebody writes there: it takes no number from others. */
const isUnwritten = ({ kind, beatHeading, content, sceneNumber }: Paragraph): boolean =>
  beatHeading === true && kind === 'scene' && !sceneNumber && !content?.text.trim()

/** Whether two versions of a paragraph say the same about the structure of the script. */
export const sameInStructure = (a: Row, b: Row): boolean =>
  a === b ||
  (a.paragraph.id === b.paragraph.id &&
    a.paragraph.kind === b.paragraph.kind &&
    a.paragraph.beatId === b.paragraph.beatId &&
    a.paragraph.checked === b.paragraph.checked &&
    a.paragraph.listLevel === b.paragraph.listLevel &&
    a.paragraph.sceneNumber === b.paragraph.sceneNumber &&
    isUnwritten(a.paragraph) === isUnwritten(b.paragraph) &&
    a.headingLevel === b.headingLevel)

/** Counts the items of numbered lists, each level on its own. Any other text ends the list, unless it is a part of an item. */
function listCounter() {
  const counts: number[] = []
  return ({ kind, listLevel = 0 }: Paragraph): number | undefined => {
    if (kind !== 'list-numbered') {
      if (counts.length) counts.length = listKinds.has(kind) ? Math.min(counts.length, listLevel) : 0
      return undefined
    }
    counts.length = Math.min(counts.length, listLevel + 1)
    return (counts[listLevel] = (counts[listLevel] ?? 0) + 1)
  }
}

/** What stands before the items of numbered lists. */
export function listNumbers(paragraphs: readonly Paragraph[]): ReadonlyMap<Id, number> {
  const numberOf = listCounter()
  return new Map(
    paragraphs.flatMap((paragraph): [Id, number][] => {
      const number = numberOf(paragraph)
      return number === undefined ? [] : [[paragraph.id, number]]
    }),
  )
}

export function readStructure(rows: readonly Row[], format: LayoutFormat): Structure {
  const stories: Story[] = []
  const sections: Section[] = []
  const rootNodes: Id[] = []
  const beatIds: Id[] = []
  const idsByKind = new Map<string, Id[]>()
  /** Scenes, and whatever else was given a scene's number. */
  const numbered: Paragraph[] = []
  let sceneCounter = 0
  const checklist = { items: 0, checked: 0 }
  const open: Section[] = []
  const listNumber = listCounter()
  // Two writers may have given the same beat a place at once. The first one counts.
  const begun = new Set<Id>()
  // Paragraphs that stand in the same parts of the script share one object.
  let story: Story = {}
  /** What the beat begins with that is being told. */
  let beatStart: ElementKind | undefined

  rows.forEach((row, index) => {
    const { paragraph } = row
    const { id, kind } = paragraph
    const isScene = kind === 'scene'
    const begins = paragraph.beatId && !begun.has(paragraph.beatId) ? paragraph.beatId : undefined
    if (begins) {
      begun.add(begins)
      beatStart = kind
    } else if (beatStart && endsPart(beatStart, kind)) {
      for (const section of open.splice(0)) section.to = index
      beatStart = undefined
      story = {}
    }
    const opened = openings(row, begins)
    for (const node of opened) {
      while (open.length && !structureContains(open.at(-1)!, node)) open.pop()!.to = index
      const section = { ...node, from: index, to: rows.length, childIds: [] }
      ;(open.at(-1)?.childIds ?? rootNodes).push(node.id)
      open.push(section)
      sections.push(section)
    }
    if (isScene) sceneCounter += 1
    if ((isScene && !isUnwritten(paragraph)) || paragraph.sceneNumber) numbered.push(paragraph)
    if (opened.length)
      story = {
        beatId: begins ?? story.beatId,
        sceneId: isScene ? id : story.sceneId,
        nodeId: open.at(-1)?.id,
        sceneCounter: undefined,
        listNumber: undefined,
      }
    const { beatId, sceneId, nodeId } = story
    const number = listNumber(paragraph)
    stories.push(
      isScene || number
        ? { beatId, sceneId, nodeId, sceneCounter: isScene ? sceneCounter : undefined, listNumber: number }
        : story,
    )

    if (beatId) beatIds.push(beatId)
    if (!idsByKind.has(kind)) idsByKind.set(kind, [])
    idsByKind.get(kind)!.push(id)
    if (kind === 'list-check') {
      checklist.items += 1
      if (paragraph.checked) checklist.checked += 1
    }
  })

  const assigned = Object.fromEntries(
    numbered.flatMap(({ id, sceneNumber }) => (sceneNumber ? [[id, sceneNumber]] : [])),
  )
  return {
    stories,
    sections,
    rootNodes,
    beatIds,
    idsByKind: Object.fromEntries(idsByKind),
    checklist,
    sceneNumbers: { ...assigned, ...assignSceneNumbers(numbered, format.elements.scene?.numbers) },
  }
}

export const sameStory = (a: Story, b: Story): boolean =>
  a === b ||
  (a.beatId === b.beatId &&
    a.sceneId === b.sceneId &&
    a.nodeId === b.nodeId &&
    a.sceneCounter === b.sceneCounter &&
    a.listNumber === b.listNumber)

/**
 * How much paper lies before each paragraph, and before the end of the script. What stays empty at the foot of a page
 * belongs to what stands above it, but nobody has written what a new act or a locked page leaves empty.
 */
export function paperBefore(
  entries: readonly ParagraphAnalysis[],
  places: readonly Place[],
  pageLines: number,
): readonly number[] {
  let unwritten = 0
  return places.map(({ page, left }, index) => {
    const turn = entries[index]?.pageBreaks?.[0]
    const beginsPage = turn?.line === 0
    if (beginsPage && turn.isAsked) unwritten += left
    return (page + 1) * pageLines - (beginsPage ? 0 : left) - unwritten
  })
}

/** A length on pages of any size, as production counts it. */
export const standardLines = (lines: number, { page }: LayoutFormat): number => (lines * linesPerPage) / page.lines

/** The structure as it lies on the pages. Whatever says the same as in the earlier result is taken from there. */
export function measureStructure(
  structure: Structure,
  rows: readonly Row[],
  entries: readonly ParagraphAnalysis[],
  paper: readonly number[],
  format: LayoutFormat,
  old: DocumentAnalysis | undefined,
): Omit<DocumentAnalysis, 'paragraphs' | 'characters' | 'totals' | 'firstPage'> {
  const ids = rows.map(({ paragraph }) => paragraph.id)
  const nodes = structure.sections.map(({ from, to, ...section }): [Id, StructureNode] => [
    section.id,
    {
      ...section,
      paragraphIds: ids.slice(from, to),
      lineUnits: standardLines(paper[to]! - paper[from]!, format),
      page: entries[from]!.page,
    },
  ])
  const pageStarts = ids.slice(0, 1)
  entries.forEach(({ pageBreaks }, index) => {
    for (const { nextPage } of pageBreaks ?? []) pageStarts[nextPage] = ids[index]!
  })
  const pageNotes: Record<number, PageNote[]> = {}
  for (const { notes } of entries) for (const note of notes ?? []) (pageNotes[note.page] ??= []).push(note)
  const { rootNodes, beatIds, idsByKind, sceneNumbers, checklist } = structure
  return {
    nodes: keepOldValues(old?.nodes, Object.fromEntries(nodes)),
    rootNodes: keepOld(old?.rootNodes, rootNodes),
    beatIds: keepOld(old?.beatIds, beatIds),
    idsByKind: keepOldValues(old?.idsByKind, idsByKind),
    sceneNumbers: keepOldValues(old?.sceneNumbers, sceneNumbers),
    checklist: keepOld(old?.checklist, checklist),
    pageStarts: keepOld(old?.pageStarts, pageStarts),
    pageNotes: keepOldValues(old?.pageNotes, pageNotes),
    lastPage: Math.max(0, pageStarts.length - 1),
  }
}
