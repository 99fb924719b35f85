/*
 * Asks a model what one scene needs or what happens in it, and checks the answer before passing it
 * on. Tagging is a piece of a run: an answer that can't be read as a list gives undefined, and the
 * run then asks once more. A synopsis has no such second try; a poor one throws.
 */
import { type Section, sectionsOf } from '#domain/assistant'
import { begunOps, type FoundThing, tagFoundOps } from '#domain/breakdown'
import { type Document, richTextOf, richtextKeys } from '#domain/document'
import { markdownInlineToRichText } from '#domain/exchange'
import type { Id, ProjectSettings } from '#protocol'
import { type Ask, OtherAnswer } from './models'
import { asData, askedBy, prompt, shown, system } from './prompts'
import type { Piece } from './runs'
import { addsMarkup, hasPreface, isRefusal } from './soundness'

type Category = ProjectSettings['production']['tags'][string]

/** A scene as it is written, without any marks: what is found there must be found again. */
export const sceneText = ({ paragraphs }: Document, { ids }: Pick<Section, 'ids'>): string =>
  ids
    .flatMap((id) => paragraphs[id] ?? [])
    .flatMap((paragraph) => richtextKeys(paragraph).map((field) => richTextOf(paragraph, field)?.text ?? ''))
    .filter((text) => text.trim())
    .join('\n')

const nothingFound = '__NONE__'
const line = /^([^:|]+)[:|](.+)$/

/** One thing in each line, behind its category. Nothing: this is no such list. */
function thingsIn(answer: string, categories: readonly Category[]): FoundThing[] | undefined {
  const byLabel = new Map(categories.map(({ id, label }) => [label.trim().toLowerCase(), id]))
  const things = answer.split('\n').flatMap((text) => {
    // A line like - Props: “Knife” gives the label “- Props” and a name still in quotes. The list
    // sign comes off below, so “props” is looked up, and then the quotes go, too.
    const [label = '', name = ''] = (line.exec(markdownInlineToRichText(text).text) ?? [])
      .slice(1)
      .map((part) => part.trim())
    const category = byLabel.get(label.replace(/^[-*\s]+/, '').toLowerCase())
    return category && name ? { category, name: name.replace(/^["“](.*)["”]$/, '$1') } : []
  })
  // An empty list is an answer, too, but only with the mark for it. Without that and without a
  // known category the result is undefined, which has the run ask again.
  return things.length > 0 || answer.includes(nothingFound) ? things : undefined
}

/** Has a model say what a scene needs, and marks that. */
export const tagScene = (sceneId: Id, name: string, categories: readonly Category[]): Piece => ({
  name,
  async work(ask, document, foundBy) {
    const scene = sectionsOf(document).find(({ id }) => id === sceneId)
    const text = scene && sceneText(document, scene)
    // A scene that is gone or has no words needs no model. This gives no ops instead of undefined,
    // so the piece counts as done and not as missed.
    if (!text) return () => []
    const labels = categories.map(({ label }) => label).join('\n')
    const question = `${asData('categories', labels)}\n\n${asData('document', text)}`
    const wish = prompt('tag-scene')
    const answer = await ask({ system: system(wish.system), messages: [...shown(wish), askedBy(question)] })
    const things = thingsIn(answer, categories)
    return things && ((now) => [...tagFoundOps(now, scene.ids, things, foundBy), ...begunOps(now, sceneId)])
  },
})

const longestSynopsis = 1000

/** What happens in a scene, in a sentence. */
export async function writeSynopsis(ask: Ask, document: Document, scene: Section): Promise<string> {
  const text = sceneText(document, scene)
  const question = askedBy(asData('document', text))
  const synopsis = (await ask({ system: system(prompt('synopsis').system), messages: [question] })).trim()
  // The preface is tested without the scene, so only stock openings count: “Here is the synopsis:
  // …” is turned down, “Night: …” is not.
  const isTalk = isRefusal(synopsis, text) || addsMarkup(synopsis, text) || hasPreface(synopsis)
  if (synopsis.includes('\n') || synopsis.length > longestSynopsis || isTalk)
    throw new OtherAnswer('The AI model answered something else than a synopsis. Please try again.')
  return synopsis
}
