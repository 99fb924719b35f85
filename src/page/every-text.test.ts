/*
 * Checks that code which reads or changes a paragraph treats the four texts of a dual dialogue
 * alike. A small script, one dual between two lines of action, is built whole or with one text
 * emptied, and a table of functions turns such a document into values to compare. The first test
 * expects a different value whenever a text is emptied. The second takes one field at a time
 * through stashing, anchoring, typing and switching alternates; after the stash and the switch the
 * other three must read as before.
 */
import { expect, test } from 'vitest'
import { findAnchor } from '#domain/comments'
import { clearRevisedMarksOps, markDocumentChanges } from '#domain/compare'
import {
  type Document,
  mainOrder,
  makeAlternate,
  mapTexts,
  newDocument,
  newParagraph,
  type Paragraph,
  paragraphPlainText,
  type RichText,
  richTextOf,
  textsOf,
  wordsIn,
} from '#domain/document'
import { stashSelectionOps } from '#domain/edits'
import { documentToPlainText, writeParagraphs } from '#domain/exchange'
import { writeFinalDraft } from '#domain/exchange/final-draft'
import { paragraphMatcher } from '#domain/find'
import { mergeDocuments, mergeResolution } from '#domain/merge'
import { applyOps, caretAfter } from '#domain/operations'
import { addShot } from '#domain/shots'
import { spokenLines } from '#domain/table-read'
import { testPage } from './core/testing/page'
import { paragraphsToHtml } from './editor/clipboard/html'
import * as blockSelection from './editor/state/block-selection'
import * as documentState from './editor/state/document'
import * as formatting from './editor/state/formatting'
import { events as alternateEvents } from './features/alternates/events'
import { events as spellingEvents } from './features/spelling/checking'

const texts: Readonly<Record<string, string>> = {
  character: 'ANN TIDE',
  content: 'The tide is late.',
  rightCharacter: 'BOB TIDE',
  rightContent: 'No tide tonight.',
}
/**
 * The script, the loops and the second test all run over these names, so a text added above is
 * covered by both tests.
 */
const fields = Object.keys(texts)

/**
 * The range spans the whole text, 0 to 17 for 'The tide is late.', so each filled field has a
 * revised mark that can be cleared.
 */
const marked = (text: string): RichText => ({
  text,
  ranges: [{ start: 0, end: text.length, attrs: { 'revised-mark': 'blue' } }],
})

/** Two who speak at once between two lines of action; one of their texts may be missing. */
function script(without?: string): Document {
  // A missing text stays in the paragraph as an empty one without ranges, so two scripts differ in
  // content and not in their fields.
  const said = fields.map((field) => [field, field === without ? { text: '' } : marked(texts[field]!)])
  return newDocument('velmorapro', [
    newParagraph('action', { withId: 'above', content: { text: 'Rain.' } }),
    newParagraph('dual', { withId: 'dual', ...Object.fromEntries(said) }),
    newParagraph('action', { withId: 'below', content: { text: 'Wind.' } }),
  ])
}

const dualOf = ({ paragraphs }: Document): Paragraph => paragraphs['dual']!

/** From the middle of the line above to the middle of the one below. */
const selection = {
  active: true,
  orderPath: mainOrder,
  anchor: { paragraphId: 'above', offset: 2 },
  head: { paragraphId: 'below', offset: 2 },
}

const bare = script()
/**
 * Same ids and order as the full script, but nobody says anything: compared or merged with it,
 * whatever the dual holds counts as new.
 */
const silent: Document = {
  ...bare,
  paragraphs: { ...bare.paragraphs, dual: mapTexts(dualOf(bare), () => ({ text: '' })) },
}

