/*
 * Checks the papers from outside: a sample schedule is laid out, and the texts on its sheets are
 * compared with what a reader should find. Most tests share one source and never change it; those
 * that need another state apply operations to its document and build a new index from the result.
 * Other tests hold papers against the call sheet, or check the choice of ids, the resource table
 * and the names of boards. Many expectations depend on the sample's size of three days with two
 * strips each.
 */
import { expect, test } from 'vitest'
import type { Sheet } from '#domain/layout'
import { applyOps, type ParagraphOp } from '#domain/operations'
import {
  clockText,
  duplicateBoard,
  entityById,
  type NamedBoard,
  numberedBoardName,
  omitStrips,
  scheduleIndex,
  setFields,
  unschedule,
} from '#domain/schedule'
import { addShot } from '#domain/shots'
import { callSheetDay } from '../call-sheet/day'
import { csvOf } from '../csv'
import { samplePapers } from '../testing/sample-papers'
import {
  boardName,
  boardOf,
  filterText,
  type PaperChoice,
  paperLanguages,
  paperPages,
  reportedIds,
  resourceTable,
  sidesOfDay,
} from '.'
import { stripFacts } from './strip-facts'

/** Three days of two scenes each. */
const { source, boardId } = samplePapers({ scenes: 6, days: 3, resources: 8 })
/**
 * Read once from the shared source; tests that edit a document have to look into their own index.
 */
const board = source.index.boards[boardId]!
const [day1, day2] = board.dayIds as [string, string]
/**
 * In shooting order, so 0 and 1 are on the first day, 2 and 3 on the second, 4 and 5 on the third.
 */
const stripIds = board.dayIds.flatMap((id) => board.days[id]!.itemIds)

/**
 * A sheet as a list of strings, one for each text with its runs joined; pictures and rules don't
 * show up in it.
 */
const written = ({ texts }: Sheet) => texts.map(({ runs }) => runs.map(({ text }) => text).join(''))
const pages = (choice: Partial<PaperChoice>) =>
  paperPages(source, { kind: 'board', boardId, ...choice }).sheets.map(written)

test('a board prints what is shown, and says what that is: days stay when their strips are filtered out', () => {
  // The first category of the sample is the cast, and its member is taken from the first strip, so
  // the filter names someone who is really there.
  const [cast] = source.categories
  const [castId] = board.strips[stripIds[0]!]!.resourceIds
  const filter = filterText(source, {
    matchMode: 'and',
    filterOrder: ['who', 'open', 'when'],
    filters: {
      who: { filterKind: 'resource', categoryId: cast!.id, resourceIds: { [castId!]: true }, operator: 'contains' },
      open: { filterKind: 'column', column: 'set', operator: '=' },
      when: { filterKind: 'column', column: 'timeOfDay', operator: '=', value: 'DAY' },
    },
  })
  // Only one strip is shown, but all three days stay, and their sums still count the hidden
  // strips.
  const [page] = pages({ ids: stripIds.slice(0, 1), view: { columns: ['timeOfDay', 'pages'] }, filter })
  const said = 'Filtered: Cast contains Resource 1 and D/N is DAY'
  // The first four texts are the page's head: the project, the title and the two lines on when it
  // was made. The open filter has no value and is missing from the sentence.
  expect(page!.slice(4)).toEqual([
    `Main Schedule  ${said}`,
    'Sums are of whole days.',
    ...['Strip', 'D/N', 'Pages'],
    ...['Day 1 of 3', 'Mon, May 4, 2026', '5/8', '1', 'DAY', '1/8'],
    ...['Day 2 of 3', 'Tue, May 5, 2026', '2'],
    ...['Day 3 of 3', 'Wed, May 6, 2026', '3', '2/8'],
    ...[`Main Schedule\u00a0\u00a0${said}`, '1 / 1'],
  ])
})

test('papers of all days say how much of the film is on none of them', () => {
  // With a single board the two strips are on none; in the shared source another board still has
  // them, which adds the second sentence.
  const alone = samplePapers({ scenes: 6, days: 3, resources: 8, boards: 1 }).source
  for (const [film, said] of [
    [alone, '2 strips are not scheduled.'],
    [source, '2 strips are not scheduled. Scheduled on another board: 2.'],
  ] as const) {
    const { document } = film
    const moved = applyOps({ document }, unschedule(document, boardId, stripIds.slice(0, 2))).document!
    // The index has to be built from the moved document, as the one in the source still has both
    // strips on their day.
    const open = { ...film, document: moved, index: scheduleIndex(moved) }
    for (const kind of ['board', 'oneliner'] as const)
      expect(paperPages(open, { kind, boardId }).sheets.flatMap(written)).toContain(said)
  }
})

