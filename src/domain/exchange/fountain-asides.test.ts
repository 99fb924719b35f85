/*
 * Checks that what a Fountain file holds beside its pages survives the way into a document and out
 * again. `fountainToParagraphs` hangs each aside on a paragraph, `withAsidesInPlace` turns those
 * asides into notes, stash items and beats, and `documentToFountain` writes the wanted ones back.
 * Two of the tests read the written text once more, since a first export may be spaced differently
 * from its source.
 */
import { expect, test } from 'vitest'
import { newDocument, newParagraph } from '#domain/document/builders'
import { childOrder, paragraphsOfOrder } from '#domain/document/queries'
import { sampleScript } from '#domain/document/sample-script'
import { repairOps } from '#domain/edits'
import { readBoard } from '#domain/outline'
import { documentToFountain, fountainToParagraphs, withAsidesInPlace } from '.'

const file = `# Act One

## The letter
= She finds it.

INT. HALL - DAY

[[Is it raining?]]
Rain on the glass.

/*
INT. ATTIC - DAY

Nobody.
*/

EXT. ROAD - NIGHT

A car.

## The road
= They leave.
= Nobody waves.

EXT. PIER - DAY

Waves.`

test('notes, sections and cut text of a Fountain file have their places, and leave as they came', () => {
  const document = withAsidesInPlace(newDocument('velmorapro', fountainToParagraphs(file)))
  const textsOf = (path: readonly string[]) => paragraphsOfOrder({ document }, path).map(({ content }) => content?.text)
  expect(textsOf(['document', 'order'])).toEqual([
    ...['INT. HALL - DAY', 'Rain on the glass.', 'EXT. ROAD - NIGHT', 'A car.', 'EXT. PIER - DAY', 'Waves.'],
  ])
  const [note] = paragraphsOfOrder({ document }, ['document', 'notes'])
  // The note stands on a line of its own above "Rain on the glass.", so it belongs to that second
  // paragraph and not to the heading.
  expect(note).toMatchObject({ title: { text: 'Is it raining?' }, cardId: document.order[1] })
  const [cut] = paragraphsOfOrder({ document }, ['document', 'stash'])
  // The cut text hangs on the heading behind it, EXT. ROAD, but the stash item keeps the paragraph
  // before it. The writer goes one on from there and finds the same place.
  expect(cut).toMatchObject({ previousId: document.order[1] })
  expect(textsOf(childOrder(cut!.id))).toEqual(['INT. ATTIC - DAY', 'Nobody.'])
  const { acts, inbox } = readBoard({ document })
  expect(inbox).toEqual([])
  const [beat, second] = acts[0]!.beats.map((id) => document.paragraphs[id]!)
  expect([acts.length, acts[0]!.name, beat!.title?.text, beat!.content?.text]).toEqual([
    1,
    'Act One',
    'The letter',
    'She finds it.',
  ])
  expect(second!.content?.text).toBe('They leave.\nNobody waves.')

  const written = documentToFountain(document, ['outline', 'notes', 'stash'])
  const again = withAsidesInPlace(newDocument('velmorapro', fountainToParagraphs(written)))
  // The first export puts blank lines between sections that `file` doesn't have, so the second
  // export is compared with the first.
  expect(documentToFountain(again, ['outline', 'notes', 'stash'])).toBe(written)
  for (const words of [
    '# Act One\n\n## The letter\n\n= She finds it.\n\nINT. HALL',
    '[[Is it raining?]]',
    'Nobody.\n*/',
  ])
    expect(written).toContain(words)
  // Reading takes the asides off the paragraphs, so none of their signs may be left where no
  // section is wanted.
  expect(documentToFountain(document, [])).not.toMatch(/\[\[|\/\*|#|=/)
})

/** By the published syntax, as other programs read: whatever blank lines part is a piece, and a heading is one alone. */
const headingsElsewhere = (text: string) =>
  text
    .replace(/\/\*[\s\S]*?\*\/|\[\[[\s\S]*?\]\]/g, '')
    .split(/\n{2,}/)
    .filter((piece) => /^(?:(?:INT|EXT|EST|I\/E|INT\.?\/EXT)[. ]|\.[^.\s])[^\n]*$/i.test(piece))

test('other programs find every scene of a file that has its beats and notes beside them', () => {
  const script = sampleScript({ pages: 20 })
  const scenes = paragraphsOfOrder({ document: script }).filter(({ kind }) => kind === 'scene')
  const beats = scenes.map(({ id }, index) =>
    newParagraph('outline/beat', { withId: `beat ${id}`, title: { text: `Beat ${index}` }, content: { text: 'So.' } }),
  )
  const notes = scenes.map(({ id }) => newParagraph('document/note', { title: { text: 'Rain?' }, cardId: id }))
  const told = scenes.map((scene) => ({ ...scene, beatId: `beat ${scene.id}` }))
  // The scenes in `told` keep their ids and are spread last, so they replace the script's own.
  const document = {
    ...script,
    paragraphs: {
      ...script.paragraphs,
      ...Object.fromEntries([...beats, ...notes, ...told].map((own) => [own.id, own])),
    },
    outline: { beats: beats.map(({ id }) => id) },
    notes: notes.map(({ id }) => id),
  }
  const written = documentToFountain(document, ['outline', 'notes'])
  expect(written.match(/^## Beat/gm)).toHaveLength(scenes.length)
  // Blank lines have to part a heading from its beat: with `= So.` right above it, the piece would
  // begin with that line and the scene would be missing.
  expect(headingsElsewhere(written)).toEqual(scenes.map(({ content }) => content!.text))
})

test('what belongs to no scene stays off the pages, however often it leaves and returns', () => {
  const read = (text: string) => withAsidesInPlace(newDocument('velmorapro', fountainToParagraphs(text)))
  const mara = newParagraph('outline/character', { title: { text: 'MARA' }, content: { text: 'A pilot.' } })
  const research = newParagraph('document/note', { title: { text: 'Research' }, order: [] })
  // No scene follows the sections, so they hang on "Rain.", the last paragraph. There a new title
  // ends the plan before it, which gives two beats instead of one called "Later / Much later".
  const first = read('INT. HALL\n\nRain.\n\n## Later\n= The end.\n\n## Much later\n= Nothing.')
  const { inbox } = readBoard({ document: first })
  expect(inbox.map((id) => first.paragraphs[id]!.title?.text)).toEqual(['Later', 'Much later'])

  const document = {
    ...first,
    paragraphs: { ...first.paragraphs, [mara.id]: mara, [research.id]: research },
    outline: { ...first.outline, characters: [mara.id] },
    notes: [research.id],
  }
  const written = documentToFountain(document, ['outline', 'notes', 'stash'])
  for (const words of ['## Later\n\n= The end.', 'A pilot.', '[[Research]]']) expect(written).toContain(words)
  const again = read(written)
  expect(paragraphsOfOrder({ document: again }).map(({ content }) => content?.text)).toEqual(['INT. HALL', 'Rain.'])
  expect(readBoard({ document: again }).inbox).toHaveLength(2)
})

test('a file that only holds a plan becomes a board with its acts', () => {
  const text = '# Act One\n\n## The letter\n= She finds it.\n\n## The road\n\n# Act Two\n\n## The pier'
  // Without pages the reader leaves one empty action that carries the whole plan. Three scenes
  // take its place, one for each beat, and the first keeps its id.
  const document = withAsidesInPlace(newDocument('velmorapro', fountainToParagraphs(text)))
  const { acts, inbox } = readBoard({ document })
  expect(inbox).toEqual([])
  expect(acts.map(({ name, beats }) => [name, ...beats.map((id) => document.paragraphs[id]!.title?.text)])).toEqual([
    ['Act One', 'The letter', 'The road'],
    ['Act Two', 'The pier'],
  ])
  expect(repairOps({ document })).toEqual([])
})

test('what stands before and within speeches side by side stays', () => {
  const text = 'INT. HALL\n\n/* cut */\n\n# Act One\n\nINES\nHigh [[Really?]] water.\n\nTOMAS ^\n[[No.]]\nLow water.'
  const document = withAsidesInPlace(newDocument('velmorapro', fountainToParagraphs(text)))
  // The cut text and the act hang on the cue of INES, the notes on lines within the speeches. None
  // of them may split the pair.
  expect(paragraphsOfOrder({ document }).map(({ kind }) => kind)).toEqual(['scene', 'dual'])
  const written = documentToFountain(document, ['outline', 'notes', 'stash'])
  // No `##` stands in this text, so `# Act One` is an act only because its title begins with that
  // word.
  for (const words of ['/*\ncut\n*/', '# Act One', '[[Really?]]', '[[No.]]']) expect(written).toContain(words)
})
