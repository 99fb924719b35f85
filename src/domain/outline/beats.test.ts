/*
 * Checks that the beats on the board and the paragraphs of the script stay in step when either is
 * edited. Small fixtures go through the op builders and `applyOps`, and the outcome is read back
 * twice: as board columns by `shown`, as script order by `script`. The fixed cases come first. A
 * seeded simulation then lets two writers edit from a common start, merges their ops, and holds
 * the result against `disagreement`, which compares the board with the laid out pages. The last
 * two tests cover `placeBeside`, whose answer feeds back into a move.
 */
import { expect, test } from 'vitest'
import { type Choose, pick, seededChoices } from '#domain/choices'
import {
  buildDocumentFormat,
  type Document,
  type DocumentState,
  mainOrder,
  newDocument,
  newParagraph,
  type OrderPath,
  orderIds,
  type Paragraph,
  paragraphsOfOrder,
} from '#domain/document'
import {
  omitSceneOps,
  type Problem,
  repairOps,
  repairProblem,
  unomitSceneOps,
  validateOrder,
  validateParagraphs,
} from '#domain/edits'
import { paginate } from '#domain/layout'
import { applyOps, completeOps, firstLineOps, followServer, type ParagraphOp } from '#domain/operations'
import { acceptOps } from '#domain/operations/simulation/server'
import { sameDocument } from '#domain/operations/simulation/sound'
import {
  addElementOps,
  allBeats,
  type BeatPlace,
  beatSection,
  beatStarts,
  connectBeatOps,
  deleteBeatOps,
  disconnectBeatOps,
  episodeDocument,
  newBeat,
  placeBeatOps,
  placeBeside,
  placedBeats,
  readBoard,
} from '.'

/**
 * The id doubles as the text. `beatId` is spread in only when given, so other lines have no such
 * key at all.
 */
const line = (id: string, kind: string, beatId?: string): Paragraph => ({
  id,
  kind,
  content: { text: id },
  ...(beatId && { beatId }),
})
/**
 * `act` marks the beat that an act begins at. A beat without it belongs to the act that is
 * running, as "b" does behind "a".
 */
const beat = (id: string, act?: string): Paragraph => ({
  ...newBeat({ withId: id, title: { text: id } }),
  ...(act && { act }),
})

/** Two acts with a beat in the inbox; "b" holds two scenes. */
function story(): DocumentState {
  // "b" begins at "2" and runs on to "4", the next line with a beat, so it holds "2", "3" and "3
  // text". "prelude" stands before all beats and belongs to none.
  const script = [
    line('prelude', 'action'),
    ...[line('1', 'scene', 'a'), line('1 text', 'action')],
    ...[line('2', 'scene', 'b'), line('3', 'scene'), line('3 text', 'action')],
    line('4', 'scene', 'c'),
  ]
  // No line of the script names "idea", and that alone puts it into the inbox.
  const beats = [beat('idea'), beat('a', 'One'), beat('b'), beat('c', 'Two')]
  // Lines and beats share one table of paragraphs; only the two orders tell them apart.
  return {
    document: {
      paragraphs: Object.fromEntries([...script, ...beats].map((paragraph) => [paragraph.id, paragraph])),
      order: script.map(({ id }) => id),
      outline: { beats: beats.map(({ id }) => id) },
    },
  }
}

/**
 * The inbox comes first even when it is empty. It then reads "inbox: " with the space at its end,
 * which the expectations have to repeat.
 */
const shown = (state: DocumentState) => {
  const { inbox, acts } = readBoard(state)
  return [`inbox: ${inbox.join(' ')}`, ...acts.map(({ name, beats }) => `${name}: ${beats.join(' ')}`)]
}
/**
 * Generated ids differ from run to run, so an id of more than ten characters is shown as "new".
 * Ids in the fixtures must stay shorter than that.
 */
const script = (state: DocumentState) => orderIds(state).map((id) => (id.length > 10 ? 'new' : id))

/**
 * The beat has to exist in `state`, and the ops are applied to the same state that they were
 * planned on.
 */
const place = (state: DocumentState, id: string, where: BeatPlace) =>
  applyOps(state, placeBeatOps(state, state.document!.paragraphs[id]!, where))

