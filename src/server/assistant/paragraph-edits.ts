import { type CheckId, hasInstructions, type QuickEditId, quickEdits, type ReworkingId } from '#domain/assistant'
import {
  emptyRichText,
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
import { answeredBy, asData, askedBy, prompt, system } from './prompts'

/** What is to become of a paragraph. Checks work one after the other, each on what the one before it has made. */
export interface ParagraphWish {
  edit?: QuickEditId | ReworkingId
  instruction?: string
  /** What stands around it. */
  context?: string
  checks?: readonly CheckId[]
}

const nothingToDo = '__OK__'
const footnote = '[footnote]'

/** As a model reads it: a footnote's star would mean nothing to it. */
const readable = (content: RichText): string =>
  richTextRuns(content)
    .map(({ text, attrs }) => (attrs.footnote ? footnote : text))
    .join('')

const editRequest = ({ edit, instruction, context }: ParagraphWish, text: string, guide?: string): ModelRequest => {
  const wish = instruction ?? prompt(edit!).system
  const followsGuide = quickEdits.some((each) => each.id === edit && 'followsGuide' in each)
  const parts = [
    wish,
    followsGuide && guide && asData('styleguide', guide),
    context && asData('context', context),
    asData('paragraph', text),
  ].filter(Boolean)
  return { system: system(prompt('edit-paragraph').system), messages: [askedBy(parts.join('\n\n'))] }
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

/** Whoever gets a page of apologies in place of a line has no edit of that line. */
const isOtherThan = (text: string, said: string): boolean =>
  said === '' || said.length > 4 * text.length + 1000 || (/\n\s*\n/.test(said) && !/\n\s*\n/.test(text))

/** The edited text; nothing when the model leaves it as it is. */
function textIn(answer: string, text: string): string | undefined {
  const said = answer
    .trim()
    .replace(/^<paragraph>|<\/paragraph>$/g, '')
    .trim()
  if (said.includes(nothingToDo) || said === text) return undefined
  if (isOtherThan(text, said)) throw new OtherAnswer('this paragraph')
  return said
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
  const { edit, checks } = wish
  const follows = hasInstructions(before) && (checks || edit === 'inline-instructions')
  const steps = [
    ...(follows ? [() => checkRequest('inline-instructions', text)] : []),
    ...(checks?.map((check) => () => checkRequest(check, text, guide)) ?? []),
    ...(checks || edit === 'inline-instructions' ? [] : [() => editRequest(wish, text, guide)]),
  ]
  for (const request of steps) text = textIn(await ask(request()), text) ?? text
  if (text === before) return undefined
  const revised = { text: text.replaceAll(footnote, '*') }
  return mergeText({ current: content, written: { text: content.text }, revised }, kind)
}

/** The same for all that is said in a paragraph: of two who speak at once, each gets other words. */
export async function editSpeeches(
  ask: Ask,
  paragraph: Paragraph,
  wish: ParagraphWish,
  guide?: string,
): Promise<Paragraph | undefined> {
  const fields = richtextKeys(paragraph).filter(
    (field) => !/haracter$/.test(field) && paragraphPlainText(paragraph, field).trim(),
  )
  const edited = { ...paragraph }
  for (const field of fields) {
    const line = { ...paragraph, kind: kindOfText(paragraph, field), content: richTextOf(paragraph, field) }
    edited[field] = (await editParagraph(ask, line, wish, guide)) ?? edited[field]
  }
  return fields.some((field) => edited[field] !== paragraph[field]) ? edited : undefined
}
