/*
 * Checks the figures that reports derive from a script: scenes, places, cast, series sums, shares
 * of speech and CSV text. The tests on scenes, places and cast share one layout of a small script,
 * so changing a line of it shifts their expected counts; the series test lays the same script out
 * twice more. The last two tests bring their own data.
 */
import { expect, test } from 'vitest'
import { buildDocumentFormat, type Document, type Paragraph } from '#domain/document'
import { paginate } from '#domain/layout'
import {
  castRows,
  csvOf,
  genderShares,
  locationGroups,
  locationScenes,
  sceneRows,
  scriptReport,
  seriesReport,
  speakingShares,
} from '.'

/**
 * The first dialogue has no cue before it, so it counts for nobody, while "No." still belongs to
 * Ines although action comes between.
 */
const script: readonly (readonly [kind: string, text: string, more?: Partial<Paragraph>])[] = [
  ['scene', 'Int. Tide  office - Day'],
  ['dialogue', 'Nobody says this.'],
  ['action', "INES looks up from Tomas's ledger. Anna Maria, a gull, walks by; inestimable."],
  ['character', 'Ines (O.S.)'],
  ['parenthetical', '(quietly)'],
  ['dialogue', "High water, six-oh-four. It's late."],
  ['action', 'She waits.'],
  ['dialogue', 'No.'],
  ['scene', 'Ext. Harbour wall'],
  ['character', 'Anna'],
  ['dialogue', 'Here.'],
  ['scene', 'Ext. Tide office - Night'],
  [
    'dual',
    'One two.',
    { character: { text: 'Ines' }, rightCharacter: { text: 'Anna' }, rightContent: { text: 'Three.' } },
  ],
  ['scene', 'Int.'],
  ['scene', 'INT. TIDE OFFICE - DUSK'],
]

/**
 * The outline's characters are paragraphs outside the order, so their names are known without
 * standing on a page.
 */
const document: Document = {
  order: script.map((_line, index) => `p${index}`),
  paragraphs: Object.fromEntries([
    ...script.map(([kind, text, more], index) => [`p${index}`, { id: `p${index}`, kind, content: { text }, ...more }]),
    ['tomas', { id: 'tomas', kind: 'outline/character', title: { text: 'Tomas' } }],
    ['gull', { id: 'gull', kind: 'outline/character', title: { text: 'Anna Maria' } }],
    ['absent', { id: 'absent', kind: 'outline/character', title: { text: 'Ben' } }],
  ]),
  outline: { characters: ['tomas', 'gull', 'absent'] },
}
const analysis = paginate(document, buildDocumentFormat('velmorapro', document))

test('each scene has its heading, its place and who speaks there', () => {
  // Object.values compares by position, so the order of the fields in sceneRows matters here.
  expect(sceneRows(analysis).map(({ lines: _lines, ...row }) => Object.values(row))).toEqual([
    ['1', 'INT. TIDE  OFFICE - DAY', 'Tide Office', ['INES']],
    ['2', 'EXT. HARBOUR WALL', 'Harbour Wall', ['ANNA']],
    ['3', 'EXT. TIDE OFFICE - NIGHT', 'Tide Office', ['ANNA', 'INES']],
    ['4', 'INT.', '', []],
    ['5', 'INT. TIDE OFFICE - DUSK', 'Tide Office', []],
  ])
})

test('places with the most scenes stand first, inside and outside apart', () => {
  const groups = locationGroups(locationScenes(analysis)).map(({ name, count, children }) => [
    name,
    count,
    children.map((side) => [side.name, side.children.map(({ number }) => number)]),
  ])
  // Scene 4 has no place in its heading and so appears in no group.
  expect(groups).toEqual([
    [
      'Tide Office',
      3,
      [
        ['INT', ['1', '5']],
        ['EXT', ['3']],
      ],
    ],
    ['Harbour Wall', 1, [['EXT', ['2']]]],
  ])
})

test('the cast is whoever speaks or is named by the action, as whole words and the longest name', () => {
  // Ines has 5 + 1 + 2 = 8 words, the last two from the dual dialogue. "Anna Maria" in scene 1
  // doesn't count for Anna, who stays at two scenes, and Ben gets no row because nothing mentions
  // him.
  expect(castRows({ document, analysis }).map((row) => Object.values(row))).toEqual([
    // name, lines, words, scenes with speech, all scenes
    ['INES', 3, 8, 2, 2],
    ['ANNA', 2, 2, 2, 2],
    ['TOMAS', 0, 0, 0, 1],
    ['ANNA MARIA', 0, 0, 0, 1],
  ])
})

test('a series counts what its scripts have in common once, and tells their scenes apart', () => {
  const format = buildDocumentFormat('velmorapro', document)
  const { scenes, locations, cast } = seriesReport([
    { title: 'Ebb', ...scriptReport(document, format) },
    { title: 'Flood', ...scriptReport(document, format) },
  ])
  expect(scenes.map(({ script, number }) => `${script} ${number}`)).toEqual(
    ['Ebb', 'Flood'].flatMap((title) => ['1', '2', '3', '4', '5'].map((number) => `${title} ${number}`)),
  )
  expect(locations.filter(({ location }) => location === 'Harbour Wall').map(({ script }) => script)).toEqual([
    'Ebb',
    'Flood',
  ])
  // The same script twice doubles each sum, 3 + 3 lines and 8 + 8 words, but adds no rows.
  expect(cast[0]).toEqual({ name: 'INES', lines: 6, words: 16, speakingScenes: 4, scenes: 4 })
  expect(cast).toHaveLength(4)
})

test('ten lines are few; nobody is left out of the sums', () => {
  const speakers = [
    { name: 'A', lines: 10, gender: 'female' },
    { name: 'B', lines: 30, gender: 'fluid' },
    { name: 'C', lines: 11 },
  ]
  // A stands exactly on the limit of 10 and is still few; C, with 11, gets a bar.
  expect(speakingShares(speakers)).toMatchObject({
    many: [{ name: 'B' }, { name: 'C' }],
    few: [{ name: 'A' }],
    fewLines: 10,
    total: 51,
    most: 30,
  })
  expect(speakingShares([])).toEqual({ many: [], few: [], fewLines: 0, total: 0, most: 0 })
  const values = (by: 'lines' | 'characters') => genderShares(speakers, by).map(({ gender, value }) => [gender, value])
  // The first three genders keep their places even at 0; "fluid" follows them despite having the
  // most lines.
  expect(values('lines')).toEqual([
    ['female', 10],
    ['male', 0],
    [undefined, 11],
    ['fluid', 30],
  ])
  expect(values('characters')).toEqual([
    ['female', 1],
    ['male', 0],
    [undefined, 1],
    ['fluid', 1],
  ])
})

test('a spreadsheet reads what was written, and runs none of it', () => {
  // A phone number keeps its plus sign, while "+1+1" and the formula get an apostrophe in front.
  // Quotes inside a cell are doubled, and undefined leaves the cell empty.
  expect(
    csvOf([
      ['Name', 'Lines'],
      ['THE "KEEPER", OLD', 4],
      ['=HYPERLINK("x")', undefined],
      ['+49 30 123', '+1+1'],
    ]),
  ).toBe('\uFEFFName,Lines\r\n"THE ""KEEPER"", OLD",4\r\n"\'=HYPERLINK(""x"")",\r\n+49 30 123,\'+1+1\r\n')
})