/** What each says of the script; it is another thing as soon as one of the four texts is missing. */
const functions: Readonly<Record<string, (document: Document) => unknown>> = {
  'the count of words': (document) => wordsIn(document, document.order),
  // Each of the four texts holds the word once, two of them in capitals, so a search that passed
  // over a field would give the same result with that field emptied.
  find: (document) => paragraphMatcher({ text: 'tide' })(dualOf(document)),
  'plain text': (document) => documentToPlainText(document),
  Fountain: ({ paragraphs }) => writeParagraphs(Object.values(paragraphs)),
  'Final Draft': (document) => writeFinalDraft({ document }),
  'copies for other programs': (document) => paragraphsToHtml([dualOf(document)]),
  'reading aloud': (document) => spokenLines(document),
  'marks of changes': (document) =>
    textsOf(dualOf(markDocumentChanges(silent, document))).map(({ ranges = [] }) =>
      ranges.map(({ attrs }) => attrs.ins),
    ),
  'revised marks that are cleared': (document) => clearRevisedMarksOps(document),
  merging: (document) => {
    // Base and main are the same document, so any words in the merged dual can only come from the
    // copy.
    const versions = { base: silent, main: silent, copy: document }
    return dualOf(mergeDocuments(versions, [], mergeResolution('accept', false)))
  },
  shots: (document) => {
    const shot = { id: 'shot', sceneId: 'above', paragraphIds: ['dual'], quotes: true }
    return applyOps({ document }, addShot(document, shot)).document?.paragraphs['shot']?.content
  },
  spelling: (document) => {
    const page = testPage({ events: spellingEvents }, { document }, { 'can-edit-topic?': true })
    page.send('check-spelling', { ids: ['dual'] })
    // What counts is the request to the speller, not an answer from it.
    return page.effects('speller')
  },
  'bold over several lines': (document) => {
    const features = [documentState, blockSelection, formatting]
    // The selection begins and ends in the lines of action, so the dual lies wholly inside it and
    // each of its texts has to turn bold.
    const page = testPage(features, { document, ui: { blockSelection: selection } })
    page.send('toggle-inline-format', { formats: ['b'] })
    return textsOf(dualOf(page.db.document!)).map(({ ranges = [] }) => ranges.map(({ attrs }) => attrs.b))
  },
}

test.each(Object.entries(functions))('%s: all four texts of a dual dialogue count', (_name, run) => {
  const whole = run(script())
  // Two scripts built alike must give equal results. Otherwise a function whose result varies by
  // itself would pass the check below even if it ignored a field.
  expect(run(script())).toEqual(whole)
  // The field goes along as the message, so a failure names the text that made no difference.
  for (const field of fields) expect(run(script(field)), field).not.toEqual(whole)
})

test.each(fields)(
  '%s: a word of it is stashed, commented on, written by others and put anew without the other texts',
  (field) => {
    const document = script()
    const dual = dualOf(document)
    const others = (state: { document?: Document }) =>
      fields.filter((each) => each !== field).map((each) => paragraphPlainText(dualOf(state.document!), each))

    // Covers the first three characters: of 'The tide is late.' the stash leaves ' tide is late.',
    // with the blank still in front.
    const part = { paragraph: dual, spans: [{ field, start: 0, end: 3 }], isWhole: false }
    const { ops } = stashSelectionOps({ document }, { orderPath: mainOrder, parts: [part] }, {}, () => dual)!
    const stashed = applyOps({ document }, ops)
    expect(paragraphPlainText(dualOf(stashed.document!), field)).toBe(texts[field]!.slice(3))
    expect(others(stashed)).toEqual(others({ document }))

    // The comment brings a text with a highlight but no field name. As the four texts differ, the
    // text alone decides which field the anchor gets.
    const content = { text: texts[field]!, ranges: [{ start: 0, end: 3, attrs: { highlight: 'true' } }] }
    expect(findAnchor({ id: 'dual', content }, ['dual'], () => dual)).toEqual({
      paragraphId: 'dual',
      field,
      start: 0,
      end: 3,
    })

    // Two letters put in at 0 leave the caret at 2, in the same field.
    const typed = { id: 'dual', field, textOps: [{ pos: 0, insert: 'Oh' }] }
    expect(caretAfter([['change-content', typed]])).toEqual({ paragraphId: 'dual', field, offset: 2, length: 0 })

    // The alternate keeps the words without the revised mark that the script put on them.
    expect(richTextOf(makeAlternate(dual), field)).toEqual({ text: texts[field] })
    // Differs from the dual in its id and this one field only, so after the switch any change in
    // the other three would be a mistake of the switch.
    const alternate = { ...dual, id: 'other', [field]: { text: 'Anew.' } }
    const withAlternate = { ...document, paragraphs: { ...document.paragraphs, other: alternate } }
    const page = testPage({ events: alternateEvents }, { document: withAlternate })
    page.send('alternate-switch', { paragraphId: 'dual', alternateId: 'other' })
    expect(richTextOf(dualOf(page.db.document!), field)?.text).toBe('Anew.')
    expect(others(page.db)).toEqual(others({ document }))
  },
)
