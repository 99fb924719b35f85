/*
 * Works out the operations that make a thing another one in chosen scenes, without applying them.
 * One walk through the script gathers the words to mark anew, a second through the tagging records
 * gathers their links to those scenes, and the new tagging takes over both.
 */
import { type Document, orderIds, paragraphsOfOrder } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { covers, marksAndNames, type Occurrence } from './breakdown'
import { insert, link, mark } from './steps'
import { entityNameKey, newTagging, type Tagging, taggingById, taggingsByName, taggingsOrder } from './taggings'

interface SceneSplit {
  /** All that count as one thing. */
  taggingIds: readonly Id[]
  sceneIds: readonly Id[]
  name: string
}

/**
 * In some scenes a thing is another one from now on: its words there are marked as that one's, and so are the cues and
 * headings that name it. Nothing when none of these scenes has it.
 */
export function splitScenesOps(
  document: Document,
  { taggingIds, sceneIds, name }: SceneSplit,
): { taggingId: Id; ops: ParagraphOp[] } | undefined {
  const split = taggingIds.flatMap((id) => taggingById(document, id) ?? [])
  const ids = new Set(split.map(({ id }) => id))
  const byName = taggingsByName(document)
  // The first one gives the new tagging its category, and names are looked up in that category
  // alone.
  const [first] = split
  if (!first) return undefined

  const scenes = new Set(sceneIds)
  const words: Occurrence[] = []
  let isMeant = false
  for (const paragraph of paragraphsOfOrder({ document })) {
    // A scene decides for all paragraphs up to the next one, so what stands before the first scene
    // or in an omitted one keeps its marks.
    if (paragraph.kind === 'scene') isMeant = !paragraph.omitted && scenes.has(paragraph.id)
    if (!isMeant) continue
    const { marks, names } = marksAndNames(paragraph)
    const marked = marks.filter(({ taggingId }) => ids.has(taggingById(document, taggingId)?.id ?? ''))
    const own = marked.map(({ occurrence }) => occurrence)
    // A name under a mark is left out: this thing's own marks are in `own` already, and another
    // thing's mark goes before the name.
    const named = names.filter(
      ({ name: text, occurrence }) =>
        ids.has(byName.get(entityNameKey(first.category, text))?.id ?? '') &&
        !marks.some((each) => covers(each.occurrence, occurrence)),
    )
    words.push(...own, ...named.map(({ occurrence }) => occurrence))
  }
  // Merged records keep their own links, so each link is noted with the record that holds it: if
  // `a` counts as `b` and has `s1`, it is `a` that loses `s1`.
  const whole = orderIds({ document }, taggingsOrder).flatMap((id) => {
    const { sceneIds: linked = {} } = document.paragraphs[id] as Partial<Tagging>
    return ids.has(taggingById(document, id)?.id ?? '')
      ? sceneIds.flatMap((sceneId) => (linked[sceneId] ? [[id, sceneId, linked[sceneId]] as const] : []))
      : []
  })
  if (words.length === 0 && whole.length === 0) return undefined

  const tagging = newTagging(name, {
    category: first.category,
    ...(whole.length > 0 && { sceneIds: Object.fromEntries(whole.map(([, sceneId, how]) => [sceneId, how])) }),
  })
  return {
    taggingId: tagging.id,
    ops: [
      ...insert(document, [tagging]),
      ...mark(words, tagging.id),
      ...whole.map(([id, sceneId]) => link(id, 'sceneIds', sceneId, false)),
    ],
  }
}
