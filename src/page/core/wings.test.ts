import { expect, onTestFinished, test, vi } from 'vitest'
import { at, set } from './places'
import { defineFeature, type Feature } from './registries'
import { System } from './system'
import { testState } from './testing/page'
import { events } from './topics/switch-topic'
import { event } from './types'
import { uiState } from './ui-state'

declare module './types' {
  interface Events {
    'test-go-to-room': NoParams
    'test-furnish': { piece: string }
  }
  interface Subscriptions {
    'test-furniture': () => string | undefined
  }
  interface UiState {
    testFurniture?: string
  }
}

const room = defineFeature({
  name: 'room',
  events: { 'test-go-to-room': () => ({ dbUpdates: [set(['ui', 'testFurniture'], 'door')] }) },
  laterEvents: async () => ({
    'test-furnish': ({ db }, { piece }) => ({
      dbUpdates: [set(['ui', 'testFurniture'], `${db.ui.testFurniture}, ${piece}`)],
    }),
  }),
  subscriptions: { 'test-furniture': () => at('ui', 'testFurniture') },
  enterTopic: { merge: () => ({ dispatch: [event('test-go-to-room')] }) },
})

const pause = (milliseconds: number) => new Promise((done) => setTimeout(done, milliseconds))

const house = (load: () => Promise<readonly Feature[]>, laterEvents?: Feature['laterEvents']) =>
  new System({
    features: [
      uiState,
      defineFeature({ name: 'topics', events, effects: { windowTitle: () => {}, storage: () => {} } }),
      defineFeature({ name: 'door', laterEvents, wing: { doors: ['test-go-to-room'], topics: ['merge'], load } }),
    ],
    db: testState({ topic: ['desk'] }),
  })

test.each([0, 10, 30])('a wing brings all that it has, while the house is complete after %i ms', async (houseTakes) => {
  const load = vi.fn(() => pause(20).then(() => [room]))
  const system = house(load, () => pause(houseTakes).then(() => ({})))
  await Promise.race([system.complete(), pause(5)])
  vi.spyOn(console, 'error').mockReturnValue()
  expect(system.read('test-furniture')).toBeUndefined()
  expect(load).not.toHaveBeenCalled()
  system.dispatch(event('test-go-to-room'))
  system.dispatch(event('test-furnish', { piece: 'bed' }))
  await pause(5)
  system.dispatch(event('test-furnish', { piece: 'desk' }))
  await vi.waitFor(() => expect(system.read('test-furniture')).toBe('door, bed, desk'), 30_000)
  expect(load).toHaveBeenCalledTimes(1)
})

test('on a busy page nothing overtakes what waits for a wing', async () => {
  const system = house(() => pause(20).then(() => [room]))
  await system.complete()
  // Each run of the loop gets through one event.
  let time = 0
  const clock = vi.spyOn(performance, 'now').mockImplementation(() => (time += 7))
  onTestFinished(() => clock.mockRestore())
  system.dispatch(event('test-go-to-room'))
  const pieces = Array.from({ length: 40 }, (_, index) => `${index}`)
  for (const piece of pieces) {
    system.dispatch(event('test-furnish', { piece }))
    await pause(1)
  }
  await vi.waitFor(() => expect(system.db.ui.testFurniture).toBe(['door', ...pieces].join(', ')), 30_000)
})

test('an address brings the wing that it leads to', async () => {
  const system = house(async () => [room])
  system.dispatch(event('switch-topic', { topic: ['merge', 'blue'], init: true }))
  await vi.waitFor(() => expect(system.db.ui.testFurniture).toBe('door'), 30_000)
  expect(system.db.topic).toEqual(['merge', 'blue'])
  expect(system.db.fatalError).toBeUndefined()
})

test('a wing that does not come leaves a notice, which leads there once more', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const system = house(vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue([room]))
  await system.complete()
  system.dispatch(event('test-go-to-room'))
  system.dispatch(event('test-furnish', { piece: 'bed' }))
  const notice = await vi.waitFor(() => Object.values(system.db.ui.toasts!)[0]!, 30_000)
  system.dispatch(event('test-furnish', { piece: 'desk' }))
  await pause(5)
  expect(system.db.fatalError).toBeUndefined()
  system.dispatch(notice.action!.events![0]!)
  await vi.waitFor(() => expect(system.db.ui.testFurniture).toBe('door'), 30_000)
})