// A row holds its title, the beat, the place, the board expected and the script expected. In the
// first one "2 3 3 text" moves ahead of "1", yet the act is still called One although it now
// begins at "b". `newAct` without `afterId` lands behind all acts.
test.each([
  [
    'takes its scenes along',
    'b',
    { beforeId: 'a' },
    ['inbox: idea', 'One: b a', 'Two: c'],
    'prelude 2 3 3 text 1 1 text 4',
  ],
  [
    'leaves its act the name',
    'a',
    { afterId: 'c' },
    ['inbox: idea', 'One: b', 'Two: c a'],
    'prelude 2 3 3 text 4 1 1 text',
  ],
  [
    'begins the act that it is put in front of',
    'a',
    { beforeId: 'c' },
    ['inbox: idea', 'One: b', 'Two: a c'],
    'prelude 2 3 3 text 1 1 text 4',
  ],
  [
    'brings a heading into the story',
    'idea',
    { afterId: 'a' },
    ['inbox: ', 'One: a idea b', 'Two: c'],
    'prelude 1 1 text new 2 3 3 text 4',
  ],
  ['puts its scenes into the stash', 'b', { inbox: true }, ['inbox: idea b', 'One: a', 'Two: c'], 'prelude 1 1 text 4'],
  [
    'begins an act of its own',
    'b',
    { newAct: 'Half' },
    ['inbox: idea', 'One: a', 'Two: c', 'Half: b'],
    'prelude 1 1 text 4 2 3 3 text',
  ],
] as const)('a beat that is moved %s', (_what, id, where, board, text) => {
  const moved = place(story(), id, where)
  expect(shown(moved)).toEqual(board)
  expect(script(moved).join(' ')).toBe(text)
})

// "4" and "5" are chapters without a beat, so "c" takes only "3" along. The end of the story is
// behind the last chapter that has a beat: "b" goes behind "3" and still stands before "4".
test.each([
  ['c', { inbox: true }, '1 1.1 text 2 4 5'],
  ['c', { beforeId: 'b' }, '1 1.1 text 3 2 4 5'],
  ['a', { afterId: 'b' }, '2 1 1.1 text 3 4 5'],
  ['b', { end: true }, '1 1.1 text 3 2 4 5'],
] as const)('a beat of a book takes its chapter along, and none that has no beat: %s %o', (id, where, text) => {
  // "1.1" is a lower heading and does not end the chapter, so it moves with "1".
  const chapters = [
    ...[line('1', 'heading-1', 'a'), line('1.1', 'heading-2'), line('text', 'general')],
    ...[line('2', 'heading-1', 'b'), line('3', 'heading-1', 'c'), line('4', 'heading-1'), line('5', 'heading-1')],
  ]
  const beats = [beat('a'), beat('b'), beat('c')]
  const book: DocumentState = {
    document: {
      paragraphs: Object.fromEntries([...chapters, ...beats].map((paragraph) => [paragraph.id, paragraph])),
      order: chapters.map((paragraph) => paragraph.id),
      outline: { beats: beats.map((paragraph) => paragraph.id) },
    },
  }
  const moved = place(book, id, where)
  expect(script(moved).join(' ')).toBe(text)
  expect(disagreement(moved.document!)).toBeUndefined()
})

// The stash must be empty afterwards; scenes left in it would exist there and in the script at
// once.
test('a beat that comes back from the inbox brings the scenes that it left with', () => {
  const away = place(story(), 'b', { inbox: true })
  const back = place(away, 'b', { afterId: 'c' })
  expect(script(back)).toEqual(['prelude', '1', '1 text', '4', '2', '3', '3 text'])
  expect(back.document?.stash).toEqual([])
})

test('a beat takes the line of an omitted scene along; the scene may come back before it', () => {
  const state = story()
  const omitted = applyOps(state, omitSceneOps(state, '3', { itemId: 'item', placeholderId: 'line' })!)
  const away = place(omitted, 'b', { inbox: true })
  // "b" leaves with "2" and with the line that stands for the omitted "3".
  expect(script(away)).toEqual(['prelude', '1', '1 text', '4'])
  expect(script(place(away, 'b', { afterId: 'a' }))).toEqual(script(omitted))

  const returned = applyOps(away, unomitSceneOps(away, away.document!.paragraphs['item']!))
  // The place that "3" was omitted from is away with the beat, so the scene comes back at the end
  // of the script.
  expect(script(returned)).toEqual(['prelude', '1', '1 text', '4', '3', '3 text'])
  expect(shown(returned)).toEqual(shown(away))
  const back = place(returned, 'b', { afterId: 'a' })
  // Only "2" returns with the beat. "3" stays where it came back, and the line that stood for it
  // is not brought in again.
  expect(script(back)).toEqual(['prelude', '1', '1 text', '2', '4', '3', '3 text'])
  expect(back.document?.stash).toEqual([])
})

test('a beat that begins elsewhere leaves the text where it is', () => {
  const state = story()
  const connected = applyOps(state, connectBeatOps(state, state.document!.paragraphs['idea']!, '3'))
  expect(shown(connected)).toEqual(['inbox: ', 'One: a b idea', 'Two: c'])
  expect(script(connected)).toEqual(script(state))
  // "4" already has a beat. "c" loses its only paragraph and falls into the inbox, while the name
  // Two passes to "idea".
  const instead = applyOps(state, connectBeatOps(state, state.document!.paragraphs['idea']!, '4'))
  expect(shown(instead)).toEqual(['inbox: c', 'One: a b', 'Two: idea'])
})

