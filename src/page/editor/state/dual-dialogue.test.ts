/*
 * These tests send dual dialogue events to a test page and read back its paragraphs. One plays two
 * writers who change the same speeches at once, exchanges their operations and checks that both
 * documents agree. The others check the way into a dual and back, and which speech is chosen as
 * the partner.
 */
import { expect, test } from 'vitest'
import { pick, seededChoices } from '#domain/choices'
import { type Document, newDocument, newParagraph, type Paragraph, paragraphsOfOrder } from '#domain/document'
import { applyOps, completeOps, type ParagraphOp, transformBatches } from '#domain/operations'
import type { Handler } from '#page/core'
import { testPage } from '#page/core/testing/page'
import { events } from './dual-dialogue'

/**
 * The text is also the paragraph's id, so a test can name a paragraph by its words; texts within
 * one script therefore have to differ.
 */
const line = (kind: string, text: string, fields: Partial<Paragraph> = {}) =>
  newParagraph(kind, { withId: text, content: { text }, ...fields })

/** Somebody with the script in front of them, and what they did to it. */
function writer(document: Document) {
  // One batch for each change, completed against the state before it, as `transformBatches` needs
  // them later.
  const done: ParagraphOp[][] = []
  // A small handler for typing, which passes the text operations straight on as a document
  // operation.
  const changeContent: Handler<'change-content'> = (_context, { id, field, textOps }) => ({
    docOps: [['change-content', { id, ...(field && { field }), textOps }]],
  })
  const page = testPage(
    {
      events: { ...events, 'change-content': changeContent },
      onDocOps: (_system, ops, before) => void done.push(completeOps(before, ops)),
    },
    { document },
  )
  return { page, done }
}

/**
 * Four entries for each paragraph in script order, with an empty string for a field it lacks. Two
 * documents match only if the words stand in the same columns, too.
 */
const textsOf = ({ paragraphs, order }: Document) =>
  order.flatMap((id) =>
    ['character', 'content', 'rightCharacter', 'rightContent'].map(
      (field) => (paragraphs[id]?.[field] as { text: string } | undefined)?.text ?? '',
    ),
  )

/** Three speeches, the middle one of two lines; every word is there once. */
const speeches = ['INES', 'late', 'TOMAS', 'why', 'not', 'MARA', 'rain'].map((text) =>
  line(text === text.toUpperCase() ? 'character' : 'dialogue', text),
)

test('whatever two do to the same speeches at once, both read the same, and every letter once', () => {
  // The seed settles every choice and is named in the failure message, so a failing run can be
  // repeated alone.
  for (let seed = 0; seed < 600; seed++) {
    const choose = seededChoices(seed)
    const start = writer(newDocument('velmorapro', speeches))
    if (choose(2)) start.page.send('create-dual-dialogue', { paragraphId: pick(choose, ['INES', 'TOMAS', 'MARA']) })
    const document = start.page.db.document!
    // Both writers draw from this one counter, so no digit is typed twice and a doubled or lost
    // one shows up in the count.
    let typed = 0
    const act = ({ page }: ReturnType<typeof writer>, letters: string) => {
      // Picked from the page as it is now, because making or breaking a dual replaces paragraphs
      // and their ids.
      const paragraph = pick(choose, paragraphsOfOrder(page.db))
      const { id, kind } = paragraph
      if (choose(2) === 0) page.send(kind === 'dual' ? 'break-dual' : 'create-dual-dialogue', { paragraphId: id })
      else {
        const field =
          kind === 'dual' ? pick(choose, ['character', 'content', 'rightCharacter', 'rightContent']) : 'content'
        const end = (paragraph[field] as { text: string } | undefined)?.text.length ?? 0
        page.send('change-content', { id, field, textOps: [{ pos: choose(end + 1), insert: letters[typed++]! }] })
      }
    }
    const [first, second] = [writer(document), writer(document)]
    // Counting down to zero inclusive gives at least one action: a start of 2 makes three.
    for (let count = choose(3); count >= 0; count--) act(first, '12345678')
    for (let count = choose(3); count >= 0; count--) act(second, '12345678')
    // Each side's batches are reworked to apply after the other's. The second page then takes the
    // first's, and the first page the second's, and both must read the same.
    const [forFirst, forSecond] = transformBatches(first.done, second.done)
    const read = applyOps(second.page.db, forFirst.flat()).document!
    expect(textsOf(applyOps(first.page.db, forSecond.flat()).document!), `seed ${seed}`).toEqual(textsOf(read))
    // White space is dropped because joining lines into a column adds line breaks, and sorting
    // leaves only the question whether each letter is there once.
    const letters = (texts: readonly string[]) => texts.join('').replace(/\s/g, '').split('').toSorted().join('')
    // The digits used so far are the start of the string: after three insertions, 123.
    expect(letters(textsOf(read)), `seed ${seed}`).toBe(letters([...textsOf(document), '12345678'.slice(0, typed)]))
  }
})

