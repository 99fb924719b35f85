/*
 * Sends deep links to a test page that has only the link events, and checks what each link sets
 * off. The cases differ in the path, the parameters and who is signed in; the outcome is read from
 * the events heard, the calls asked of the native bridge and the page's db.
 */
import { expect, test } from 'vitest'
import { testPage } from '#page/core/testing/page'
import { events } from './links'

const draftId = 'edf858cc-8ee8-498a-8198-0735981c2884'

/**
 * The outcomes that are told apart; an event outside this list, such as open-url, doesn't show in
 * the table test.
 */
const ways = ['login', 'open-prompt', 'switch-topic', 'add-toast'] as const

function open(path: string, params: Record<string, unknown>, accountId?: string) {
  // Both server ids are the same, so a link that names no server passes the server check.
  const env = {
    baseServerId: 'main',
    clientConfig: { server: { id: 'main', name: 'Velmora' }, webUrl: 'https://velmora.example' },
  }
  const page = testPage({ events }, { env, currentAccount: accountId === undefined ? undefined : { id: accountId } })
  page.send('deep-link', { path, params })
  return page
}

// Each row gives a title, path, parameters, the signed-in account and the one expected outcome. In
// the third the token is ignored because the path is 'open': the page merely switches to the login
// topic.
test.each([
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
  const page = open(path, params, account)
  const asked = page.effects('nativeBridge').flat()
  // Comparing with a list of one also proves that none of the other outcomes happened.
  expect([...ways.filter((name) => page.heard(name).length > 0), ...asked.map(([name]) => name)]).toEqual([expected])
})

test('a token signs in only whoever has asked the browser for it; who comes with another one is sent there', () => {
  const page = open('signin', { loginToken: 'of somebody else', topic: ['drafts', draftId] })
  const answer = (params: object) => page.send('deep-link', { path: 'signin', params: { loginToken: 't', ...params } })
  // The first link has a token but no secret, so it only opens the browser; the secret made for
  // that is read back from the address.
  const [asked] = page.heard('open-url')
  const secret = new URL(asked!.url!).searchParams.get('open-app')
  const topic = ['drafts', draftId]
  // Neither a missing nor a wrong secret signs in, and no second browser page opens while the
  // first is still awaited.
  for (const wrong of [{}, { secret: 'guessed' }]) answer({ ...wrong, topic })
  expect([page.heard('login'), page.heard('open-url')]).toEqual([[], [asked]])
  // The right answer names no topic, so the one kept from the earlier links must survive.
  answer({ secret })
  expect([page.heard('login'), page.db.ui.linkAfterSignIn?.topic]).toEqual([[{ loginToken: 't' }], topic])
})

// An id that is no UUID, an unknown kind and a topic that is no list all end at the desk.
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
  expect(open('open', { topic }, 'ida').heard('switch-topic')).toEqual([{ topic: shown, force: true }])
})

test('of a place in a document a link brings only what leads there', () => {
  const extra = { paragraphId: draftId, commentId: 'x', view: 'board', settings: 'account', modal: { open: true } }
  const { db } = open('open', { topic: ['drafts', draftId], extra }, 'ida')
  // The commentId is dropped as no UUID; settings and modal are never read from a link.
  expect(db.pendingNavigation).toEqual({ paragraphId: draftId, view: 'board' })
})
