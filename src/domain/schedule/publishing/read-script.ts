import {
  breakdownOf,
  type NamedCategories,
  nameKeyOf,
  type Tagging,
  taggingById,
  taggingsOrder,
} from '#domain/breakdown'
import {
  buildDocumentFormat,
  type Document,
  descendantIds,
  type Edition,
  type Links,
  orderIds,
  type Paragraph,
  paragraphPlainText,
  paragraphsOfOrder,
  type SceneNumber,
  wholePlainText,
} from '#domain/document'
import { omittedScene } from '#domain/edits'
import { type Id, idMadeOf } from '#domain/ids'
import { type DocumentAnalysis, paginate } from '#domain/layout'
import { respellings } from './respelled'

/** A scene as the script has it. */
export interface PublishedScene {
  id: Id
  number?: SceneNumber
  heading: string
  pageLines: number
  /** Made of its words: the same as long as they are. An omitted scene has none. */
  words?: Id
  /** Made of how many lines each of its paragraphs takes. */
  shape?: Id
  omitted?: true
  taggingIds?: Links
  /** What its heading names. */
  setTagging?: Id
  scriptDay?: string
  synopsis?: string
}

/** Something that the script needs. */
export interface PublishedElement {
  name: string
  category: Id
  /** Its tagging, then those that were merged into it. */
  taggingIds: readonly Id[]
  /** What all of these were called before, as `entityNameKey` writes it. */
  formerKeys: readonly string[]
  /** What it was called in the version before, but isn't any more. */
  freeKeys: readonly string[]
  /** The tagging that its cues had in the version before, when they were spelled otherwise. */
  respelledId?: Id
  sceneCount: number
}

export interface PublishedScript {
  scenes: readonly PublishedScene[]
  /** In the order of the script. */
  elements: readonly PublishedElement[]
}

const wordsOf = (paragraph: Paragraph) => `${paragraph.kind} ${wholePlainText(paragraph)}`

const shapeOf = ({ id, kind }: Paragraph, laidOut: DocumentAnalysis['paragraphs']) =>
  `${kind} ${laidOut.get(id)?.lineUnits ?? 0}`

/** The heading that an omitted scene has where it waits; the line in its place is another paragraph. */
function ownHeading(document: Document, heading: Paragraph): Paragraph {
  const item = omittedScene({ document }, heading)
  const inside = item ? [...descendantIds({ document }, item.id)] : []
  return inside.map((id) => document.paragraphs[id]).find((paragraph) => paragraph?.kind === 'scene') ?? heading
}

const allKeysOf = (tagging: Tagging) => [nameKeyOf(tagging), ...Object.keys(tagging.nameKeys ?? {})]

/** All that a schedule wants to know of a script. `published`: the version that it had before. */
export function readScript(
  document: Document,
  edition: Edition,
  categories: NamedCategories,
  published?: Document,
): PublishedScript {
  const { nodes, sceneNumbers, paragraphs } = paginate(document, buildDocumentFormat(edition, document))
  const { places, scenes } = breakdownOf(document, categories)
  const merged = new Map<Id, Tagging[]>()
  for (const id of orderIds({ document }, taggingsOrder)) {
    const standsFor = taggingById(document, id)?.id
    const own = document.paragraphs[id] as Paragraph & Tagging
    if (standsFor !== undefined && standsFor !== id) merged.set(standsFor, [...(merged.get(standsFor) ?? []), own])
  }
  // A heading without a number waits for its beat to be written.
  const headings = paragraphsOfOrder({ document }).filter(
    ({ id, kind, sceneNumber, omitted }) => kind === 'scene' && (omitted || sceneNumber || sceneNumbers[id]),
  )
  const inOrder = new Set([...scenes.values()].flatMap(({ taggingIds }) => taggingIds))
  const taggings = [...inOrder].flatMap((id) => taggingById(document, id) ?? [])
  // Those that nobody has made one with what they are called now.
  const respelledIds = new Map(
    (published ? respellings(published, document, categories) : []).flatMap(({ acceptedId, taggingId }) =>
      acceptedId === undefined || inOrder.has(taggingId) ? [] : [[acceptedId, taggingId]],
    ),
  )
  return {
    scenes: headings.map((heading) => {
      const { id, scriptDay, synopsis } = heading
      const number = heading.sceneNumber ?? sceneNumbers[id]
      if (heading.omitted) {
        const own = ownHeading(document, heading)
        return { id: own.id, number, heading: paragraphPlainText(own), pageLines: 0, omitted: true }
      }
      return {
        id,
        number,
        heading: paragraphPlainText(heading),
        scriptDay,
        synopsis,
        pageLines: Math.max(1, Math.round(nodes[id]?.lineUnits ?? 0)),
        words: idMadeOf(...(nodes[id]?.paragraphIds ?? []).map((each) => wordsOf(document.paragraphs[each]!))),
        shape: idMadeOf(
          ...(nodes[id]?.paragraphIds ?? []).map((each) => shapeOf(document.paragraphs[each]!, paragraphs)),
        ),
        setTagging: scenes.get(id)?.setId,
        taggingIds: Object.fromEntries((scenes.get(id)?.taggingIds ?? []).map((taggingId) => [taggingId, true])),
      }
    }),
    elements: taggings.map((tagging) => {
      const { id, content, category, nameKeys = {} } = tagging
      const others = merged.get(id) ?? []
      const earlier = [tagging, ...others].flatMap((each) => published?.paragraphs[each.id] ?? [])
      const keys = new Set([tagging, ...others].flatMap(allKeysOf))
      return {
        name: content.text.trim(),
        category,
        taggingIds: [id, ...others.map((other) => other.id)],
        respelledId: respelledIds.get(id),
        formerKeys: [...Object.keys(nameKeys), ...others.flatMap(allKeysOf)],
        freeKeys: earlier.flatMap((each) => allKeysOf(each as Paragraph & Tagging)).filter((key) => !keys.has(key)),
        sceneCount: places.get(id)?.sceneIds.length ?? 0,
      }
    }),
  }
}