test('two speeches become one paragraph and part again, with the page that was locked there', () => {
  const script = [
    line('action', 'Rain.'),
    line('character', 'INES', { lockedPage: '12' }),
    line('dialogue', 'It is late.'),
    line('character', 'TOMAS'),
    line('parens', '(low)'),
    line('dialogue', 'No.'),
  ]
  const page = testPage({ events }, { document: newDocument('velmorapro', script) })
  const written = () =>
    paragraphsOfOrder(page.db).map(({ kind, content, lockedPage }) => [kind, content?.text, lockedPage])
  const whole = written()

  // This is a spoken line and not a name, so the handler has to go back to INES to find where the
  // speech begins.
  page.send('create-dual-dialogue', { paragraphId: 'It is late.' })
  expect(written()).toEqual([whole[0], ['dual', 'It is late.', '12']])
  const [, dual] = paragraphsOfOrder(page.db)
  page.send('break-dual', { paragraphId: dual!.id })
  // Kind, text and locked page are compared, but not ids, as the paragraphs are new ones.
  expect(written()).toEqual(whole)
})

test('a speech that nobody answered is what it was', () => {
  const script = [line('character', 'INES'), line('dialogue', 'It is late.'), line('action', 'Rain.')]
  const page = testPage({ events }, { document: newDocument('velmorapro', script) })
  const written = () => paragraphsOfOrder(page.db).map(({ kind, content }) => [kind, content?.text])
  const whole = written()
  page.send('create-dual-dialogue', { paragraphId: 'INES' })
  // Name and line have become one paragraph, and the action is the second.
  expect(written()).toHaveLength(2)
  page.send('break-dual', { paragraphId: paragraphsOfOrder(page.db)[0]!.id })
  expect(written()).toEqual(whole)
})

// Each row gives the script, the paragraph the event is sent for, and the names expected left and
// right.
test.each([
  ['the next one', ['INES', 'late', 'TOMAS', 'why', 'MARA', 'rain'], 'why', ['TOMAS', 'MARA']],
  ['the one before, where none follows', ['INES', 'late', 'TOMAS', 'why', 'dusk'], 'why', ['INES', 'TOMAS']],
  [
    'the one before, where only an empty name follows',
    ['INES', 'late', 'TOMAS', 'why', ''],
    'TOMAS',
    ['INES', 'TOMAS'],
  ],
  ['an empty one, where something happens in between', ['INES', 'late', 'dusk', 'TOMAS', 'why'], 'why', ['TOMAS', '']],
])('a speech comes beside %s', (_what, texts, paragraphId, names) => {
  // The word dusk stands for an action. An empty text equals its own upper case, so it becomes a
  // character without a name.
  const script = texts.map((text) =>
    line(text === 'dusk' ? 'action' : text === text.toUpperCase() ? 'character' : 'dialogue', text),
  )
  const page = testPage({ events }, { document: newDocument('velmorapro', script) })
  page.send('create-dual-dialogue', { paragraphId })
  const dual = paragraphsOfOrder(page.db).find(({ kind }) => kind === 'dual')
  expect([dual?.character?.text, dual?.rightCharacter?.text]).toEqual(names)
  // Apart from empty fields, the words keep their order, whichever neighbour was taken as the
  // partner.
  expect(textsOf(page.db.document!).filter(Boolean)).toEqual(texts.filter(Boolean))
})
