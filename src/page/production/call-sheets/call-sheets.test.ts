import { beforeEach, expect, test } from 'vitest'
import { defaultLayout, type Layout, layoutText, nameOf, rootId, widget } from '#domain/reports/call-sheet'
import { sampleSchedule } from '#domain/schedule/sample-schedule'
import { type AppDb, core, event, type Feature, System, uiState } from '#page/core'
import type { DataRequest } from '#page/sync'
import { events } from './events'
import { subscriptions } from './subscriptions'

const document = sampleSchedule({ scenes: 6, days: 2, resources: 8, boards: 1 })
const [boardId = ''] = document.production!['boards']!
const [dayId = ''] = (document.paragraphs[boardId] as { days?: string[] }).days ?? []
const castId = document.production!['resources']![0]!

let asked: DataRequest[]
let system: System

const surroundings = {
  name: 'surroundings',
  events: { 'remote-query-fetch': () => undefined },
  effects: { backendRequests: (_system: System, requests: readonly DataRequest[]) => asked.push(...requests) },
  subscriptions: {
    document: () => ['document'],
    'undo-stacks': () => ['ui', 'undoRedo'],
    'current-script-id': () => () => 'schedule',
    'current-script': () => () => ({ settings: {} }),
    'current-board-id': () => () => boardId,
    'paper-source': () => () => undefined,
    'day-entry': () => () => ({ number: 1, count: 2 }),
    'can-edit-topic?': () => () => true,
  },
} as unknown as Feature

beforeEach(() => {
  asked = []
  system = new System({
    features: [core, uiState, surroundings, { name: 'call-sheets', events, subscriptions }],
    db: {
      topic: ['drafts', 'draft'],
      appId: 'velmorapro',
      env: { platform: 'other', appName: 'Velmora', version: 'test' },
      document,
      ui: {},
    } as unknown as AppDb,
  })
  system.process(event('call-sheet-open-request', { dayId }))
  system.process(event('call-sheet-edit'))
})

const pageId = defaultLayout[rootId]!.nodes[0]!
const add = (name: 'Callout' | 'Text') =>
  system.process(event('edit-call-sheet', { edit: ['insert', widget(name), { parent: pageId, index: 0 }] }))
const layout = (): Layout => system.read('shown-call-sheet-layout')
const top = () => nameOf(layout(), layout()[pageId]!.nodes[0]!)
const work = () => system.db.ui.callSheet!.work!
const saves = () =>
  asked.flatMap(({ request: [call, params] }) => (call === 'save-call-sheet-template' ? [params] : []))
const saved = (savedId: string) => {
  const { templateId, ownId, layoutText: savedText } = saves().at(-1)!
  system.process(event('call-sheet-saved', { templateId, ownId, savedText, response: { savedId } }))
}
const save = () => system.process(event('save-call-sheet', {}))

test('a day gets a page of its own at once, and names it; nothing that is changed on it waits for the server', () => {
  const [{ request } = {}] = asked
  expect(request).toMatchObject(['create-call-sheet-template', { dayId, title: 'Custom Template - Day 1 of 2' }])
  expect(system.db.document!.paragraphs[dayId]).toMatchObject({ callSheetTemplateId: work().templateId })
  add('Callout')
  save()
  expect(saves()).toMatchObject([{ templateId: work().templateId, baseText: layoutText(defaultLayout) }])
  expect(top()).toBe('Callout')
})

test('what is added while a save is on its way goes out with the next one, which names the text before', () => {
  add('Callout')
  save()
  add('Text')
  saved(work().templateId)
  expect([top(), work().unsaved !== undefined]).toEqual(['Text', true])
  save()
  expect(saves()[1]!.baseText).toBe(saves()[0]!.layoutText)
  saved(work().templateId)
  expect(work().unsaved).toBeUndefined()
  expect(top()).toBe('Text')
})

test('where somebody else was faster, one goes on with what has become a template of its own', () => {
  add('Callout')
  save()
  saved(work().ownId)
  expect(work().templateId).toBe(work().ownId)
  add('Text')
  save()
  expect(saves()[1]!.templateId).toBe(work().ownId)
})

test('steps are taken back in the order in which they were made, on the page and in the schedule', () => {
  const remarks = () => (system.db.document!.paragraphs[castId] as { remarks?: { text: string } }).remarks?.text
  const type = (text: string) =>
    system.process(
      event('type-on-call-sheet', {
        place: { in: 'schedule', id: castId, path: ['remarks'], holds: 'rich-text' },
        text,
      }),
    )
  add('Callout')
  for (const text of ['D', 'Dr', 'Dry shoes']) type(text)
  add('Text')
  const steps = () => [top(), remarks() || undefined]
  const undo = () => {
    system.process(event('undo-call-sheet'))
    system.flush()
    return steps()
  }
  expect(steps()).toEqual(['Text', 'Dry shoes'])
  expect([undo(), undo(), undo()]).toEqual([
    ['Callout', 'Dry shoes'],
    ['Callout', undefined],
    ['ThreeColumn', undefined],
  ])
  expect(system.read('can-undo-call-sheet?')).toBe(false)
  system.process(event('redo-call-sheet'))
  system.process(event('redo-call-sheet'))
  system.flush()
  expect(steps()).toEqual(['Callout', 'Dry shoes'])
})