// Placing "idea" created an empty heading, which its deletion removes again. "a" begins at written
// scenes: they stay, and the name One passes on to "b".
test('an empty heading goes with its beat, written scenes stay', () => {
  const state = place(story(), 'idea', { end: true })
  expect(script(applyOps(state, deleteBeatOps(state, 'idea')))).toEqual(script(story()))
  const without = applyOps(state, deleteBeatOps(state, 'a'))
  expect(script(without)).toEqual(script(state))
  expect(shown(without)).toEqual(['inbox: ', 'One: b', 'Two: c idea'])
})

test('the first beat begins at the line that a script waits with, and behind the title of a book', () => {
  const kinds = (edition: 'velmorapro' | 'quorvel') => {
    const empty = { document: newDocument(edition) }
    const planned = applyOps(empty, placeBeatOps(empty, beat('a'), { end: true }))
    return paragraphsOfOrder(planned).map(({ kind, beatId }) => [kind, beatId])
  }
  expect(kinds('velmorapro')).toEqual([['scene', 'a']])
  expect(kinds('quorvel')).toEqual([
    ['title', undefined],
    ['heading-1', 'a'],
  ])
})

test('an episode takes its beats with what they refer to, and leaves the rest of the series', () => {
  const state = story()
  const series = applyOps(state, [
    ...addElementOps(state, 'characters', { withId: 'ines', title: 'Ines' }),
    ...addElementOps(state, 'storylines', { withId: 'road', title: 'The road' }),
    ['set-fields', { id: 'b', old: {}, new: { references: { ines: true } } }],
  ])
  // "b" refers to Ines, so she comes along. No chosen beat refers to the storyline, and "idea" was
  // not chosen, so both are left out. Nothing may be left to repair.
  const episode = { document: episodeDocument(series, ['a', 'b']) }
  const titles = (of: OrderPath) => paragraphsOfOrder(episode, of).map(({ title }) => title?.text)
  expect(readBoard(episode).inbox).toEqual([])
  expect(titles(['document', 'outline', 'beats'])).toEqual(['a', 'b'])
  expect(titles(['document', 'outline', 'characters'])).toEqual(['Ines'])
  expect(titles(['document', 'outline', 'storylines'])).toEqual([])
  expect(repairOps(episode)).toEqual([])
})

const places = (state: DocumentState, choose: Choose): BeatPlace => {
  // "gone" is no beat's id. It covers a neighbour that has been deleted, where `putBeat` falls
  // back to the end of the story or leaves the board alone.
  const other = pick(choose, [...allBeats(readBoard(state)), 'gone'])
  return pick<BeatPlace>(choose, [
    { afterId: other },
    { beforeId: other },
    { inbox: true },
    { end: true },
    { newAct: `Act ${choose(9)}`, afterId: other },
  ])
}

/** What writers do on the board and in the script. */
function anyEdit(state: DocumentState, choose: Choose): ParagraphOp[] {
  const known = allBeats(readBoard(state)).map((id) => state.document!.paragraphs[id]!)
  // With no beat left, a new one that the document does not hold yet takes its place. Deleting is
  // the one case that has to check for this.
  const one = known.length > 0 ? pick(choose, known) : newBeat()
  const lines = paragraphsOfOrder(state, mainOrder)
  const some = pick(choose, lines)
  switch (choose(8)) {
    case 0:
      return placeBeatOps(state, newBeat(), places(state, choose))
    case 1:
      return known.length > 0 ? deleteBeatOps(state, one.id) : []
    case 2:
      return connectBeatOps(state, one, some.id)
    case 3:
      return disconnectBeatOps(state, one.id)
    case 4:
      // The last line is kept, since the next edit picks one from the script. Removing a line that
      // a beat begins at sends that beat to the inbox.
      return lines.length > 1 ? [['remove-paragraphs-after', { paragraphs: [some] }]] : []
    case 5: {
      const paragraphs = [newParagraph('action', { content: { text: 'New' } })]
      return [['insert-paragraphs-after', { after: some.id, paragraphs }]]
    }
    default:
      return placeBeatOps(state, one, places(state, choose))
  }
}

function write(state: DocumentState, choose: Choose, edits: number): { state: DocumentState; ops: ParagraphOp[] } {
  const done: ParagraphOp[] = []
  let current = state
  for (let count = 0; count < edits; count++) {
    // Both lists of ops are worked out before the edit is applied, so the second meets a state
    // that it was not planned on. The `late` ones below are planned on the state after it.
    for (const ops of [anyEdit(current, choose), firstLineOps(current)]) {
      const complete = completeOps(current, ops)
      current = applyOps(current, complete)
      // The completed ops are collected in the order in which they were applied, so that they can
      // be replayed for the other writer.
      done.push(...complete)
    }
    const late = completeOps(current, firstLineOps(current))
    current = applyOps(current, late)
    done.push(...late)
  }
  return { state: current, ops: done }
}

