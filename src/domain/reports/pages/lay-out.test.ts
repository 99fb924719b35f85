/*
 * Checks where pages break by laying out small sections with `layOutPages` and comparing the
 * strings on each sheet. The helpers build boxes whose lines are all 10 points high, so what fits
 * on a page can be counted in lines. Texts are listed in the order they were placed, not by where
 * they stand: a column's text follows everything in the column before it.
 */
import { expect, test } from 'vitest'
import type { Sheet } from '#domain/layout'
import type { Box, Cell, TableBox, TableRow, TextBox } from './boxes'
import { layOutPages, type Section } from './lay-out'

/**
 * 120 points of page less two margins of 10, at 10 points a line, give the ten lines on which the
 * counts below rest. Another `leading` here would move every expected break.
 */
const text = (content: string, look: Partial<TextBox> = {}): TextBox => ({
  kind: 'text',
  runs: [{ text: content }],
  size: 10,
  leading: 10,
  ...look,
})

/** Pages with room for ten lines. */
const section = (content: Box, own: Partial<Section> = {}): Section => ({
  width: 220,
  height: 120,
  margins: { top: 10, right: 10, bottom: 10, left: 10 },
  content,
  ...own,
})

/**
 * One string for each line drawn, its runs joined. A line without text is never put on a sheet, so
 * empty cells leave no entry.
 */
const written = ({ texts }: Sheet) => texts.map(({ runs }) => runs.map((run) => run.text).join(''))
const pagesOf = (content: Box, own?: Partial<Section>) => layOutPages([section(content, own)]).sheets.map(written)

const row = (content: string, own: Partial<TableRow> = {}): TableRow => ({ cells: [text(content)], ...own })
/**
 * `own` is spread last: `table(0, { rows })` replaces the empty list and keeps the head.
 */
const table = (count: number, own: Partial<TableBox> = {}): TableBox => ({
  kind: 'table',
  widths: [{ share: 1 }],
  head: [row('Head')],
  rows: Array.from({ length: count }, (_, index) => row(String(index))),
  ...own,
})

// Title, Head and rows 0 to 7 fill ten lines. Behind follows row 11 because columns end where the
// last of them does.
test('a table goes on on the next page with its head, while the column beside it stays whole', () => {
  const beside: Box = { kind: 'columns', boxes: [table(12), text('Beside')], gap: 10 }
  expect(pagesOf({ kind: 'stack', boxes: [text('Title'), beside, text('Behind')] })).toEqual([
    ['Title', 'Head', ...'01234567', 'Beside'],
    ['Head', '8', '9', '10', '11', 'Behind'],
  ])
})

// Seven lines leave 30 points. The heading takes 10 and the table's beginning 30 (Head, Day,
// Strip), so 40 are needed and all of it moves on.
test('no heading ends a page, and no day stands without its first strip', () => {
  const filler = text('1\n2\n3\n4\n5\n6\n7')
  const heading = text('Heading', { staysWithNext: true })
  const rows = [row('Day', { staysWithNext: true }), row('Strip'), row('Next')]
  expect(pagesOf({ kind: 'stack', boxes: [filler, heading, table(0, { rows })] })).toEqual([
    [...'1234567'],
    ['Heading', 'Head', 'Day', 'Strip', 'Next'],
  ])
})

// Head, One and a0 to a7 fill a page, and Two begins rows of its own, so nothing is continued
// above it. With Before on top, a7 is pushed over and its page repeats the day.
test('rows that go on on another page say whose they are, until others begin', () => {
  const day = (name: string) => row(name, { staysWithNext: true, goesOnAs: row(`${name} continued`) })
  const strips = (letter: string) => Array.from({ length: 8 }, (_, index) => row(`${letter}${index}`))
  const rows = [day('One'), ...strips('a'), day('Two'), ...strips('b'), row('Off', { goesOnAs: row('') }), day('Three')]
  const [first, second, third] = pagesOf(table(0, { rows }))
  expect(first!.at(-1)).toBe('a7')
  expect(second).toEqual(['Head', 'Two', ...strips('b').map(({ cells: [cell] }) => (cell as TextBox).runs[0]!.text)])
  expect(third).toEqual(['Head', 'Off', 'Three'])
  const [, goneOn] = pagesOf(table(0, { rows: [row('Before'), ...rows] }))
  expect(goneOn!.slice(0, 4)).toEqual(['Head', 'One continued', 'a7', 'Two'])
})

