import Database from 'better-sqlite3'
import { expect, test, vi } from 'vitest'
import { SharedTrips } from './shared-trips'
import { Store } from './store'

test('those who come during a trip share the next one, and arrive in their order', async () => {
  const departures: (() => void)[] = []
  const trips = new SharedTrips(() => new Promise((resolve) => departures.push(resolve)))
  const arrived: string[] = []
  const send = (name: string) => {
    trips.load()
    return trips.arrived().then(() => arrived.push(name))
  }
  const all = [send('a')]
  await Promise.resolve()
  all.push(
    send('b'),
    trips.arrived().then(() => arrived.push('only looks')),
    send('c'),
  )
  expect(departures).toHaveLength(1)
  departures[0]!()
  await all[0]
  expect(arrived).toEqual(['a'])
  await Promise.resolve()
  all.push(trips.arrived().then(() => arrived.push('looks last')))
  departures[1]!()
  await Promise.all(all)
  expect(arrived).toEqual(['a', 'b', 'only looks', 'c', 'looks last'])
  expect(departures).toHaveLength(2)
})

test('whoever waits for a trip that fails hears it, and so does everybody after them', async () => {
  let isBroken = true
  const trips = new SharedTrips(async () => {
    await Promise.resolve()
    if (isBroken) throw new Error('No disk')
  })
  trips.load()
  const first = trips.arrived()
  await Promise.resolve()
  const onlyLooks = trips.arrived()
  trips.load()
  const waiting = [first, onlyLooks, trips.arrived()]
  for (const each of waiting) await expect(each).rejects.toThrow('No disk')
  isBroken = false
  trips.load()
  await expect(trips.arrived()).rejects.toThrow('No disk')
  expect(await trips.broken).toEqual(new Error('No disk'))
})

test('what a killed process had written is on the disk before the next one tells anybody of it', async () => {
  const database = new Database(':memory:')
  const reachDisk = vi.fn(async () => undefined)
  await new Store(database, database, reachDisk).onDisk()
  expect(reachDisk).toHaveBeenCalledOnce()
})
