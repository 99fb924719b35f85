import { expect, test } from 'vitest'
import type { Account } from '#protocol'
import { topicPath } from './paths'
import { type RouteInput, resolveRoute } from './resolve-route'

const account = { id: 'a', complete: true, onboarded: true, userSettings: {} } as Account
const route = (path: string, input: Partial<RouteInput> = { account }) =>
  resolveRoute({ path, query: {}, ...input }).topic

test('signed-in visitors get what the address names', () => {
  const cases: [string, readonly string[]][] = [
    ['/', ['desk']],
    ['/desk', ['desk']],
    ['/desk/projects/p1', ['desk', 'projects', 'p1']],
    ['/desk/teams/t1', ['desk', 'teams', 't1']],
    ['/desk/projects/p1/folders/f1', ['desk/project-folder', 'p1', 'f1']],
    ['/continue', ['desk']],
    ['/template/token', ['desk']],
    ['/admin/compare', ['desk']],
  ]
  for (const [path, topic] of cases) expect(route(path), path).toEqual(topic)
})

test('the address of a document leads back to it', () => {
  for (const topic of [
    ['drafts', 'd'],
    ['merge', 'm'],
    ['snapshots', 's', 'd'],
    ['snapshots/compare', 's', 'd', 'o'],
    ['snapshots/compare-current', 's', 'd'],
    ['revisions', 'r', 'd'],
    ['reviews', 'r', 'd'],
    ['reviews-pre', 'r'],
  ] as const)
    expect(route(topicPath(topic))).toEqual(topic)
})

test('signed-out visitors reach public pages, their shared drafts, and else the sign-in', () => {
  expect(route('/', {})).toEqual(['signup'])
  expect(route('/', { storedValues: { 'has-logged-in': true } })).toEqual(['login'])
  expect(route('/collaborate/token', {})).toEqual(['collaborate', 'token'])
  expect(route('/drafts/d', { guestTokens: { d: 'token' } })).toEqual(['collaborate', 'token'])
  expect(resolveRoute({ path: '/drafts/d', query: {} })).toEqual({ topic: ['login'], signOut: true })
})

test('the last place is opened again, except a script page, or what another window has open', () => {
  expect(route('/', { account, storedValues: { 'last-topic': ['drafts', 'd'] } })).toEqual(['drafts', 'd'])
  expect(route('/', { account, storedValues: { 'last-topic': ['scripts', 's'] } })).toEqual(['desk'])
  const openElsewhere = new Set(['d'])
  expect(route('/', { account, openElsewhere, storedValues: { 'last-topic': ['drafts', 'd'] } })).toEqual(['desk'])
  expect(route('/drafts/d', { account, openElsewhere })).toEqual(['drafts', 'd'])
})
