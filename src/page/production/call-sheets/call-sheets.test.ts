/*
 * Follows the editing of a day's call sheet from the first click to the answered save, on a page
 * without a server. Before each test a fresh page opens the sheet of the first day and starts to
 * edit it. Requests are read from the recorded effects, and the helper saved plays the server's
 * answer to the latest save. The tests then compare the work in progress, the shown layout and the
 * schedule document. They cover saves that overlap, sheets that move to a new board version, and
 * undo across layout and schedule.
 */
import { beforeEach, expect, test } from 'vitest'
import {
  customOf,
  defaultLayout,
  type Layout,
  layoutText,
  nameOf,
  rootId,
  setCustom,
  widget,
} from '#domain/reports/call-sheet'
import { formerSelves, newBoardVersion } from '#domain/schedule'
import { sampleSchedule } from '#domain/schedule/testing/sample-schedule'
import { at, type Handler, set } from '#page/core'
import { testPage } from '#page/core/testing/page'
import { schedule } from '../schedule'
import { callSheets } from '.'
import { events } from './events'
import { subscriptions } from './subscriptions'

/**
 * Built once for all tests; the page is what each test gets anew.
 */
const document = sampleSchedule({ scenes: 6, days: 2, resources: 8, boards: 1 })
const [boardId = ''] = document.production!['boards']!
const [dayId = ''] = (document.paragraphs[boardId] as { days?: string[] }).days ?? []
const castId = document.production!['resources']![0]!

/**
 * Assigned in beforeEach, so the helpers below may only be called from within a test.
 */
let page: ReturnType<typeof testPage>

beforeEach(() => {
  // Board, day entry and rights are given as fixed answers, while the document and the undo stacks
  // are read from the page's state, so edits show up in them.
  page = testPage(
    {
      events,
      subscriptions: { ...subscriptions, document: () => at('document'), 'undo-stacks': () => at('ui', 'undoRedo') },
    },
    { document },
    {
      'current-script-id': 'schedule',
      'current-script': { settings: {} },
      'current-board-id': boardId,
      'day-entry': { number: 1, count: 2 },
      'can-edit-topic?': true,
    },
  )
  // The sheet has to be open before it can be edited. Every test therefore starts with the work
  // already begun and the request for a template already sent.
  page.send('call-sheet-open-request', { dayId })
  page.send('call-sheet-edit')
})

/**
 * The first node below the root is the page that widgets are put on.
 */
const pageId = defaultLayout[rootId]!.nodes[0]!
/**
 * Inserts at index 0, so the widget that was added last is the one that top() names.
 */
const add = (name: 'Callout' | 'Text') =>
  page.send('edit-call-sheet', { edit: ['insert', widget(name), { parent: pageId, index: 0 }] })
const layout = (): Layout => page.read('shown-call-sheet-layout')
const top = () => nameOf(layout(), layout()[pageId]!.nodes[0]!)
const work = () => page.db.ui.callSheet!.work!
/**
 * Keeps only the parameters of template saves, oldest first; the request that creates the template
 * is left out.
 */
const saves = () =>
  page
    .effects('backendRequests')
    .flat()
    .flatMap(({ request: [call, params] }) => (call === 'save-call-sheet-template' ? [params] : []))
/**
 * Answers the latest save with the text that it carried. The savedId decides what happened: the
 * same templateId means that it was stored there, the ownId that it became a template of its own.
 */
const saved = (savedId: string) => {
  const { templateId, ownId, layoutText: savedText } = saves().at(-1)!
  page.send('call-sheet-saved', { templateId, ownId, savedText, response: { savedId } })
}
const save = () => page.send('save-call-sheet', {})

test('a day gets a page of its own at once, and names it; nothing that is changed on it waits for the server', () => {
  // Without a request this is undefined, and the check on the next line fails instead of the
  // destructuring.
  const [{ request } = {}] = page.effects('backendRequests').flat()
  expect(request).toMatchObject(['create-call-sheet-template', { dayId, title: 'Custom Template - Day 1 of 2' }])
  expect(page.db.document!.paragraphs[dayId]).toMatchObject({ callSheetTemplateId: work().templateId })
  add('Callout')
  save()
  // No answer has come for the new template yet, so the save names the default layout as the text
  // that it builds on.
  expect(saves()).toMatchObject([{ templateId: work().templateId, baseText: layoutText(defaultLayout) }])
  expect(top()).toBe('Callout')
})

test('whoever hears of a page that somebody has just begun, and not yet that it is the day’s, writes on the same one', () => {
  const { templateId } = work()
  add('Callout')
  save()
  // Takes the template off the day again, which is how the day looks to somebody whom that change
  // has not reached.
  page.edit(['set-fields', { id: dayId, old: { callSheetTemplateId: templateId }, new: {} }])
  page.send('call-sheet-open-request', { dayId })
  page.send('call-sheet-edit')
  // Opening the sheet once more finds the same template, with the Callout still on it, and does
  // not begin a second one.
  expect([work().templateId, top()]).toEqual([templateId, 'Callout'])
})

test('a day keeps its page on the board that takes the place of its own', () => {
  const { templateId } = work()
  const made = { id: 'next', now: 2, scriptVersions: {}, archivedName: 'Old' }
  for (const op of newBoardVersion(page.db.document!, boardId, made)) page.edit(op)
  const { days = [] } = page.db.document!.paragraphs['next'] as { days?: string[] }
  // The days of the new version have ids of their own; formerSelves tells which of them was dayId
  // before.
  const next = days.find((id) => formerSelves(page.db.document!, id).includes(dayId))!
  const offered = () => page.read('offered-call-sheet-templates', next).map(({ id }) => id)
  page.send('call-sheet-open-request', { dayId: next })
  // Switching to no template does not take the former page off the list, so it can be chosen
  // again.
  page.send('call-sheet-switch', { templateId: undefined })
  expect(offered()).toEqual([templateId])
  page.send('call-sheet-switch', { templateId })
  page.send('call-sheet-edit')
  expect([work().templateId, offered()]).toEqual([templateId, [templateId]])
  // The last day of the new board is another day, and it is not offered this page: a template
  // follows its day and not the whole board.
  expect(page.read('offered-call-sheet-templates', days.at(-1))).toEqual([])
})