test("each page of two units' papers of one date tells which unit it is for", () => {
  const { document } = source
  const made = { id: 'second', now: 1, name: 'Second Unit' }
  // Both boards now have the same days and dates, so only the name can tell their papers apart.
  const both = applyOps({ document }, duplicateBoard(document, boardId, made)).document!
  const units = { ...source, document: both, index: scheduleIndex(both) }
  const kinds = ['call-sheet', 'day-report', 'strip-report', 'dood', 'resources', 'oneliner', 'board'] as const
  for (const [id, name] of [
    [boardId, 'Main Schedule'],
    ['second', 'Second Unit'],
  ] as const) {
    // The copy has day ids of its own, so the day is taken from each board's own index.
    const dayId = units.index.boards[id]!.dayIds[0]!
    for (const kind of kinds)
      for (const page of paperPages(units, { kind, boardId: id, dayId }).sheets)
        expect(written(page).join('|'), kind).toContain(name)
    expect(sidesOfDay(both, dayId, paperLanguages.en).every(({ day }) => day!.endsWith(name))).toBe(true)
  }
  // The other side of the rule: with one board there is nothing to tell apart, and the call sheet
  // leaves its name out.
  const alone = samplePapers({ scenes: 6, days: 3, resources: 8, boards: 1 })
  const ofOne = { kind: 'call-sheet' as const, boardId: alone.boardId, dayId: day1 }
  expect(paperPages(alone.source, ofOne).sheets.flatMap(written).join()).not.toContain('Main Schedule')
})

test('what was omitted counts for nobody, and a day says all that is wrong with it', () => {
  const { document } = source
  const [first, second] = board.days[day1]!.itemIds as [string, string]
  const [castId] = board.strips[second]!.resourceIds as [string]
  // Both strips of the day need the same resource, so it still works that day when one of them is
  // omitted.
  const both = [first, second].map((id) => setFields(id, { resourceIds: { [castId]: true } }))
  // A day length of 1 is too short for any of this, and the resource is free on a single date in
  // June while the shoot is in May. Both complaints have to appear together.
  const long = [
    setFields(day1, { dayLength: 1 }),
    setFields(castId, { availability: [{ from: '2026-06-01', to: '2026-06-01' }] }),
  ]
  const pagesWith = (kind: PaperChoice['kind'], ...ops: ParagraphOp[]) => {
    const edited = applyOps({ document }, [...both, ...long, ...ops]).document!
    const film = { ...source, document: edited, index: scheduleIndex(edited) }
    return paperPages(film, { kind, boardId, ids: kind === 'resources' ? [castId] : undefined }).sheets.flatMap(written)
  }
  expect(pagesWith('board')).toContain('This day is overscheduled. One resource is unavailable.')
  // Takes the number out of a summary such as "2 scenes · …"; if the summary had no scenes, the
  // match would be null and the test would fail here.
  const scenes = (texts: string[]) => Number(/(\d+) scenes? ·/.exec(texts.join('|'))![1])
  // A start time is printed with an "@" in front, on one strip for each day.
  const begins = (texts: string[]) => texts.filter((text) => text.startsWith('@')).length
  const [all, omitted] = [[], omitStrips([first], true)].map((ops) => pagesWith('resources', ...ops)) as [
    string[],
    string[],
  ]
  // Omitting the first strip costs one scene but no start time: the time moves on to the next
  // strip of that day.
  expect([scenes(omitted), begins(omitted)]).toEqual([scenes(all) - 1, begins(all)])
})

test('a French film has French papers, dates, too', () => {
  // Only the language changes, so document and index can be shared.
  const french = { ...source, language: paperLanguages.fr }
  const words = (kind: PaperChoice['kind']) =>
    paperPages(french, { kind, boardId, dayId: day1 }).sheets.flatMap(written).join('|')
  expect(words('oneliner')).toContain('Velmora Plan de travail résumé')
  expect(words('oneliner')).toContain('Jour 1 sur 3  lun. 4 mai 2026')
  expect(words('dood')).toContain('4–10 mai 2026|Jours|lun.')
  expect(words('call-sheet')).toContain('lundi 4 mai 2026')
  // A net for whatever was left untranslated: none of these English words may turn up in any of
  // the papers.
  for (const kind of ['oneliner', 'dood', 'call-sheet', 'board', 'day-report', 'strip-report', 'resources'] as const)
    expect(words(kind)).not.toMatch(/Day|Strip|Total|Generated|Cast,|Pages and/)
})

test('the Day Out of Days has a category and four weeks on each page', () => {
  const found = pages({ kind: 'dood' })
  // Text 4 is the first one after the page's head, which here is the title with the category.
  expect(found.map((page) => page[4])).toEqual(['Cast', 'Set', 'Props', 'Wardrobe'])
  expect(found[0]!.slice(5, 9)).toEqual(['Cast', 'May 4 – 10, 2026', 'Total Days', 'Mon'])
})

