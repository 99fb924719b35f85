/*
 * Starts from the default layout and tries reading, editing and printing on it. Layouts are
 * compared as records, or read back from their text to prove that the links still hold. What
 * people would see is checked by drawing the sheet, laying it out in pages and comparing the words
 * on each. As edits leave their input alone, the tests can share one layout.
 */
import { expect, test } from 'vitest'
import { layOutPages } from '../pages'
import { columnsOf, styleOf } from './custom'
import { defaultLayout } from './default-layout'
import { drawSheet, type Filling } from './draw-sheet'
import { type Layout, layoutText, nameOf, readLayout, rootId } from './layout'
import {
  addTableRow,
  canReset,
  deleteWidget,
  makeRowsOwn,
  moveWidget,
  resetWidget,
  setColumnCount,
  setCustom,
  setTextStyle,
} from './layout-edits'
import type { WidgetName } from './widgets'

/**
 * Finds the first widget of that name; the key tells apart tables that share it.
 */
const idOf = (layout: Layout, name: WidgetName, key?: string) =>
  Object.keys(layout).find((id) => nameOf(layout, id) === name && (!key || layout[id]!.props['data-key'] === key))!

/**
 * Overwrites some fields of a single widget, so that the rest of the text stays sound.
 */
const changed = (id: string, fields: object) =>
  JSON.stringify({ ...defaultLayout, [id]: { ...defaultLayout[id], ...fields } })

const textId = idOf(defaultLayout, 'CrewCall')
const pageId = defaultLayout[rootId]!.nodes[0]!

test('a stored layout comes back as it was', () => {
  expect(readLayout(layoutText(defaultLayout))).toEqual(defaultLayout)
})

// The lost widget is a copy that nobody lists, so fewer widgets are visited than there are.
// "constructor" is found on the prototype of the record but has no `type`, and the error from
// reading on is caught. The empty text already fails in `JSON.parse`.
test.each([
  ['a tag in place of a widget', changed(textId, { type: 'script' })],
  ['an unknown widget', changed(textId, { type: { resolvedName: 'Script' } })],
  ['a widget that holds its own page', changed(textId, { nodes: [pageId] })],
  ['a page within a column', changed(textId, { type: { resolvedName: 'SheetPage' } })],
  ['a parent that does not have it', changed(textId, { parent: pageId })],
  ['a widget that nobody holds', JSON.stringify({ ...defaultLayout, lost: defaultLayout[textId] })],
  ['a name that every object has', changed(pageId, { nodes: ['constructor'] })],
  ['no text at all', ''],
])('refused: %s', (_what, text) => {
  expect(readLayout(text)).toBeUndefined()
})

test('widgets are moved within their page and out of it, never into themselves', () => {
  const [columns, first, second] = defaultLayout[pageId]!.nodes as [string, string, string]
  // Place 3 counts with the widget still at 1, so it ends up at 2.
  const down = moveWidget(defaultLayout, first, { parent: pageId, index: 3 })
  expect(down[pageId]!.nodes.slice(0, 3)).toEqual([columns, second, first])
  const column = defaultLayout[columns]!.nodes[1]!
  const within = moveWidget(defaultLayout, first, { parent: column, index: 0 })
  // Reading it back proves that `parent` and `nodes` agree after a move to another parent.
  expect(readLayout(layoutText(within))?.[column]?.nodes[0]).toBe(first)
  // The column is part of what is moved, so the very same object comes back.
  expect(moveWidget(defaultLayout, columns, { parent: column, index: 0 })).toBe(defaultLayout)
  // What stood in the columns goes with them.
  expect(Object.keys(deleteWidget(defaultLayout, columns))).not.toContain(textId)
})

test('only what differs from the usual style is kept, and can be reset', () => {
  const usual = styleOf(defaultLayout, textId)
  const red = setTextStyle(defaultLayout, textId, { color: 'red', i: true })
  expect(styleOf(red, textId)).toEqual({ ...usual, color: 'red', italic: true })
  // Each change goes back in its own way: undefined drops the colour, false is as usual, and the
  // alignment equals the usual one.
  const back = setTextStyle(red, textId, { color: undefined, i: false, align: usual.align })
  expect(canReset(back, textId)).toBe(false)
  expect(canReset(red, textId)).toBe(true)
})

