/*
 * Checks the way of a script out to a file and home again. A test writes a script with
 * writeFinalDraft, edits the XML by replacing strings, as another program might have done, and
 * hands it to reImport. Then it looks at the operations, the lists of added, deleted and edited
 * ids, or the resulting script. Taking ids out of the XML, or putting others in, makes the import
 * find paragraphs by their words. Tests with a third argument to reImport compare the file with an
 * earlier version instead of the current script.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document/builders'
import { buildDocumentFormat } from '#domain/document/document-format'
import { paragraphsOfOrder } from '#domain/document/queries'
import { sampleScript } from '#domain/document/sample-script'
import { parseSceneNumber } from '#domain/document/scene-number'
import type { Document, Paragraph } from '#domain/document/types'
import { lockPages, paginate } from '#domain/layout'
import { applyOps, type ParagraphOp } from '#domain/operations'
import { baseOfFile, reImport, versionOfFile, writeFinalDraft } from '.'

const text = (kind: string, words: string, fields: Partial<Paragraph> = {}) =>
  newParagraph(kind, { content: { text: words }, ...fields })

/** With everything that no file carries. */
function script(): Document {
  // Stands outside the order and hangs on the dialogue by its `alts`, so an import that rebuilds
  // the paragraphs from the order alone would lose it.
  const alternate = text('dialogue', 'Never.')
  const note = newParagraph('document/note', { title: { text: 'Ask Tomas' } })
  const made = newDocument('velmorapro', [
    text('scene', 'int. hall - day', { sceneNumber: parseSceneNumber('4A'), beatId: 'beat', lockedPage: '3' }),
    newParagraph('action', {
      content: {
        text: 'The keeper counts the steps, all of them.',
        ranges: [
          { start: 4, end: 10, attrs: { 'production-tagging': 'tag', b: true } },
          { start: 23, end: 28, attrs: { 'paragraph-link': note.id } },
        ],
      },
    }),
    text('action', 'One line.\nAnother line.'),
    text('character', 'ines'),
    text('dialogue', 'No.', { alts: [alternate.id] }),
    text('lyrics', 'La la'),
    text('action', 'Gone already.', { del: true }),
    newParagraph('dual', {
      character: { text: 'anna' },
      content: { text: '(low)\nGo.' },
      rightCharacter: { text: 'ben' },
      rightContent: { text: 'No.' },
    }),
  ])
  // These go into the paragraphs but not into the order. They have to outlive an import although
  // the file has no paragraph for them.
  const others = [alternate, note, text('stash-item', ''), newParagraph('outline/beat', { withId: 'beat' })]
  return {
    ...made,
    paragraphs: { ...made.paragraphs, ...Object.fromEntries(others.map((other) => [other.id, other])) },
    notes: [note.id],
    stash: [others[2]!.id],
    outline: { beats: ['beat'] },
    customElements: { lyrics: { label: 'Lyrics', italic: true } },
  }
}

/**
 * `changed` comes from applying the operations to the script, so the tests check that these are
 * enough by themselves. Without an exported version the script itself is what the file is compared
 * with.
 */
const after = (document: Document, file: string) => {
  const result = reImport(document, file)
  const { document: changed } = applyOps({ document }, result.ops)
  return { ...result, changed: changed! }
}
const told = (document: Document) => paragraphsOfOrder({ document }).map(({ kind, content }) => [kind, content?.text])

