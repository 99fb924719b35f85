/*
 * Checks the reading and writing of Final Draft files, mostly by writing a document and reading it
 * back, or by reading small files put together from strings. The helpers at the top reduce
 * paragraphs to the fields that can be compared and wrap XML fragments into a whole file. Round
 * trips cover the script, title page, header, formats and revisions; files in the manner of other
 * programs cover markup that the writer here may not produce. Where the exact markup matters, as
 * with revision numbers and tags, the written text is searched with regular expressions instead of
 * being read back.
 */
import { expect, test } from 'vitest'
import { newTagging } from '#domain/breakdown'
import { newDocument, newParagraph } from '#domain/document/builders'
import { paragraphsOfOrder } from '#domain/document/queries'
import { sampleScript } from '#domain/document/sample-script'
import { formatSceneNumber, parseSceneNumber } from '#domain/document/scene-number'
import type { Document, Paragraph } from '#domain/document/types'
import { defaultRevisionOrder } from '#domain/history/revision-order'
import { nextRevision } from '#domain/history/snapshots'
import { readFinalDraft, writeFinalDraft } from '.'

/**
 * Ids are dropped and the scene number is compared in its written form, so that "12A" counts and
 * not how it is stored.
 */
const shown = ({ kind, content, character, rightCharacter, rightContent, format, sceneNumber }: Paragraph) => ({
  kind,
  content,
  character,
  rightCharacter,
  rightContent,
  format,
  sceneNumber: sceneNumber && formatSceneNumber(sceneNumber),
})
const told = (document: Document) => paragraphsOfOrder({ document }).map(shown)

/**
 * The second argument goes behind the content, where the tests put revisions and element settings.
 */
const file = (content: string, rest = '') =>
  `<?xml version="1.0"?><FinalDraft><Content>${content}</Content>${rest}</FinalDraft>`
/**
 * Text and attributes go in unescaped, so a test can pass entity references or markup, but has to
 * escape a plain & itself.
 */
const line = (type: string, text: string, attributes = '') =>
  `<Paragraph Type="${type}" ${attributes}><Text>${text}</Text></Paragraph>`