test('a custom table keeps what stands in a column that is taken away', () => {
  const tableId = idOf(defaultLayout, 'CustomTable')
  // The body is linked, not listed among the table's `nodes`.
  const [row] = defaultLayout[defaultLayout[tableId]!.linkedNodes['custom-table-body']!]!.nodes
  const before = columnsOf(defaultLayout, tableId)
  // The cell is set under the id of the second column, which the narrowing then takes away.
  const filled = setCustom(addTableRow(defaultLayout, tableId), row!, { [before[1]!]: 'Net loft' })
  // A count of 0 still leaves one column.
  const narrow = setColumnCount(filled, tableId, 0)
  expect(columnsOf(narrow, tableId)).toEqual([before[0]])
  expect(narrow[row!]!.props.custom![before[1]!]).toBe('Net loft')
  expect(columnsOf(setColumnCount(filled, tableId, 40), tableId)).toHaveLength(12)
})

/**
 * A day without people or scenes; its one department lets the designer show an empty block.
 */
const nobody = {
  hasSeveralScripts: false,
  keyContacts: [],
  departments: ['Art'],
  departmentNotes: {},
  cast: [],
  background: [],
  lines: [],
}
/**
 * The id serves as role too, so the printed role tells who it is.
 */
const person = (id: string) => ({ id, department: 'Camera', role: id, name: '', call: '' })
const filling = (crew: readonly string[]): Filling => ({
  script: 'Slack Water',
  day: {
    ...nobody,
    dayId: 'd',
    label: 'Day 1 of 1',
    callTime: '08:00',
    note: '',
    scenes: [],
    advance: [],
    crew: crew.map(person),
  },
})

/**
 * Gives a list of texts for each sheet, with the runs of a text joined into one string.
 */
const printed = (layout: Layout, crew: readonly string[], isDesigned = false) =>
  layOutPages(drawSheet(layout, filling(crew), isDesigned).sections).sheets.map(({ texts }) =>
    texts.map(({ runs }) => runs.map(({ text }) => text).join('')),
  )

test('paper has nothing that is empty; the designer shows where it would stand', () => {
  // The exact list proves that no heading of an empty table is printed.
  expect(printed(defaultLayout, [])).toEqual([['Slack Water', 'Crew call', '08:00', 'Day 1 of 1', '1 / 1']])
  expect(printed(defaultLayout, [], true)[0]).toEqual(expect.arrayContaining(['Cast', 'Base', 'Art', 'Notes...']))
})

test('the sheet of a series, which has the name of its project, tells which episode is shot', () => {
  // The script of the day is replaced, while the one beside it, "Slack Water", isn't passed on at
  // all.
  const { day } = filling([])
  const series = { project: 'Estuary', day: { ...day!, script: 'Spring Tide', version: 'Blue Revision' } }
  const [sheet] = layOutPages(drawSheet(defaultLayout, series).sections).sheets
  const texts = sheet!.texts.flatMap(({ runs }) => runs.map(({ text }) => text))
  expect(texts).toEqual(expect.arrayContaining(['Estuary', 'Spring Tide - Blue Revision']))
})

test("a table with rows of its own forgets nobody who is new on the day, and doesn't bring back whom one took out", () => {
  const tableId = idOf(defaultLayout, 'Table', 'crew')
  const own = makeRowsOwn(defaultLayout, tableId, ['gaffer', 'grip', 'medic'])
  // The first child of the table is its body, and the rows stand in that.
  const [gaffer, grip] = own[own[tableId]!.nodes[0]!]!.nodes as [string, string]
  const typed = deleteWidget(setCustom(own, gaffer, { call: '04:10' }), grip)
  // The day has no medic, so that row isn't printed; the driver has no row and is added; the grip
  // was taken out and stays away though the day has one. The crew is on the second sheet.
  const crew = printed(typed, ['grip', 'gaffer', 'driver'])[1]!
  expect(crew.slice(crew.indexOf('Call') + 1)).toEqual(['Camera', 'gaffer', '04:10', 'driver', '2 / 2'])
  // Resetting removes the rows and both settings, which leaves an empty `custom`.
  expect(resetWidget(typed, tableId)).toEqual(setCustom(defaultLayout, tableId, {}))
})

test('a department that goes on on another page is named there again', () => {
  // 200 people are too many for one sheet, so the table has to break within the department.
  const crew = Array.from({ length: 200 }, (_, index) => `loader ${index + 1}`)
  const [, first, next] = printed(defaultLayout, crew)
  expect(first).toContain('Camera')
  // The first text behind the column heads has to be the repeated name.
  expect(next![next!.indexOf('Call') + 1]).toBe('Camera  continued')
})