test('an open call sheet goes on with the same day of the board that takes the place of its own', () => {
  // Here the board and the row are read from the state instead of being fixed, because the test
  // depends on what happens when the board changes.
  const places = {
    document: () => at('document'),
    'current-board-id': () => at('ui', 'production', 'boardId'),
    'row-here': schedule.subscriptions['row-here'],
  }
  // Sets the board id and nothing else, so that moving the open sheet is left to the path
  // watchers.
  const opening: Handler<'open-schedule-board'> = (_context, { boardId: id }) => ({
    dbUpdates: [set(['ui', 'production', 'boardId'], id)],
  })
  const { pathWatchers } = callSheets
  const own = testPage(
    { events: { ...events, 'open-schedule-board': opening }, subscriptions: places, pathWatchers },
    { document, ui: { production: { boardId } } },
  )
  own.send('call-sheet-open-request', { dayId })
  const made = { id: 'next', now: 2, scriptVersions: {}, archivedName: 'Old' }
  // The new version has to be in the document before its board is opened; otherwise there would be
  // no day to go on with.
  for (const op of newBoardVersion(document, boardId, made)) own.edit(op)
  own.send('open-schedule-board', { boardId: 'next' })
  const { dayId: next = '' } = own.db.ui.callSheet!
  expect(own.db.document!.paragraphs['next']!['days']).toContain(next)
  // The open sheet now has a day of the new board whose one former self is the day that was open
  // before.
  expect(formerSelves(own.db.document!, next)).toEqual([dayId])
})

test('what is added while a save is on its way goes out with the next one, which names the text before', () => {
  add('Callout')
  save()
  add('Text')
  // The answer covers only the first save. The Text came after it, so it stays on the page and
  // still counts as unsaved.
  saved(work().templateId)
  expect([top(), work().unsaved !== undefined]).toEqual(['Text', true])
  save()
  // The second save builds on what the first one stored and no longer on the default layout.
  expect(saves()[1]!.baseText).toBe(saves()[0]!.layoutText)
  saved(work().templateId)
  expect(work().unsaved).toBeUndefined()
  expect(top()).toBe('Text')
})

test('where somebody else was faster, one goes on with what has become a template of its own', () => {
  add('Callout')
  save()
  // The answer names the ownId, so the work moves over to that template, and the next save goes
  // there.
  saved(work().ownId)
  expect(work().templateId).toBe(work().ownId)
  add('Text')
  save()
  expect(saves()[1]!.templateId).toBe(work().ownId)
})

test('steps are taken back in the order in which they were made, on the page and in the schedule', () => {
  const remarks = () => (page.db.document!.paragraphs[castId] as { remarks?: { text: string } }).remarks?.text
  const type = (text: string) =>
    page.send('type-on-call-sheet', {
      place: { in: 'schedule', id: castId, path: ['remarks'], holds: 'rich-text' },
      text,
    })
  add('Callout')
  // Three texts typed one after another in the same place make a single step: one undo below takes
  // 'Dry shoes' away as a whole.
  for (const text of ['D', 'Dr', 'Dry shoes']) type(text)
  add('Text')
  // An empty remark and a missing one count as the same here.
  const steps = () => [top(), remarks() || undefined]
  const undo = () => {
    page.send('undo-call-sheet')
    return steps()
  }
  expect(steps()).toEqual(['Text', 'Dry shoes'])
  // The calls run from left to right: first the Text goes, then the whole remark, then the
  // Callout, which leaves the ThreeColumn of the default layout on top.
  expect([undo(), undo(), undo()]).toEqual([
    ['Callout', 'Dry shoes'],
    ['Callout', undefined],
    ['ThreeColumn', undefined],
  ])
  expect(page.read('can-undo-call-sheet?')).toBe(false)
  page.send('redo-call-sheet')
  // Two of the three steps are made again, Callout and remark, so the Text stays away.
  page.send('redo-call-sheet')
  expect(steps()).toEqual(['Callout', 'Dry shoes'])
})

test('taking back what one wrote into a box leaves what somebody else wrote in it between the letters', () => {
  add('Text')
  const id = layout()[pageId]!.nodes[0]!
  const shown = () => customOf(layout(), id)['text']
  // Saves after each text, so that there is a save on its way for others() to answer.
  const type = (text: string) => {
    page.send('type-on-call-sheet', { place: { in: 'layout', id, path: ['text'] }, text })
    save()
  }
  // Somebody else's text is put into the stored template first, and the answer to our save comes
  // after it, so the two have to be brought together.
  const others = (text: string) => {
    const { templateId } = work()
    page.change(set(['callSheetTemplates', templateId, 'layoutText'], layoutText(setCustom(layout(), id, { text }))))
    saved(templateId)
  }
  type('Qu')
  others('Chap / Qu')
  type('Chap / Quay')
  others('Chapel / Quay')
  type('Chapel / Quay 4')
  saved(work().templateId)
  // One undo takes back all three typings: 'Qu', 'ay' and ' 4' were ours. Of the others' writing
  // 'Chapel' is left, without the slash that stood before our word, and redo brings back the full
  // text.
  page.send('undo-call-sheet')
  expect(shown()).toBe('Chapel')
  page.send('redo-call-sheet')
  expect(shown()).toBe('Chapel / Quay 4')
})