/** The board has every beat once, and those of the story in the order in which the pages tell them. */
function disagreement(document: Document): string | undefined {
  const board = readBoard({ document })
  const shownBeats = allBeats(board)
  const all = document.outline?.beats ?? []
  if (new Set(shownBeats).size < shownBeats.length) return 'a beat is there twice'
  // Looked at from both sides: a beat missing from the board, and one on the board that the
  // outline does not list.
  if (all.some((id) => !shownBeats.includes(id)) || shownBeats.some((id) => !all.includes(id))) return 'a beat is lost'
  const pages = paginate(document, buildDocumentFormat('velmorapro', document))
  // The pages may still name a beat that is deleted, which the board cannot show, so those are
  // dropped before the orders are compared.
  const told = [...new Set(pages.beatIds)].filter((id) => document.paragraphs[id])
  if (told.join() !== placedBeats(board).join()) return 'the script tells the beats in another order'
  const [id] = told
  // `beatStarts` passes over a link to a deleted beat, so the section on the board may run past a
  // line where the pages begin another. The scenes are compared only when there is no such link.
  const isDangling = document.order.some((each) => {
    const { beatId } = document.paragraphs[each]!
    return beatId && !document.paragraphs[beatId]
  })
  const same = !id || isDangling || pages.nodes[id]?.paragraphIds.join() === beatSection({ document }, id).ids.join()
  return same ? undefined : 'a beat holds other scenes on the board than in the script'
}

/** What a document is relieved of when it is opened: links to beats that are gone, and those that are there twice. */
const beatProblems = (state: DocumentState): Problem[] =>
  [...validateParagraphs(state, mainOrder), ...validateOrder(state, mainOrder)].filter(
    ({ problem }) => problem === 'nil-beat' || problem === 'duplicate-beat-ids',
  )

test('board and script agree, whatever one writer or two at once do', () => {
  for (let seed = 1; seed <= 150; seed++) {
    // One source of choices serves the whole round, and a seed repeats it exactly. An additional
    // draw anywhere shifts all later ones.
    const choose = seededChoices(seed)
    const start = write(story(), choose, choose(4)).state
    const [anna, ben] = [write(start, choose, 1 + choose(3)), write(start, choose, 1 + choose(3))]
    const label = `seed ${seed}`
    expect(disagreement(anna.state.document!), label).toBeUndefined()
    // Alone nobody leaves anything to repair.
    expect(beatProblems(anna.state), label).toEqual([])
    // The server has Anna's ops first and fits Ben's in behind them. Ben, who has already applied
    // his own, then hears of Anna's, and both ways must end in the same document.
    const { document, others } = acceptOps(anna.state.document!, [anna.ops], [ben.ops])
    const followed = followServer(ben.state, [anna.ops], [ben.ops])
    expect(others, label).toBeDefined()
    expect(sameDocument(followed.state.document, document), label).toBe(true)
    expect(disagreement(document), label).toBeUndefined()
    const repaired = applyOps(
      { document },
      beatProblems({ document }).flatMap((problem) => repairProblem({ document }, problem)),
    )
    expect(disagreement(repaired.document!), label).toBeUndefined()
    // Compared with the board before the repair: where two lines name one beat, the repair has to
    // keep the first, or the beats would change their order.
    expect([...beatStarts(repaired).keys()], label).toEqual(placedBeats(readBoard({ document })))
  }
}, 60_000)

test('up and down no act ends, and no scene leaves the script', () => {
  // "a" would leave for the inbox by going up, and "c" is the only beat of its act, so both stay.
  // Sideways "a" may enter the inbox, behind "idea".
  const board = readBoard(story())
  expect(placeBeside(board, 'a', 'up')).toBeUndefined()
  expect(placeBeside(board, 'c', 'up')).toBeUndefined()
  expect(placeBeside(board, 'b', 'down')).toEqual({ beforeId: 'c' })
  expect(placeBeside(board, 'a', 'left')).toEqual({ afterId: 'idea' })
})

test('beats that are sent into the next act one after the other keep their order there', () => {
  let state = place(story(), 'idea', { newAct: 'Three' })
  for (const id of ['a', 'b']) {
    // Two steps lead from One through Two into Three, and the board is read anew for the second.
    // When "b" leaves, One has no beat left and is gone.
    state = place(state, id, placeBeside(readBoard(state), id, 'right')!)
    state = place(state, id, placeBeside(readBoard(state), id, 'right')!)
  }
  expect(shown(state)).toEqual(['inbox: ', 'Two: c', 'Three: idea a b'])
})