// With ids, paragraphs are paired by name; without them, each has to be found by its words. Both
// ways must end without a single operation, or a mere round trip would leave traces in the script.
test.each([
  ['as it was written', (file: string) => file],
  ['without ids', (file: string) => file.replace(/ id="[^"]*"/g, '')],
])('a file that nobody has changed changes nothing (%s)', (_what, edit) => {
  for (const document of [script(), sampleScript({ pages: 20 })])
    expect(reImport(document, edit(writeFinalDraft({ document }))).ops).toEqual([])
})

test('what was changed elsewhere comes home, and nothing else is touched', () => {
  const document = script()
  // The gap skips the character "ines", so `speech` is the first "No.", the one that gets a new
  // paragraph put before it.
  const [heading, action, lines, , speech] = document.order
  // The heading is lower case in the script but stands in capitals in the file, so the replacement
  // has to look for capitals. `$&` puts the matched start of the dialogue back behind the new
  // action, which has no id.
  const file = writeFinalDraft({ document })
    .replace('INT. HALL - DAY', 'INT. TOWN HALL - DAY')
    .replace(' counts ', ' climbs ')
    .replace('La la', 'La la la')
    .replace(
      /<Paragraph Type="Dialogue" id="[^"]*">\s*<Text>No/,
      '<Paragraph Type="Action"><Text>New.</Text></Paragraph>$&',
    )
  const { changed, added, deleted, edited } = after(document, file)
  // "Gone already." isn't in the file either, but it was marked as deleted before and doesn't
  // count as deleted now. Edited are the heading, the first action and the lyrics.
  expect([added.length, deleted.length, edited.length]).toEqual([1, 0, 3])
  // The new word keeps the capitals of the file, while letters that were there before keep the
  // lower case of the script. Scene number, beat and locked page have to stay too.
  expect(changed.paragraphs[heading!]).toEqual({
    ...document.paragraphs[heading!],
    content: { text: 'int. TOWN hall - day' },
  })
  // "counts" and "climbs" have six letters each, so the ranges before and behind the word keep
  // their numbers.
  expect(changed.paragraphs[action!]!.content).toEqual({
    text: 'The keeper climbs the steps, all of them.',
    ranges: document.paragraphs[action!]!.content!.ranges,
  })
  // `toBe` asks for the same object: a paragraph in which the file changed nothing is handed on
  // and not built anew.
  expect(changed.paragraphs[lines!]).toBe(document.paragraphs[lines!])
  expect(changed.paragraphs[speech!]).toBe(document.paragraphs[speech!])
  // The paragraph marked as deleted is back behind the lyrics, which it followed before.
  expect(told(changed).map(([, words]) => words)).toEqual([
    ...[
      'int. TOWN hall - day',
      'The keeper climbs the steps, all of them.',
      'One line.\nAnother line.',
      'ines',
      'New.',
    ],
    ...['No.', 'La la la', 'Gone already.', '(low)\nGo.'],
  ])
  for (const field of ['notes', 'stash', 'outline'] as const) expect(changed[field]).toEqual(document[field])
})

test('a file without ids keeps the paragraphs that it still has', () => {
  const document = sampleScript({ pages: 30 })
  // One paragraph is taken out before writing, so the file lacks it. Everything behind it moves up
  // by one, and pairing by mere position would go wrong from there on.
  const gone = document.order[40]!
  const { [gone]: _gone, ...paragraphs } = document.paragraphs
  const shorter = { ...document, paragraphs, order: document.order.filter((id) => id !== gone) }
  const file = writeFinalDraft({ document: shorter })
    .replace(/ id="[^"]*"/g, '')
    .replace('slowly', 'quickly')
  const { changed, isOlder, added, deleted, edited } = after(document, file)
  expect(isOlder).toBe(true)
  // The paragraph with "quickly" must be recognised by its other words. Otherwise it would count
  // as one deleted and one added, and would lose what the file doesn't know of it.
  expect([added.length, deleted.length, edited.length]).toEqual([0, 1, 1])
  expect(changed.order).toEqual(shorter.order)
})

// Three paragraphs share the name "same". Each one in the file takes the first of that name that
// is still free, so the second gets "Two." and the third "Three.".
test('pieces with one name, as pasting and splitting leave them, each keep their paragraph', () => {
  const document = newDocument(
    'velmorapro',
    ['One.', 'Two.', 'Three.'].map((words) => text('action', words, { fdxId: 'same' })),
  )
  const { changed } = after(document, writeFinalDraft({ document }).replace('Two.', 'Two, and more.'))
  expect(changed.order).toEqual(document.order)
  expect(told(changed).map(([, words]) => words)).toEqual(['One.', 'Two, and more.', 'Three.'])
})

