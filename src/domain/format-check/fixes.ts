/*
 * Turns a fault of form in the script into the operations that mend it, and holds the wording and
 * the choices that go with each kind of issue. `formatFixOps` looks the paragraph up, gathers it
 * with its plain text and the caller's `make`, and hands them to the entry of `fixes` with the
 * chosen id. The entries put their operations together with the small builders above them and
 * return them; nothing is applied here, and the state is only read. Paragraphs are inserted,
 * removed and changed in the main order alone.
 */
import {
  type DocumentState,
  emptyRichText,
  mainOrder,
  nextId,
  type Paragraph,
  paragraphById,
  paragraphPlainText,
  paragraphsOfOrder,
  previousId,
  splitRichText,
  subRichText,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { deleteOps, type ParagraphOp, type TextOp } from '#domain/operations'
import { bracketsInText, type FormatIssueKind, nextSameCharacter } from './issues'

/**
 * Handed in by the caller, so the ids of new paragraphs are not decided here. Without fields it
 * has to give an empty paragraph of that kind.
 */
type MakeParagraph = (kind: string, fields?: Partial<Paragraph>) => Paragraph

interface Fixing {
  state: DocumentState
  paragraph: Paragraph
  /**
   * The plain text of `paragraph`. Places found in it are used as offsets into
   * `paragraph.content`, so both have to count characters alike.
   */
  text: string
  make: MakeParagraph
}

/**
 * Without `after` the key is left out altogether, and the paragraphs come to stand at the top.
 */
const insertAfter = (after: Id | undefined, paragraphs: readonly Paragraph[]): ParagraphOp[] => [
  ['insert-paragraphs-after', { ...(after && { after }), orderPath: mainOrder, paragraphs }],
]

/**
 * There is no operation for "before" here, so it goes after the previous paragraph. The first one
 * has none, which puts the new paragraph at the top.
 */
const insertBefore = (state: DocumentState, id: Id, paragraph: Paragraph) =>
  insertAfter(previousId(state, mainOrder, id), [paragraph])

const remove = (paragraph: Paragraph): ParagraphOp[] => [
  ['remove-paragraphs-after', { orderPath: mainOrder, paragraphs: [paragraph] }],
]

/**
 * No `field` is named, which stands for "content". Several text operations apply one after the
 * other, each to the text that the one before has left.
 */
const change = ({ id }: Paragraph, textOps: readonly TextOp[]): ParagraphOp[] => [
  ['change-content', { id, parentOrder: mainOrder, textOps }],
]

/**
 * Looks for the second cue afresh, since the script may have changed after the issue was listed. A
 * paragraph outside the main order has index -1, where no cue stands, so this too ends in nothing.
 */
function otherCue({ state, paragraph }: Fixing): Paragraph | undefined {
  const paragraphs = paragraphsOfOrder(state, mainOrder)
  return nextSameCharacter(
    paragraphs,
    paragraphs.findIndex(({ id }) => id === paragraph.id),
  )
}

/** What stands in brackets becomes a line of its own, and what follows it another speech. */
function takeOutBrackets({ paragraph, text, make }: Fixing): ParagraphOp[] {
  // The brackets reach to the last closing one on the line: "a (b) c (d)" gives "a " and "(b) c
  // (d)", which becomes one parenthetical.
  const found = bracketsInText.exec(text)
  if (!found) return []
  const [, before = '', brackets = ''] = found
  // The match may begin on a later line, so its index counts too: in "one\nHi (beat)" it is 4, "Hi
  // " adds 3, and the brackets start at 7.
  const start = found.index + before.length
  const content = paragraph.content ?? emptyRichText
  // Cut from the rich text rather than the plain one, so that the rest keeps its formatting in the
  // new speech.
  const [, rest] = splitRichText(content, start + brackets.length)
  // Everything from the brackets to the end leaves the old speech; `rest` was taken from `content`
  // before that. In "Hi (beat) there." the deletion starts at 3 and the rest at 9, so "Hi ",
  // "(beat)" and " there." follow each other. A rest of mere spaces makes no speech.
  return [
    ...change(paragraph, deleteOps(start, subRichText(content, start))),
    ...insertAfter(paragraph.id, [
      make('parens', { content: { text: brackets } }),
      ...(rest.text.trim() ? [make('dialogue', { content: rest })] : []),
    ]),
  ]
}

/** Every fix, as the operations that it takes. */
const fixes = {
  'blank-line/delete': ({ paragraph }) => remove(paragraph),
  'starts-with-space/delete': ({ paragraph, text }) => {
    // The pattern also matches no spaces at all, so there is a result for every text; the length
    // is then 0. Tabs are not counted.
    const { length } = /^ */.exec(text)![0]
    return change(paragraph, deleteOps(0, subRichText(paragraph.content ?? emptyRichText, 0, length)))
  },
  'same-subsequent-char/combine': (fixing) => {
    // Only the second cue goes. Its speech then stands right below the first one's.
    const cue = otherCue(fixing)
    return cue ? remove(cue) : []
  },
  'same-subsequent-char/add-action': (fixing) => {
    // An empty action ahead of the second cue is enough, as anything but speech between two cues
    // ends the run.
    const cue = otherCue(fixing)
    return cue ? insertBefore(fixing.state, cue.id, fixing.make('action')) : []
  },
  'contains-parens/create-parenthetical': takeOutBrackets,
  'dialogue-without-char/insert-char': ({ state, paragraph, make }) =>
    insertBefore(state, paragraph.id, make('character')),
  'char-without-dialogue/delete-char': ({ paragraph }) => remove(paragraph),
  'char-without-dialogue/add-dialogue': ({ state, paragraph, make }) => {
    // A parenthetical right below the cue stays there and the speech goes under it: A, (b), then
    // the new dialogue. Otherwise the speech comes straight after the cue.
    const after = paragraphById(state, nextId(state, mainOrder, paragraph.id))
    return insertAfter(after?.kind === 'parens' ? after.id : paragraph.id, [make('dialogue')])
  },
  'parents-not-followed-by-dialogue/add-dialogue': ({ paragraph, make }) =>
    insertAfter(paragraph.id, [make('dialogue')]),
  'parens-invalid-previous/add-dialogue': ({ state, paragraph, make }) =>
    insertBefore(state, paragraph.id, make('dialogue')),
  'parens-invalid-previous/add-character': ({ state, paragraph, make }) =>
    insertBefore(state, paragraph.id, make('character')),
  'parenthetical-not-in-parens/add-parens': ({ paragraph, text }) =>
    // The end comes first, so that the beginning doesn't move it.
    change(paragraph, [
      ...(text.endsWith(')') ? [] : [{ pos: text.length, insert: ')' }]),
      ...(text.startsWith('(') ? [] : [{ pos: 0, insert: '(' }]),
    ]),
} satisfies Record<string, (fixing: Fixing) => ParagraphOp[]>

/**
 * `satisfies` leaves the exact keys of `fixes` visible, so the table below can't name a fix that
 * doesn't exist, and a fix that is renamed there has to be renamed here.
 */
export type FormatFixId = keyof typeof fixes

export interface FormatFix {
  id: FormatFixId
  label: string
  /** The second choice. */
  alternative?: true
}

/** What each issue says, and what can be done about it. */
export const formatIssueTable: Readonly<Record<FormatIssueKind, { message: string; fixes: readonly FormatFix[] }>> = {
  'starts-with-space': {
    message: 'Lines should not start with spaces.',
    fixes: [{ id: 'starts-with-space/delete', label: 'Delete the spaces' }],
  },
  'same-subsequent-char': {
    message: 'Characters should not speak twice in a row without another element in between.',
    fixes: [
      { id: 'same-subsequent-char/combine', label: 'Combine the two dialogues' },
      { id: 'same-subsequent-char/add-action', label: 'Insert an action element in-between', alternative: true },
    ],
  },
  'parenthetical-not-in-parens': {
    message: 'The parenthetical is not enclosed in ().',
    fixes: [{ id: 'parenthetical-not-in-parens/add-parens', label: 'Wrap in parenthesis' }],
  },
  'dialogue-without-char': {
    message: 'The dialogue is not preceded by a character.',
    fixes: [{ id: 'dialogue-without-char/insert-char', label: 'Insert a character before the dialogue' }],
  },
  'blank-line': {
    message: 'Lines should not be blank.',
    fixes: [{ id: 'blank-line/delete', label: 'Delete the blank line' }],
  },
  'empty-beat-scenes': { message: '%1 empty scene(s)', fixes: [] },
  'parens-invalid-previous': {
    message: 'The parenthetical does not follow a dialogue or character.',
    fixes: [
      { id: 'parens-invalid-previous/add-dialogue', label: 'Insert a dialogue element' },
      { id: 'parens-invalid-previous/add-character', label: 'Insert a character element', alternative: true },
    ],
  },
  'char-without-dialogue': {
    message: 'The character has no dialogue.',
    fixes: [
      { id: 'char-without-dialogue/delete-char', label: 'Delete this character element' },
      { id: 'char-without-dialogue/add-dialogue', label: 'Insert a dialogue element', alternative: true },
    ],
  },
  'parents-not-followed-by-dialogue': {
    message: 'The parenthetical is not followed by dialogue.',
    fixes: [{ id: 'parents-not-followed-by-dialogue/add-dialogue', label: 'Insert a dialogue element' }],
  },
  'contains-parens': {
    message: 'Dialogue should not include parentheticals.',
    fixes: [{ id: 'contains-parens/create-parenthetical', label: 'Turn (...) into a parenthetical' }],
  },
}

/** The operations that mend a paragraph; none when there is nothing left to mend. */
export function formatFixOps(state: DocumentState, id: Id, fix: FormatFixId, make: MakeParagraph): ParagraphOp[] {
  // The paragraph may be gone by the time somebody picks the fix; then there are no operations.
  const paragraph = paragraphById(state, id)
  return paragraph ? fixes[fix]({ state, paragraph, text: paragraphPlainText(paragraph), make }) : []
}
