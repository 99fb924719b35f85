import { cueParts, type Document, type Paragraph, paragraphPlainText, paragraphsOfOrder } from '#domain/document'
import { markedKind } from './change-groups'

/** What a production office wants to know of a revision. */
export interface RevisionSummary {
  deletedSluglines: readonly string[]
  revisedCharacters: readonly string[]
  revisedScenes: readonly string[]
}

/** Read from a document whose changes are marked, deletions among them. `nameOf`: how people call a scene. */
export function revisionSummary(
  marked: Document,
  nameOf: (scene: Paragraph) => string = paragraphPlainText,
): RevisionSummary {
  const deletedSluglines: string[] = []
  const [characters, scenes] = [new Set<string>(), new Set<string>()]
  let [scene, speaker] = ['', '']
  for (const paragraph of paragraphsOfOrder({ document: marked })) {
    const { kind, del } = paragraph
    if (kind === 'scene') {
      if (del) deletedSluglines.push(nameOf(paragraph))
      else scene = nameOf(paragraph)
    } else if (kind === 'character') speaker = (cueParts(paragraphPlainText(paragraph)).name ?? '').toUpperCase()
    if (!markedKind(paragraph) && !paragraph.deletionFollows) continue
    if (scene && !(kind === 'scene' && del)) scenes.add(scene)
    if (kind === 'dialogue' && speaker) characters.add(speaker)
  }
  return { deletedSluglines, revisedCharacters: [...characters], revisedScenes: [...scenes] }
}

/** The same in words; nothing where there is nothing to say. */
export function revisionSummaryText(summary: RevisionSummary): string | undefined {
  const { deletedSluglines, revisedCharacters, revisedScenes } = summary
  const list = (heading: string, items: readonly string[]) =>
    items.length > 0 ? [`${heading}\n\n${items.map((item) => `- ${item}`).join('\n')}`] : []
  const paragraphs = [
    ...list('The following sluglines were deleted:', deletedSluglines),
    ...list("The following characters' dialogue was revised:", revisedCharacters),
    ...list('The following scenes were revised:', revisedScenes),
  ]
  return paragraphs.length > 0 ? paragraphs.join('\n\n') : undefined
}