test('moved scenes move', () => {
  const document = newDocument(
    'velmorapro',
    ['A.', 'B.', 'C.', 'D.'].map((words) => text('action', words)),
  )
  const [a, b, c, d] = document.order as [string, string, string, string]
  const { ops, changed } = after(document, writeFinalDraft({ document: { ...document, order: [a, c, d, b] } }))
  expect(changed.order).toEqual([a, c, d, b])
  // Going from A B C D to A C D B takes one move, that of B; C and D keep their order and aren't
  // touched.
  expect(ops.map(([kind]) => kind)).toEqual(['paragraphs/move'])
})

test('what was written here since the file left stays beside what was written there', () => {
  const exported = newDocument(
    'velmorapro',
    ['One.', 'Two.', 'Three.'].map((words) => text('action', words)),
  )
  const [one, two] = exported.order as [string, string]
  const own = text('action', 'New here.')
  const { document } = applyOps({ document: exported }, [
    ['change-content', { id: one, textOps: [{ pos: 0, insert: 'Not ' }] }],
    ['insert-paragraphs-after', { after: two, orderPath: ['document', 'order'], paragraphs: [own] }],
  ])
  // Written from the exported version, so it has neither "Not " nor "New here.". Without that
  // version for comparison, both would look as if they had been deleted in the file.
  const file = writeFinalDraft({ document: exported }).replace('One.', 'One, there.').replace('Three.', 'Three, there.')
  // Older programs know no ids, and some give none to what is new.
  for (const edited of [
    file,
    file.replace(/ id="[^"]*"/g, ''),
    file.replace(/ id="[^"]*"(?=[^>]*>\s*<Text>One)/, ''),
  ]) {
    // The script has moved on while the file is held against `exported`; the operations found
    // there are then fitted to the current script.
    const { ops } = reImport(document!, edited, exported)
    const { document: changed } = applyOps({ document: document! }, ops)
    // Both changes to the first paragraph meet in one text: "Not " from here and ", there" from
    // the file.
    expect(told(changed!).map(([, words]) => words)).toEqual(['Not One, there.', 'Two.', 'New here.', 'Three, there.'])
  }
})

test('a file is held against the version that it was made from, and what was written since then stays', () => {
  const lines = ['One.', 'Two.', 'Three.', 'Four.', 'Five.'].map((words) => text('action', words))
  // The three versions share their paragraphs, and so the ids: they are the first one, four and
  // five of the same lines.
  const [first, sent, now] = [1, 4, 5].map((count) => newDocument('velmorapro', lines.slice(0, count)))
  const edited = writeFinalDraft({ document: sent! })
    .replace('Two.', 'Two, there.')
    .replace(/<Paragraph[^>]*>\s*<Text[^>]*>Three\.[\s\S]*?<\/Paragraph>/, '')
  // The file says One, "Two, there." and Four. Of these, `now` and `sent` lack one text each and
  // `first` lacks two. `now` has three texts that the file hasn't, `sent` just two, so `sent` is
  // taken.
  const found = versionOfFile(edited, [now!, sent!, first!])
  expect(found).toBe(sent)
  // "Three." goes because `sent` had it and the file doesn't. "Five." stays because `sent` didn't
  // know it.
  const said = paragraphsOfOrder({ document: reImport(now!, edited, found).document })
  expect(said.map(({ content }) => content?.text)).toEqual(['One.', 'Two, there.', 'Four.', 'Five.'])
})

