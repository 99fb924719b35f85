/*
 * Turns a question about the outline into suggestions that are stored beside it as outline items.
 * The beats go to the model as numbered lines, and its answer is read back line by line through
 * those numbers, so the same list of beat ids has to serve for both. Items and errors take the
 * same way into the topic, through `changeLater`. The beats themselves are not touched here.
 */
import { type BeatSuggestion, type OutlineItem, requestText, sectionsOf, setOutlineItems } from '#domain/assistant'
import { type Document, paragraphPlainText, type RichText } from '#domain/document'
import { markdownInlineToRichText } from '#domain/exchange'
import { newId } from '#domain/ids'
import { placedBeats, readBoard } from '#domain/outline'
import type { Id, Topic } from '#protocol'
import type { Context } from '../context'
import { logger } from '../log'
import { Refusal } from '../refusal'
import { changeLater } from './changes'
import { OtherAnswer } from './models'
import { asData, askedBy, asTitle, prompt, shown, system } from './prompts'
import { readReferences } from './reading'
import { isRefusal } from './soundness'

const log = logger('assistant')

/** The beats of the story, each behind its number; where there are none, the scenes that it has. */
function outlineText(document: Document, beatIds: readonly Id[]): string {
  const beats = beatIds.map((id, index) => {
    const beat = document.paragraphs[id]!
    return `[${index + 1}] ${paragraphPlainText(beat, 'title')}: ${paragraphPlainText(beat)}`
  })
  const scenes = sectionsOf(document).map(({ number, name }) => `Scene ${number} ${name}`)
  // Scenes carry no bracketed number. Without beats every number above 0 is dropped later, so only
  // lines such as `ADD [0]: ...` and questions can come back.
  return [...beats, ...(beats.length > 0 ? [] : scenes)].join('\n')
}

/**
 * List marks, small letters and missing brackets are tolerated: `- add 2: Storm | It breaks` gives
 * `add`, `2` and the rest behind the colon.
 */
const line = /^[-*\s]*(REWRITE|ADD)\s*\[?(\d+)\]?\s*:(.+)$/i
const questionLine = /^[-*\s]*ASK\s*:(.+)$/i

/** What the model proposes, beat by beat, and what it asks. */
function itemsIn(answer: string, document: Document, beatIds: readonly Id[], since: number): OutlineItem[] {
  const byBeat = new Map<Id | undefined, BeatSuggestion[]>()
  const questions: string[] = []
  for (const written of answer.split('\n')) {
    const { text } = markdownInlineToRichText(written)
    const question = questionLine.exec(text)?.[1]?.trim()
    if (question) questions.push(question)
    const [, kind, number, said = ''] = line.exec(text) ?? []
    const words = said.trim()
    // Numbers start at 1, so 2 is `beatIds[1]`. A 0 finds no beat and is let through for additions
    // alone, while a number behind the last beat drops the line.
    const beatId = beatIds[Number(number) - 1]
    if (!kind || !words || isRefusal(words) || (!beatId && Number(number) > 0)) continue
    const isNew = kind.toUpperCase() === 'ADD'
    if (!isNew && !beatId) continue
    // `Storm | It breaks | at night` becomes the title `Storm` and the text `It breaks|at night`.
    // Without a bar all of it is the title. A rewrite keeps its words whole.
    const [title, ...rest] = words.split('|').map((part) => part.trim())
    const suggestion: BeatSuggestion = isNew
      ? { kind: 'add', title: title ?? '', text: rest.join('|') }
      : { kind: 'rewrite', text: words, was: document.paragraphs[beatId!]?.content?.text ?? '' }
    // Several suggestions for one beat share an item, and the items keep the order in which the
    // answer first names their beats.
    byBeat.set(beatId, [...(byBeat.get(beatId) ?? []), suggestion])
  }
  // Asked at 1000, the items get 1001, 1002 and so on: each has its own time, later than the
  // question, and those with questions come last.
  return [
    ...[...byBeat].map(([beatId, suggestions]) => ({ ...(beatId && { beatId }), suggestions })),
    ...questions.map((question) => ({ question, suggestions: [] })),
  ].map((item, index) => ({ ...item, since: since + index + 1 }))
}

/** Answers a question about the outline by what could be changed in it; all of that waits until somebody accepts it. */
export async function adviseOnOutline(
  context: Context,
  { topic, itemId, item, question }: { topic: Topic; itemId: Id; item: OutlineItem; question: RichText },
): Promise<void> {
  const { services, accountId } = context
  const end = (items: Readonly<Record<Id, OutlineItem>>) => changeLater(context, topic, () => [setOutlineItems(items)])
  try {
    await services.models.carryOut(accountId, itemId, async (ask) => {
      const document = services.drafts.document(topic[1]!)
      const beatIds = placedBeats(readBoard({ document }))
      const wish = prompt('outline')
      const beside = readReferences({ document, request: question })
      const parts = [
        requestText(document, question, asTitle),
        beside && asData('context', beside),
        asData('document', outlineText(document, beatIds)),
      ]
      const answer = await ask({
        system: system(wish.system),
        messages: [...shown(wish), askedBy(parts.filter(Boolean).join('\n\n'))],
      })
      const items = itemsIn(answer, document, beatIds, item.since)
      // This ends in the `catch` below, which stores the sentence with the item instead of logging
      // it, since `OtherAnswer` is a `Refusal`.
      if (items.length === 0)
        throw new OtherAnswer('The AI model answered something else than an outline. Please try again.')
      // One change empties the asked item and brings the new ones.
      await end({
        [itemId]: { ...item, suggestions: [] },
        ...Object.fromEntries(items.map((each) => [newId(), each])),
      })
    })
  } catch (reason) {
    if (!(reason instanceof Refusal)) log.error('a question about an outline came to nothing', reason)
    const error = reason instanceof Refusal ? reason.message : 'The assistant could not finish this.'
    // Who may not write there any more needn't know.
    await end({ [itemId]: { ...item, suggestions: [], status: 'error', error } }).catch(() => undefined)
  }
}
