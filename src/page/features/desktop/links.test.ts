import { expect, test } from 'vitest'
import { defaultTranslate, type EventContext } from '#page/core'
import { events } from './links'

const draftId = 'edf858cc-8ee8-498a-8198-0735981c2884'

function open(path: string, params: Record<string, unknown>, accountId?: string) {
  const db = {
    currentAccount: accountId && { id: accountId },
    env: { baseServerId: 'main', clientConfig: { server: { id: 'main', name: 'Velmora' } } },
    ui: {},
  }
  const context = { db, translate: defaultTranslate } as unknown as EventContext
  const { dispatch = [], nativeBridge = [], dbUpdates = [] } = events['deep-link'](context, { path, params }) ?? {}
  return { events: [...dispatch, ...nativeBridge] as unknown as readonly (readonly unknown[])[], dbUpdates }
}

const names = (...args: Parameters<typeof open>) => open(...args).events.map(([name]) => name)

test.each([
  ['lets in where nobody is signed in', 'signin', { loginToken: 't' }, undefined, 'login'],
  ['never changes who is signed in', 'signin', { loginToken: 't', accountId: 'sam' }, 'ida', 'open-prompt'],
  ['leads its own account on', 'signin', { loginToken: 't', accountId: 'ida' }, 'ida', 'switch-topic'],
  ['only opens', 'open', { loginToken: 't' }, undefined, 'switch-topic'],
  ['of another server is explained', 'open', { serverId: 'other' }, 'ida', 'open-prompt'],
  ['changes no server under a writer', 'configure', { configUrl: 'https://a.example' }, 'ida', 'add-toast'],
  [
    'brings another server to a free program',
    'configure',
    { configUrl: 'https://a.example' },
    undefined,
    'fetch-client-config',
  ],
] as const)('a link %s', (_, path, params, account, expected) => {
  expect(names(path, params, account)).toEqual([expected])
})

test.each([
  [
    ['drafts', draftId],
    ['drafts', draftId],
  ],
  [
    ['desk', 'starred'],
    ['desk', 'starred'],
  ],
  [['drafts', '../x'], ['desk']],
  [['oauth-idp/authorize', draftId], ['desk']],
  ['drafts', ['desk']],
])('a link to %j opens %j', (topic, shown) => {
  expect(open('open', { topic }, 'ida').events).toEqual([['switch-topic', { topic: shown, force: true }]])
})

test('of a place in a document a link brings only what leads there', () => {
  const extra = { paragraphId: draftId, commentId: 'x', view: 'board', settings: 'account', modal: { open: true } }
  const [place] = open('open', { topic: ['drafts', draftId], extra }, 'ida').dbUpdates
  expect(place).toEqual({ path: ['pendingNavigation'], set: { paragraphId: draftId, view: 'board' } })
})