test('two people get one file, and what the first brings home stays when the second comes', () => {
  const sent = newDocument(
    'velmorapro',
    ['One.', 'Two.', 'Three.'].map((words) => text('action', words)),
  )
  const file = writeFinalDraft({ document: sent })
  // Puts a paragraph without an id behind "Three.", as somebody would who goes on writing at the
  // end.
  const withAda = (words: string) =>
    file.replace(/Three\.[\s\S]*?<\/Paragraph>/, `$&<Paragraph Type="Action"><Text>${words}</Text></Paragraph>`)
  const bring = (document: Document, edited: string, last?: ReturnType<typeof reImport>['exported']) =>
    reImport(document, edited, baseOfFile(edited, last, sent))
  const words = (document: Document) => paragraphsOfOrder({ document }).map(({ content }) => content?.text)
  const first = bring(sent, withAda('Ada was here.'))
  expect(words(first.document)).toHaveLength(4)
  // This file knows nothing of Ada's line. Both possible bases lack its "Two, there.", but the one
  // with Ada's line has two texts more than the file and the sent one has one. So the sent one is
  // taken, and her line doesn't count as deleted.
  const second = bring(first.document, file.replace('Two.', 'Two, there.'), first.exported)
  expect(second.deleted).toEqual([])
  expect(words(second.document)).toEqual(['One.', 'Two, there.', 'Three.', 'Ada was here.'])
  // Whoever goes on in their own file changes what it changed before.
  const next = bring(first.document, withAda('Ada is here.'), first.exported)
  // Her line is changed and not doubled: "Ada was here." and "Ada is here." share two of four
  // different words, which is just the half needed to count as one paragraph.
  expect(words(next.document)).toEqual(['One.', 'Two.', 'Three.', 'Ada is here.'])
})

test('a file that left later than the last one that is known of doubles nothing', () => {
  const known = newDocument(
    'velmorapro',
    ['One.', 'Two.', 'Three.'].map((words) => text('action', words)),
  )
  const [one, two, three] = known.order as [string, string, string]
  const write = (id: string, insert: string): ParagraphOp => ['change-content', { id, textOps: [{ pos: 0, insert }] }]
  const own = text('action', 'New here.')
  // `sent` is what the file is really made from, but reImport is given the older `known`. It has
  // to tell from the file's own words which newer texts were already in it.
  const { document: sent } = applyOps({ document: known }, [
    write(one, 'Not '),
    write(two, 'Not '),
    ['insert-paragraphs-after', { after: two, orderPath: ['document', 'order'], paragraphs: [own] }],
  ])
  // Written after the file left, so the file still says "Three.", which is nearer to `known` than
  // to the script. That is why "Not Three." has to stay at the end of this test.
  const { document: now } = applyOps({ document: sent! }, [write(three, 'Not ')])
  const file = writeFinalDraft({ document: sent! }).replace('Not Two.', 'Not Two, there.')
  for (const edited of [file, file.replace(/ id="[^"]*"/g, '')]) {
    const { document: changed } = applyOps({ document: now! }, reImport(now!, edited, known).ops)
    const words = told(changed!).map(([, own]) => own)
    expect(words.slice(0, 3)).toEqual(['Not One.', 'Not Two, there.', 'New here.'])
    // Four and not five: "New here." stands in both the script and the file, and must be taken for
    // one paragraph.
    expect(words).toHaveLength(4)
  }
  const { document: changed } = applyOps({ document: now! }, reImport(now!, file, known).ops)
  expect(changed!.paragraphs[three]!.content!.text).toBe('Not Three.')
})

test('each file is compared with the one before it, also after that was taken back', () => {
  const first = newDocument('velmorapro', [text('action', 'Two beers.'), text('action', 'Night.')])
  // Each file is made from `first`, so its words are the whole new text and not a change on top of
  // the last file.
  const send = (words: string) => writeFinalDraft({ document: first }).replace('Two beers.', words)
  const say = (document: Document) => told(document)[0]![1]
  const home = reImport(first, send('Two warm beers.'), first)
  expect(say(home.document)).toBe('Two warm beers.')
  // The script says "Two warm beers." by now. Each file is compared with that, so the result has
  // to be exactly what the file says, also where it goes back to the first wording.
  for (const words of ['Three beers.', 'Two beers.', 'Three warm beers.'])
    expect(say(reImport(home.document, send(words), home.exported).document)).toBe(words)
  // The same file a second time has nothing new to say.
  expect(reImport(home.document, send('Two warm beers.'), home.exported).ops).toEqual([])
  // Here the script is back at `first`, although the last export still has the warm beers.
  // Compared with that export the file would change nothing, so the version before it has to be
  // used.
  expect(say(reImport(first, send('Two warm beers.'), home.exported).document)).toBe('Two warm beers.')
})

test('ids that another program has made up part no paragraph from its comments', () => {
  const document = sampleScript({ pages: 120 })
  let count = 0
  // The made-up ids match no paragraph of the script, so this first import has to pair everything
  // by its words.
  const renamed = writeFinalDraft({ document }).replace(/(<Paragraph[^>]*) id="[^"]*"/g, (_all, start) => {
    count += 1
    return `${start} id="made-${count}"`
  })
  const home = reImport(document, renamed, document)
  expect(home.ops).toEqual([])
  // Takes the first text of at least 30 letters. The match includes the opening tag, which is why
  // the replacement brings it along.
  const [said] = /<Text>[^<]{30,}/.exec(renamed)!
  // The new words have nothing to do with the old ones, so words can't pair this paragraph. It is
  // found by the made-up id that the first import noted in `exported`.
  const next = reImport(document, renamed.replace(said, '<Text>Other words, every one'), home.exported)
  expect([next.added.length, next.deleted.length, next.edited.length]).toEqual([0, 0, 1])
})