test('a script comes back from its own file as it was', () => {
  // Covers "wait" in "He waits", so the bold ends inside a word and the text has to be joined
  // again from several runs without a gap.
  const bold = [{ start: 3, end: 7, attrs: { b: true as const, 'text-color': 'blue' } }]
  const marked = [{ start: 0, end: 2, attrs: { highlight: 'green', 'revised-mark': 'pink', 'fdx-revision': '3' } }]
  const paragraphs = [
    newParagraph('scene', { content: { text: 'INT. HALL' }, sceneNumber: parseSceneNumber('12A') }),
    newParagraph('action', { content: { text: 'He waits & "sings".', ranges: bold } }),
    newParagraph('action', { content: { text: '' }, format: { newPage: true, align: 'center' } }),
    newParagraph('action', { content: { text: 'So be it.', ranges: marked }, format: { indent: 4, width: 20 } }),
    newParagraph('lyrics', { content: { text: 'La la' } }),
    newParagraph('dual', {
      character: { text: 'ANNA' },
      content: { text: '(low)\nGo. Now.' },
      rightCharacter: { text: 'BEN' },
      rightContent: { text: 'No.', ranges: [{ start: 0, end: 3, attrs: { i: true } }] },
    }),
  ]
  // The beat stands in the outline and not in the main order, so it is compared on its own further
  // down.
  const beat = newParagraph('outline/beat', { title: { text: 'Rain' }, content: { text: 'It\nrains.' }, inbox: true })
  const made = newDocument('velmorapro', paragraphs)
  const document: Document = {
    ...made,
    paragraphs: { ...made.paragraphs, [beat.id]: beat },
    outline: { beats: [beat.id] },
    customElements: { lyrics: { label: 'Lyrics', italic: true, indent: 5 } },
    format: { page: { paperSize: 'a4', lines: 56 }, elements: { scene: { bold: true } } },
  }
  // The line breaks and the blank line in the contact have to survive, as do the bold of the title
  // and the two separate contact fields.
  const titlePage = {
    title: { text: 'Slack Water', bold: true },
    subtitle: { text: 'Part two' },
    credit: { text: 'Written by' },
    author: { text: 'Ines Moreau' },
    source: { text: 'Based on a tide' },
    contactLeft: { text: 'Second draft\nMay 3, 2026' },
    contact: { text: 'Tide Office\n+44 20 7946 0000\n\nAgent: Jo Vale' },
  }
  const header = { left: { text: 'Slack Water', italic: true }, right: { text: '{{ pg }}' } }
  const read = readFinalDraft(writeFinalDraft({ document, titlePage, header, revisions: defaultRevisionOrder() }))
  // An element of the writer's own comes back under a kind with the prefix "fdx--", so the prefix
  // is taken off before comparing. The custom elements below are expected with it.
  expect(told(read.document).map((each) => ({ ...each, kind: each.kind.replace('fdx--', '') }))).toEqual(told(document))
  expect(paragraphsOfOrder(read, ['document', 'outline', 'beats'])).toMatchObject([
    { title: beat.title, content: beat.content, inbox: true },
  ])
  expect(read).toMatchObject({
    titlePage,
    header,
    document: {
      format: { page: { paperSize: 'a4', lines: 56 }, elements: { scene: { bold: true } } },
      customElements: { 'fdx--lyrics': { label: 'Lyrics', italic: true, indent: 5 } },
    },
  })
  // No text here is marked in cherry, so the colours of the revision order must be written even
  // when they are unused.
  expect(Object.values(read.revisions!.entries).map(({ color }) => color)).toContain('cherry')
})

test('other programs lose no word', () => {
  const { document } = readFinalDraft(
    file(
      [
        `<Paragraph Type="Action"><Text>He is </Text><Misspelled><Text>teh</Text></Misspelled><Text></Text><Text>one.</Text></Paragraph>`,
        `<Paragraph Type="Action"/>`,
        line('Singing', 'La'),
        line('Scene Heading', 'INT. HALL', 'Number="7"'),
        line('Summary', 'She waits.'),
        `<Paragraph><DualDialogue>${line('Character', 'ANNA')}${line('Parenthetical', '(low)')}${line('Dialogue', 'Go.\nNow.')}${line('Character', 'BEN')}${line('Dialogue', 'No.')}</DualDialogue></Paragraph>`,
        line('Dialogue', 'One.\r\nTwo.', 'Unheard="of"'),
      ].join(''),
    ),
  )
  // The summary has no line of its own here, as it becomes a beat. Words inside the Misspelled
  // element are kept and an empty paragraph stays. A line break splits a single dialogue into two
  // paragraphs, the second without space before it, but stays within one field in dual dialogue.
  expect(told(document)).toMatchObject([
    { kind: 'action', content: { text: 'He is teh one.' } },
    { kind: 'action', content: { text: '' } },
    { kind: 'fdx--singing', content: { text: 'La' } },
    { kind: 'scene', sceneNumber: '7' },
    { kind: 'dual', content: { text: '(low)\nGo.\nNow.' }, rightContent: { text: 'No.' } },
    { kind: 'dialogue', content: { text: 'One.' } },
    { kind: 'dialogue', content: { text: 'Two.' }, format: { spaceBefore: 0 } },
  ])
  const [beat] = paragraphsOfOrder({ document }, ['document', 'outline', 'beats'])
  expect(beat).toMatchObject({ title: { text: 'INT. HALL' }, content: { text: 'She waits.' } })
  // Index 3 is the scene heading, after two actions and the singing; it must link to the beat that
  // was made from its summary.
  expect(document.paragraphs[document.order[3]!]?.beatId).toBe(beat!.id)
})

