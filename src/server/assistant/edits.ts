import { type CopyEdits, styleGuide } from '#domain/assistant'
import {
  type Document,
  kindOfText,
  mapTexts,
  type Paragraph,
  richTextOf,
  richtextKeys,
  wholePlainText,
} from '#domain/document'
import { mergeText } from '#domain/exchange/final-draft/merge-text'
import { assistantAccountId, type Id } from '#domain/ids'
import { textDifferences } from '#domain/operations'
import type { Topic } from '#protocol'
import { findDraft, memberOnDraft } from '../access'
import { carryOut } from '../call'
import type { Context } from '../context'
import { draftChanged } from '../news'
import { forbidden, invalid } from '../refusal'
import { createBranchCopy } from '../scripts/branch-copies'
import { Turns } from '../turns'
import { changeLater, laterOn } from './changes'
import { type Ask, OtherAnswer } from './models'
import { editParagraph, type ParagraphWish } from './paragraph-edits'
import { textOf } from './reading'

/** Paragraphs that one wish goes through. */
const mostLines = 3000
/** On both sides of a paragraph a model reads so many others, to know what is going on. */
const around = 3

/** Refuses who can't have a copy, before anybody works for it. */
export function mustTakeCopy(context: Context, draftId: Id): void {
  const { script } = memberOnDraft('author')(context, { draftId })
  if (script.mainDraftId !== draftId)
    throw forbidden('Edits are made in a copy of the main draft. Please ask for them there.')
}

interface Edited {
  before: Paragraph
  after: Paragraph
}

/** Whoever wrote in a line while the model was at it has the last word there. */
const isAsRead = ({ paragraphs }: Document, { before }: Edited): boolean =>
  wholePlainText(paragraphs[before.id] ?? { id: '', kind: '' }) === wholePlainText(before)

const wordsIn = ({ before }: Edited): number => wholePlainText(before).length

/** Each text of a paragraph as a line of its own: of two who speak at once, each says something. */
const linesIn = (paragraph: Paragraph) =>
  richtextKeys(paragraph).flatMap((field) => {
    const content = richTextOf(paragraph, field)
    return content?.text.trim()
      ? { paragraph, field, line: { ...paragraph, kind: kindOfText(paragraph, field), content } }
      : []
  })

/** Goes through these paragraphs, and answers those that come out in other words. */
export async function editLines(
  ask: Ask,
  document: Document,
  ids: readonly Id[],
  wish: ParagraphWish,
  onProgress: (progress: { done: number; of: number }) => void,
): Promise<{ edited: Edited[]; of: number }> {
  const lines = ids.flatMap((id) => document.paragraphs[id] ?? []).flatMap(linesIn)
  if (lines.length > mostLines) throw invalid('This is too much at once. Please name the scenes that you mean.')
  const guide = styleGuide(document)
  // Whoever speaks ten times in a scene is named ten times, and asked about once.
  const known = new Map<string, ReturnType<typeof editParagraph>>()
  const place = new Map(document.order.map((id, index) => [id, index]))
  // Whoever asks something else meanwhile gets their answer between two of them.
  const turns = new Turns(2)
  let done = 0
  let refused: OtherAnswer | undefined
  const contents = await Promise.all(
    lines.map(async ({ line }) => {
      const key = JSON.stringify([line.kind, line.content])
      const index = place.get(line.id) ?? 0
      const context = textOf(document, document.order.slice(Math.max(0, index - around), index + around + 1))
      const asked = known.get(key) ?? turns.take(() => editParagraph(ask, line, { ...wish, context }, guide))
      known.set(key, asked)
      // One that a model had nothing to say to stays as it is.
      const content = await asked.catch((error: unknown) => {
        if (!(error instanceof OtherAnswer)) throw error
        refused = error
      })
      done += 1
      onProgress({ done, of: lines.length })
      return content
    }),
  )
  const after = new Map<Paragraph, Paragraph>()
  for (const [index, { paragraph, field }] of lines.entries())
    if (contents[index]) after.set(paragraph, { ...(after.get(paragraph) ?? paragraph), [field]: contents[index] })
  const edited = Array.from(after, ([before, reworded]) => ({ before, after: reworded }))
  if (edited.length === 0 && refused) throw refused
  return { edited, of: new Set(lines.map(({ paragraph }) => paragraph)).size }
}

/** A copy of a main draft in which paragraphs have other words: the writer looks at it, and takes or leaves them. */
export async function copyWith(
  asked: Context,
  [, draftId = '']: Topic,
  name: string,
  lines: Awaited<ReturnType<typeof editLines>>,
): Promise<CopyEdits> {
  const { drafts } = asked.services
  await drafts.wake(draftId)
  const edited = lines.edited.filter((line) => isAsRead(drafts.document(draftId), line))
  if (edited.length === 0) throw invalid('These lines have other words by now. Please ask again.')
  const nobodyElse = { invitees: [], everyone: false, leaveMyselfOut: false, includeComments: false }
  const created = await createBranchCopy.perform(laterOn(asked), {
    draftId,
    name,
    ...nobodyElse,
    markChanges: true,
    boardView: false,
  })
  const { draftId: copyId } = created as { draftId: Id }
  await changeLater(
    asked,
    ['drafts', copyId],
    (copy) =>
      edited.flatMap((line) => {
        const { before, after } = line
        const now = copy.paragraphs[before.id]
        if (!now || !isAsRead(copy, line)) return []
        const merged = mapTexts(now, (current, field) => {
          const versions = { current, written: richTextOf(before, field), revised: richTextOf(after, field) }
          return mergeText(versions, kindOfText(now, field)) ?? current
        })
        return textDifferences(now, merged)
      }),
    assistantAccountId,
  )
  const context = laterOn(asked)
  await carryOut(context, () => {
    const { draft } = findDraft(context.store, copyId)!
    const options = { ...draft.options, aiEditMode: 'ai.edits.mode/branch', aiEditStatus: 'ready' } as const
    context.store.update('drafts', copyId, { options })
    draftChanged(context, draft)
    return {}
  })
  // The one with the most words shows best what became of them.
  const { before, after } = edited.reduce((best, each) => (wordsIn(each) > wordsIn(best) ? each : best))
  return {
    draftId: copyId,
    name,
    edited: edited.length,
    of: lines.of,
    example: { before: wholePlainText(before), after: wholePlainText(after) },
  }
}