test('pages that were locked since a file left begin where they did, and a beat goes on behind its first scene', () => {
  const sent = sampleScript({ pages: 8, seed: 3 })
  const format = buildDocumentFormat('velmorapro', sent)
  const { document: locked } = applyOps({ document: sent }, lockPages(sent, paginate(sent, format))!.ops)
  const scenes = sent.order.filter((id) => sent.paragraphs[id]!.kind === 'scene')
  // Three scenes in a row, from the third of the script on. The file loses the first of them, the
  // second stays, and the third goes to the end.
  const [first = '', second = '', third = ''] = scenes.slice(2)
  const place = (id: string) => sent.order.indexOf(id)
  // The beat begins at the very scene that the file won't have, so it needs a new place.
  const heading = { ...locked.paragraphs[first]!, beatId: 'beat' }
  const beat = newParagraph('outline/beat', { withId: 'beat' })
  const document: Document = {
    ...locked,
    paragraphs: { ...locked.paragraphs, [first]: heading, beat },
    outline: { beats: ['beat'] },
  }
  // One scene is gone, the one behind the next goes to the end, and so does a line at the top of a page.
  const top = locked.order.find((id) => sent.paragraphs[id] && locked.paragraphs[id]!.lockedPage === '2')
  const moved = [...sent.order.slice(place(third), place(scenes[5]!))]
  const order = sent.order.filter((_id, at) => at < place(first) || at >= place(second))
  const left = order.filter((id) => id !== top && !moved.includes(id))
  // Written from `sent`, which has neither the locked pages nor the beat. Both have to come from
  // the current script.
  const file = writeFinalDraft({ document: { ...sent, order: [...left, ...moved] } })
  const home = reImport(document, file, sent)
  const pages = (version: Document) => version.order.flatMap((id) => version.paragraphs[id]!.lockedPage ?? [])
  const all = pages(locked)
  // The pages that are left must follow each other as before, without one that is new or stands
  // twice; at most two may be lost.
  expect(pages(home.document)).toEqual(all.filter((page) => pages(home.document).includes(page)))
  expect(pages(home.document).length).toBeGreaterThan(all.length - 3)
  // The beat passes from the scene that is gone to the next paragraph that stayed in its place.
  expect(home.document.paragraphs[second]!.beatId).toBe('beat')
  // Paragraphs that moved count as edited even where their words are the same. Others may be in
  // the list as well.
  expect(home.edited).toEqual(expect.arrayContaining(moved))
})