test('notes and omitted scenes of other programs have their places, and formats say only what differs', () => {
  const note = '<ScriptNote ID="1"><Paragraph><Text>Is it raining?</Text></Paragraph></ScriptNote>'
  const omitted = `<OmittedScene>${line('Scene Heading', 'INT. ATTIC')}${line('Action', 'Nobody.')}</OmittedScene>`
  // The same attributes serve as the element's settings and as the paragraph's own. Replacing the
  // first Left" touches the alignment alone, since LeftIndent has no quote after Left, so align is
  // the one difference that may remain in the format.
  const full = 'Alignment="Left" LeftIndent="1.50" RightIndent="7.50" SpaceBefore="12" Spacing="1" StartsNewPage="No"'
  const { document } = readFinalDraft(
    file(
      [
        `<Paragraph Type="Action" ${full.replace('Left"', 'Center"')}>${note}<Text>Rain.</Text></Paragraph>`,
        `<Paragraph Type="Scene Heading" Number="4">${omitted}<Text>OMITTED</Text></Paragraph>`,
        '<Paragraph Type="Scene Heading" Number="5"><OmittedScene/><Text>OMITTED</Text></Paragraph>',
      ].join(''),
      `<ElementSettings Type="Action"><ParagraphSpec ${full}/></ElementSettings>`,
    ),
  )
  const [action, heading, empty] = paragraphsOfOrder({ document })
  // An omitted scene without content keeps its number and its omitted state.
  expect(empty).toMatchObject({ omitted: true, sceneNumber: { number: 5 } })
  expect(action).toMatchObject({ content: { text: 'Rain.' }, format: { align: 'center' } })
  expect(Object.keys(action!.format!)).toEqual(['align'])
  // The note leaves the text of the action and points back to it through cardId.
  expect(paragraphsOfOrder({ document }, ['document', 'notes'])).toMatchObject([
    { title: { text: 'Is it raining?' }, cardId: action!.id },
  ])
  const [item] = paragraphsOfOrder({ document }, ['document', 'stash'])
  // The heading stays in the script as "OMITTED", while the scene's former lines move to an item
  // in the stash, which the heading names by its id.
  expect(heading).toMatchObject({ content: { text: 'OMITTED' }, omitted: true, omittedItemId: item!.id })
  expect(item!.order!.map((id) => document.paragraphs[id]!.content!.text)).toEqual(['INT. ATTIC', 'Nobody.'])
})

// A colour word in the name decides before the ink does: the first row is blue although its ink is
// black. "Rewrite" names no colour, so the ink is used, with four hex digits for each of red,
// green and blue. Black on white says nothing either, and blue is the result.
test.each([
  ['2nd Blue Rev. (5/4/26)', '#000000000000', '#FFFFFFFFFFFF', 'blue'],
  ['Tan', '#000000000000', '#FFFFFFFFFFFF', 'buff'],
  ['Rewrite', '#0000FFFF0000', '#FFFFFFFFFFFF', 'green'],
  ['Rewrite', '#000000000000', '#FFFFFFFFFFFF', 'blue'],
])('a revision named %s in %s on %s is %s', (name, ink, paper, color) => {
  const sets = `<Revisions><Revision ID="1" Name="${name}" Color="${ink}" PageColor="${paper}"/></Revisions>`
  const { revisions } = readFinalDraft(file(line('Action', 'x'), sets))
  expect(revisions!.order.map((id) => revisions!.entries[id]?.color)).toEqual([color])
})

