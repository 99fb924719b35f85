import {
  type CheckId,
  hasInstructions,
  type QuickEditId,
  quickEdits,
  type ReworkingId,
  type SelectedWords,
  selectedPart,
} from '#domain/assistant'
import {
  cutRichText,
  emptyRichText,
  joinRichTexts,
  kindOfText,
  type Paragraph,
  paragraphPlainText,
  type RichText,
  richTextOf,
  richTextRuns,
  richtextKeys,
} from '#domain/document'
import { mergeText } from '#domain/exchange/final-draft/merge-text'
import type { ModelRequest } from '../adapters/models'
import { type Ask, OtherAnswer } from './models'
import { fittedIn, type Surroundings } from './passages'
import { answeredBy, asData, askedBy, prompt, system } from './prompts'
import { isEditOf } from './soundness'

/** What is to become of a paragraph. Checks work one after the other, each on what the one before it has made. */
export interface ParagraphWish {
  edit?: QuickEditId | ReworkingId
  instruction?: string
  /** What stands around it. */
  context?: string
  checks?: readonly CheckId[]
  /** The paragraph is a part of a line, of which this is the rest. */
  around?: Surroundings
}

const nothingToDo = '__OK__'
const footnote = '[footnote]'

/** As a model reads it: a footnote's star would mean nothing to it. */
const readable = (content: RichText): string =>
  richTextRuns(content)
    .map(({ text, attrs }) => (attrs.footnote ? footnote : text))
    .join('')

const editRequest = (
  { edit, instruction, context, around }: ParagraphWish,
  text: string,
  guide?: string,
): ModelRequest => {
  const wish = instruction ?? prompt(edit!).system
  const followsGuide = quickEdits.some((each) => each.id === edit && 'followsGuide' in each)
  const parts = [
    wish,
    followsGuide && guide && asData('styleguide', guide),
    around ? asData('context', around.before + text + around.after) : context && asData('context', context),
    asData('paragraph', text),
  ].filter(Boolean)
  const task = [prompt('edit-paragraph'), ...(around ? [prompt('edit-passage')] : [])]
  return { system: system(...task.map((each) => each.system)), messages: [askedBy(parts.join('\n\n'))] }
}

function checkRequest(check: CheckId | 'inline-instructions', text: string, guide?: string): ModelRequest {
  const { system: task, examples } = prompt(check)
  const guided = check === 'custom-style-guide' && guide ? `${asData('styleguide', guide)}\n` : ''
  return {
    // What the writer left there for the assistant is the one thing in a text that is an instruction.
    system: check === 'inline-instructions' ? task : system(task),
    messages: [
      ...examples.flatMap(([before, after]) => [askedBy(asData('paragraph', before)), answeredBy(after)]),
      askedBy(guided + asData('paragraph', text)),
    ],
  }
}

const quoted = /^["“«„]([^"“”«»„]+)["”»“]$/

/** Corrections keep most words of a text, and who says it all in other words none. */
const leastKept: Readonly<Record<string, number | undefined>> = {
  proofread: 0.5,
  filler: 0.5,
  'remove-filler': 0.5,
  paraphrase: 0,
  improve: 0,
  vary: 0,
  'inline-instructions': 0,
}
const usuallyKept = 0.1

/** The edited text, or the same where nothing has to change; nothing when the model says something else. */
function textIn(answer: string, text: string, edit: string | undefined, around?: Surroundings): string | undefined {
  const bare = answer
    .trim()
    .replace(/^[<[]paragraph[>\]]|[<[]\/paragraph[>\]]$/g, '')
    .trim()
  if (bare.includes(nothingToDo)) return text
  const unquoted = quoted.test(text) ? bare : bare.replace(quoted, '$1').trim()
  const said = around ? fittedIn(unquoted, text, around) : unquoted
  const isReplaced = around !== undefined && (edit === 'synonym' || !/\s/.test(text))
  const least = isReplaced || !edit ? 0 : (leastKept[edit] ?? usuallyKept)
  if (said === undefined || said === text) return said
  const keepsNotes = said.split(footnote).length === text.split(footnote).length
  return keepsNotes && isEditOf(text, said, least) ? said : undefined
}

/** Asks for a paragraph in other words. Nothing: it is good as it is. */
export async function editParagraph(
  ask: Ask,
  { kind, content = emptyRichText }: Paragraph,
  wish: ParagraphWish,
  guide?: string,
): Promise<RichText | undefined> {
  const before = readable(content)
  let text = before
  const { edit, checks, around } = wish
  const follows = hasInstructions(before) && (checks || edit === 'inline-instructions')
  const steps = [
    ...(follows ? (['inline-instructions'] as const) : []),
    ...(checks ?? (edit === 'inline-instructions' ? [] : [undefined])),
  ]
  let isMisunderstood = false
  for (const check of steps) {
    const request = check ? checkRequest(check, text, guide) : editRequest(wish, text, guide)
    const edited = textIn(await ask(request), text, check ?? edit, around)
    if (edited === undefined) isMisunderstood = true
    else text = edited
  }
  if (text === before && isMisunderstood)
    throw new OtherAnswer('The AI model answered something else than this paragraph. Please try again.')
  if (text === before) return undefined
  const revised = { text: text.replaceAll(footnote, '*') }
  return mergeText({ current: content, written: { text: content.text }, revised }, kind)
}

/** The same for all that is said in a paragraph, or for the selected words: of two who speak at once, each gets other ones. */
export async function editSpeeches(
  ask: Ask,
  paragraph: Paragraph,
  wish: ParagraphWish,
  guide?: string,
  selection?: SelectedWords,
): Promise<Paragraph | undefined> {
  const part = selection && selectedPart(paragraphPlainText(paragraph, selection.field), selection)
  const fields = richtextKeys(paragraph).filter(
    (field) =>
      (part ? field === selection.field : !/haracter$/.test(field)) && paragraphPlainText(paragraph, field).trim(),
  )
  const edited = { ...paragraph }
  let misunderstood: OtherAnswer | undefined
  for (const field of fields) {
    const [before, content, after] = cutRichText(richTextOf(paragraph, field)!, part ?? [0])
    const line = { ...paragraph, kind: kindOfText(paragraph, field), content }
    const around = part && { before: before!.text, after: after!.text }
    try {
      const words = await editParagraph(ask, line, { ...wish, around }, guide)
      if (words) edited[field] = joinRichTexts('', [before, words, after])
    } catch (error) {
      if (!(error instanceof OtherAnswer)) throw error
      misunderstood = error
    }
  }
  if (fields.some((field) => edited[field] !== paragraph[field])) return edited
  if (misunderstood) throw misunderstood
  return undefined
}