test('every day, strip and resource has pages of its own, which are counted through', () => {
  // The last two texts of a page are its footer and its page count.
  const footers = (kind: PaperChoice['kind'], ids?: readonly string[]) =>
    pages({ kind, ids }).map((page) => page.slice(-2))
  expect(footers('day-report')).toEqual([1, 2, 3].map((day) => [`Day ${day} of 3`, `${day} / 3`]))
  // The footer goes on behind a no-break space, so only the part before it is compared.
  expect(footers('strip-report', stripIds.slice(1, 3)).map(([text]) => text!.split('\u00a0')[0])).toEqual([
    'Strip #2',
    'Strip #3',
  ])
  // An id that no longer exists gives no page and no error.
  expect(footers('resources', ['gone'])).toEqual([])
})

test('reports have a scene at the time that its call sheet says', () => {
  const place = boardOf(source, { boardId })!
  const scenes = board.dayIds.flatMap((id) => callSheetDay(source, id)!.scenes)
  const reported = scenes.map(({ id }) => clockText(stripFacts(source, place, id, board.strips[id]!).start!))
  expect(scenes.map(({ time }) => time)).toEqual(reported)
  // Makes sure that the sample has travel before some scene; without any, the two ways of
  // reckoning could agree by chance.
  expect(scenes.some(({ id }) => board.strips[id]!.times!.travel > 0)).toBe(true)
})

test('a shot list of all days names the day and the scene, also where only one has shots', () => {
  const { document } = source
  // Index 2 is the first strip of the second day, hence "Day 2 of 3" and scene 3 below.
  const strip = entityById(document, 'schedule/strip', stripIds[2])!
  const shot = { id: 'shot', sceneId: 'scene', paragraphIds: [], sheetId: strip.sheetId }
  const planned = applyOps({ document }, addShot(document, shot)).document!
  const { sheets } = paperPages({ ...source, document: planned }, { kind: 'shot-list', boardId })
  const texts = sheets.flatMap(written)
  const heading = entityById(document, 'schedule/sheet', strip.sheetId)!.heading
  // "Cast" ends the table's head, so the three texts after it are the first rows: the day, the
  // scene and its first shot.
  expect(texts.slice(texts.indexOf('Cast') + 1).slice(0, 3)).toEqual([
    'Day 2 of 3  Tue, May 5, 2026',
    `3 - ${heading}`,
    '3.1',
  ])
})

test('a report has what was chosen, and of that what has to do with the filters', () => {
  const reported = (kind: PaperChoice['kind'], scopeIds: string[], relatedIds: string[] = []) =>
    reportedIds(source, boardId, kind, { scopeIds: new Set(scopeIds), relatedIds: new Set(relatedIds) })
  // An empty scope means everything, not nothing.
  expect(reported('day-report', [])).toEqual(board.dayIds)
  expect(reported('strip-report', [day2])).toEqual(board.days[day2]!.itemIds)
  // Related ids narrow the choice; a strip given for a day report, as in the next line, stands for
  // its day.
  expect(reported('strip-report', [], [stripIds[4]!])).toEqual([stripIds[4]])
  expect(reported('day-report', [], [stripIds[0]!])).toEqual([day1])
  // Scope and filter have to agree: strip 4 is on the third day, which the scope leaves out.
  expect(reported('day-report', [day1], [stripIds[4]!])).toEqual([])
  const [castId] = board.strips[stripIds[0]!]!.resourceIds
  const together = new Set(
    stripIds
      .map((id) => board.strips[id]!.resourceIds)
      .filter((ids) => ids.includes(castId!))
      .flat(),
  )
  // A related resource brings along all that share a strip with it. Sets are compared, as neither
  // order nor repeats matter.
  expect(new Set(reported('resources', [], [castId!]))).toEqual(together)
})

test('a table of one category has no columns that only others fill', () => {
  const [, , props] = source.categories
  const ids = reportedIds(source, boardId, 'resources', { categoryId: props!.id })
  const [head, ...rows] = resourceTable(source, { kind: 'resources', boardId, categoryId: props!.id, ids })
  // Phone has nothing to say for props, so the column is dropped.
  expect(head).not.toContain('Phone')
  expect(rows.map(([category]) => category)).toEqual(['Props', 'Props'])
  expect(csvOf(rows)).toContain('Props,')
})

// Only the main board's name and a plain numbered one are translated. The same words on a board
// that isn't the main one, or a number with more behind it, count as somebody's own name and stay.
test.each<[NamedBoard, string]>([
  [{ main: true, title: { text: 'Main Schedule' } }, 'Plan de travail principal'],
  [{ title: { text: 'Main Schedule' } }, 'Main Schedule'],
  [{ title: { text: numberedBoardName(2) } }, 'Plan de travail 2'],
  [{ title: { text: 'Board 2, Brest' } }, 'Board 2, Brest'],
  [{ title: { text: ' ' } }, 'Plan sans titre'],
])('what nobody has named is called in the language of the paper: %j', (named, name) =>
  expect(boardName(named, paperLanguages.fr)).toBe(name),
)