// The numbers are the revision that the text is marked in, where 0 means none, and the active set
// that the file names. In the second row the text is unmarked but set 2 is active, so pink goes
// on; in the last, set 1 is active without any marked text, and white is expected.
test.each([
  ['in mid-revision goes on in the colour that it was written in', 2, '2', 'pink'],
  ['that began a colour without a word goes on in that one', 0, '2', 'pink'],
  ['that says no colour in work goes on in the last that was written in', 1, '', 'blue'],
  ['without revisions begins with white pages, though it names a colour', 0, '1', 'white'],
])('a script %s', (_what, written, active, color) => {
  const sets = ['Blue', 'Pink', 'Yellow'].map((name, index) => `<Revision ID="${index + 1}" Name="${name}"/>`)
  const text = `<Paragraph Type="Action"><Text RevisionID="${written}">One.</Text></Paragraph>`
  const { revisions } = readFinalDraft(file(text, `<Revisions ActiveSet="${active}">${sets.join('')}</Revisions>`))
  expect(nextRevision(revisions, [])?.color).toBe(color)
})

// Sets 1 and 9 are both blue. Matching by colour alone would merge them, so the numbers from the
// file have to come back on the text as well as in the list of sets.
test('a file that nobody changed comes back with the revisions that its text was marked in, two of one colour apart', () => {
  const sets = [
    ['1', 'Blue Rev. (1/2/26)', '#00000000FFFF'],
    ['2', 'Pink Rev. (1/9/26)', '#FFFF0000FFFF'],
    ['9', '2nd Blue Rev. (3/1/26)', '#00000000FFFF'],
  ].map(([id, name, ink]) => `<Revision ID="${id}" Name="${name}" Color="${ink}" PageColor="#FFFFFFFFFFFF"/>`)
  const runs = '<Text RevisionID="1">One, </Text><Text RevisionID="9">two, </Text><Text RevisionID="0">three.</Text>'
  const read = readFinalDraft(
    file(`<Paragraph Type="Action">${runs}</Paragraph>`, `<Revisions ActiveSet="9">${sets.join('')}</Revisions>`),
  )
  // Collects number and words of the runs whose revision is written out; "three." was marked 0 and
  // is missing from the expected list.
  const marks = (text: string) => [...text.matchAll(/RevisionID="(\d+)">([^<]+)</g)].map(([, id, words]) => [id, words])
  const said = writeFinalDraft(read)
  expect(marks(said)).toEqual([
    ['1', 'One, '],
    ['9', 'two, '],
  ])
  expect(said).toContain('ActiveSet="9"')
  expect([...said.matchAll(/<Revision .*? ID="(\d+)"/g)].map(([, id]) => id)).toEqual(['1', '2', '9'])
  // Pink is one of the file's own sets, so its number 2 is used again and no new one is needed.
  expect(writeFinalDraft({ ...read, activeColor: 'pink' })).toContain('ActiveSet="2"')
  // None of the file's own is the one that is in work now.
  const green = writeFinalDraft({ ...read, activeColor: 'green' })
  // The number of the added set isn't fixed by the test; it is read from the output and must be
  // the one named as active.
  const [, number] = /ID="(\d+)"[^>]* Name="Green Rev."/.exec(green) ?? []
  expect(green).toContain(`ActiveSet="${number}"`)

  // What was written since then belongs to the revision that is in work there.
  const line = newParagraph('action', { content: { text: 'Four.' }, ins: true })
  const { order, paragraphs } = read.document
  const longer = { ...read.document, order: [...order, line.id], paragraphs: { ...paragraphs, [line.id]: line } }
  expect(marks(writeFinalDraft({ ...read, document: longer })).at(-1)).toEqual(['9', 'Four.'])
})

test('files that mean harm are refused, or harmless', () => {
  // Declares two entities, one with a long text and one that points to a local file, and uses both
  // in an action. The reader has to throw instead of putting either into the script.
  const entity = `<!DOCTYPE a [<!ENTITY b "${'c'.repeat(1000)}"><!ENTITY d SYSTEM "file:///etc/passwd">]><FinalDraft><Content>${line('Action', '&b;&d;')}</Content></FinalDraft>`
  expect(() => readFinalDraft(entity)).toThrow()
  // A hundred thousand nested elements, none of them closed, must end in an error.
  expect(() => readFinalDraft('<a>'.repeat(100_000))).toThrow()
  expect(() => readFinalDraft('no file')).toThrow()
})