// Below the head are 90 points, so twenty lines part into 9, 9 and 2. The cell's x is the margin
// of 10 plus the first column's 50.
test('a row that is longer than a page goes on on the next ones, each of its cells by itself', () => {
  const lines = Array.from({ length: 20 }, (_, index) => `${index}`)
  const long: TableRow = { cells: [text('Left'), text(lines.join('\n'), { id: 'long' })] }
  const { sheets, places } = layOutPages([section(table(0, { widths: [50, { share: 1 }], rows: [long, row('End')] }))])
  expect(sheets.map(written)).toEqual([
    ['Head', 'Left', ...lines.slice(0, 9)],
    ['Head', ...lines.slice(9, 18)],
    ['Head', ...lines.slice(18), 'End'],
  ])
  expect(places.map(({ sheet, x, y, height }) => [sheet, x, y, height])).toEqual([
    [0, 60, 20, 90],
    [1, 60, 20, 90],
    [2, 60, 20, 20],
  ])
})

// Twelve lines are 120 points, more than a page's 100, so only 48 must fit: 40 + 48 does, and six
// lines go below d. Nine lines are 90 and must stay whole, but 40 + 90 is too much.
test('what fits on no page begins where there is room for some of it, what fits on one waits for the next', () => {
  const numbers = (count: number) => Array.from({ length: count }, (_, index) => `${index}`)
  const card = (count: number) => text(numbers(count).join('\n'), { isWhole: true })
  const after = (count: number) => pagesOf({ kind: 'stack', boxes: [text('a\nb\nc\nd'), card(count)] })
  expect(after(12)).toEqual([['a', 'b', 'c', 'd', ...numbers(6)], numbers(12).slice(6)])
  expect(after(9)).toEqual([['a', 'b', 'c', 'd'], numbers(9)])
})

// The columns ask for 400 points where there are 200, so all is drawn at half size. A written
// letter is 0.6 of its size wide: five of 6 points fit in 30, which cuts the word.
test('a table that is wider than its page is drawn smaller, and nothing leaves its cell', () => {
  const cell = (look?: Partial<TextBox>): Cell => ({
    ...text('Breakfast', { isWritten: true, ...look }),
    frame: '#000000',
  })
  const wide = table(0, { widths: [30, 370], head: [], rows: [{ cells: [cell(), cell({ align: 'right' })] }] })
  const [sheet] = layOutPages([section(wide)]).sheets
  expect(sheet!.boxes.map(({ x, width }) => [x, width])).toEqual([
    [10, 15],
    [25, 185],
  ])
  expect(written(sheet!)).toEqual(['Break', 'fast', 'Breakfast'])
  expect(sheet!.texts.at(-1)).toMatchObject({ x: 210 - 9 * 0.6 * 5, size: 5 })
})

// A page's head takes one of its ten lines, while the foot stands in the bottom margin. Feet are
// placed after all sections, since the total of 3 isn't known before.
test('heads and feet count the pages of all sections', () => {
  const own = {
    head: (page: number) => text(`Head ${page}`),
    foot: (page: number, pages: number) => text(`${page} / ${pages}`),
  }
  const sections = [section(text('One'), own), section(table(9), own)]
  expect(layOutPages(sections).sheets.map(written)).toEqual([
    ['Head 1', 'One', '1 / 3'],
    ['Head 2', 'Head', ...'01234567', '2 / 3'],
    ['Head 3', 'Head', '8', '3 / 3'],
  ])
})

// 120 points hold twenty letters of 6 points. The dots take the width of one, so nineteen stay.
test("what doesn't fit on its lines ends with dots", () => {
  const short = text("The six o'clock does not leave today.", { isWritten: true, mostLines: 1 })
  expect(pagesOf({ kind: 'columns', widths: [120, { share: 1 }], boxes: [short, text('')] })).toEqual([
    ["The six o'clock doe…"],
  ])
})