test('a whole script comes back', () => {
  const document = sampleScript({ pages: 120 })
  expect(told(readFinalDraft(writeFinalDraft({ document })).document)).toEqual(told(document))
})

// Without a header the page number is put on the right. A right side that is set to an empty text
// counts as the writer's choice: no number is written, and the empty side is gone after reading.
test('pages have their numbers there, unless the writer wants something else', () => {
  const document = newDocument('velmorapro')
  const headerOf = (header?: object) => readFinalDraft(writeFinalDraft({ document, header })).header
  expect(headerOf()).toEqual({ right: { text: '{{ pg }}' } })
  expect(headerOf({ right: { text: '' }, left: { text: 'Blue' } })).toEqual({ left: { text: 'Blue' } })
})

test('changes are marked there as the writer wants it', () => {
  const written = writeFinalDraft({
    document: newDocument('velmorapro'),
    revisions: defaultRevisionOrder(),
    marks: { stars: false, colors: 'by-blue' },
  })
  // Joins colour and mark of each set into one string, so that a single distinct value proves both
  // to be the same throughout.
  const sets = [...written.matchAll(/<Revision Color="(.*?)".*? Mark="(.*?)"/g)].map(([, color, mark]) => color! + mark)
  // Without more than one set, the next check would hold by itself.
  expect(sets.length).toBeGreaterThan(1)
  expect(new Set(sets).size).toBe(1)
  // With stars turned off the mark is a single space, which follows the twelve digits of the
  // colour.
  expect(sets[0]).toMatch(/^#.{12} $/)
})

test('what is tagged goes along by names that other programs know, each once', () => {
  // Two taggings share label and category but not their ids. They must stay apart in the file, so
  // the second is expected as "Car (2)".
  const taggings = [
    newTagging('Car', { withId: 'one', category: 'cars' }),
    newTagging('Car', { withId: 'other', category: 'cars' }),
    newTagging('Boat', { withId: 'boat', category: 'boats' }),
  ]
  // The range covers "car" and names the second tagging; its TagNumber has to be 2, the number of
  // that definition in the list.
  const marked = newParagraph('action', {
    content: { text: 'A car.', ranges: [{ start: 2, end: 5, attrs: { 'production-tagging': 'other' } }] },
  })
  const made = newDocument('velmorapro', [marked])
  const document: Document = {
    ...made,
    paragraphs: {
      ...made.paragraphs,
      ...Object.fromEntries(taggings.map((tagging) => [tagging.id, tagging])),
    },
    production: { taggings: ['one', 'other', 'boat'] },
  }
  const category = { createdAt: 1, color: 'pink' }
  // The first category has a kind, from which the file's category id and the name "Vehicles" come
  // in place of its own label. The second has none and goes along under its own id.
  const categories = [
    { ...category, id: 'cars', label: 'Cars', kind: 'tag/vehicles' },
    { ...category, id: 'boats', label: 'Boats' },
  ]
  const file = writeFinalDraft({ document, categories })
  expect(file).toMatch(/<Text TagNumber="2">car<\/Text>/)
  expect([...file.matchAll(/<TagDefinition (.*?)\/>/g)].map(([, attributes]) => attributes)).toEqual([
    'CatId="04721a56-f54b-49c8-80ad-d53887d6b851" Id="one" Label="Car" Number="1"',
    'CatId="04721a56-f54b-49c8-80ad-d53887d6b851" Id="other" Label="Car (2)" Number="2"',
    'CatId="boats" Id="boat" Label="Boat" Number="3"',
  ])
  expect(file).toMatch(/Name="Vehicles" Number="5"/)
  // Without the categories nothing about tags may be written, although the text still holds its
  // mark.
  expect(writeFinalDraft({ document })).not.toContain('Tag')
})
