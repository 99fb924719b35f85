/*
 * Decides what a deep link may do in the desktop program. Its raw parameters are narrowed to known
 * fields first, and then the server, the account and the sign-in secret are checked in that order.
 * A link that can't be followed yet is kept in ui.linkAfterSignIn and taken up by follow-kept-link
 * once there is an account. The secret in ui.browserSignIn ties a token that arrives to the
 * browser page that this program opened.
 */
import { isUuid } from '#domain/ids'
import {
  type AppDb,
  defineEvents,
  documentTopicKinds,
  type EffectsMap,
  type EventContext,
  event,
  set,
  type Topic,
} from '#page/core'
import { isTopicKind } from '#protocol'
import { type LinkParams, type PlaceInTopic, signInPage } from '../desktop-app'

/**
 * A text of more than 200 characters counts as no text, so the field that holds it is treated as
 * absent.
 */
const isText = (value: unknown): value is string => typeof value === 'string' && value.length <= 200

/** Links come from outside: they may name a document or a page of the desk, and nothing else. */
function topicOf(value: unknown): Topic | undefined {
  if (!Array.isArray(value) || value.length === 0 || !value.every(isText)) return undefined
  const [kind, ...ids] = value
  if (!isTopicKind(kind)) return undefined
  // What follows 'desk' is only checked to be text, since its pages have names: ['desk',
  // 'starred'] passes.
  if (kind === 'desk') return ['desk', ...ids]
  // A document needs at least one id and all must be UUIDs; ['drafts', '../x'] gives undefined,
  // and linkParams turns that into the desk.
  return documentTopicKinds.has(kind) && ids.length > 0 && ids.every(isUuid) ? [kind, ...ids] : undefined
}

function placeOf(value: unknown): PlaceInTopic {
  const { view, paragraphId, commentId, boardId, paper } = (typeof value === 'object' && value ? value : {}) as Record<
    string,
    unknown
  >
  // Spreading false adds nothing, so a bad field drops out alone and the others still count.
  return {
    ...(isText(view) && /^[\w-]+$/.test(view) && { view }),
    ...(isUuid(paragraphId) && { paragraphId }),
    ...(isUuid(commentId) && { commentId }),
    ...(isUuid(boardId) && { boardId }),
    ...(isText(paper) && /^[\w.-]+$/.test(paper) && { paper }),
  }
}

const linkParams = (params: Readonly<Record<string, unknown>>): LinkParams => ({
  ...(isText(params['loginToken']) && { loginToken: params['loginToken'] }),
  ...(isText(params['secret']) && { secret: params['secret'] }),
  ...(isText(params['serverId']) && { serverId: params['serverId'] }),
  ...(isText(params['accountId']) && { accountId: params['accountId'] }),
  topic: topicOf(params['topic']) ?? ['desk'],
  extra: placeOf(params['extra']),
})

/**
 * Guest access counts as signed in here, whereas follow looks at the account alone.
 */
const isSignedIn = ({ currentAccount, env }: AppDb) =>
  currentAccount !== undefined || Object.keys(env.guestTokens ?? {}).length > 0

function configure({ db, translate }: EventContext, url: unknown): EffectsMap {
  if (!isSignedIn(db)) return { nativeBridge: [['fetch-client-config', { url: String(url) }]] }
  const text = translate(
    'app.sign-out-first',
    'Sign out of this installed app before configuring it for another server.',
  )
  return { dispatch: [event('add-toast', { kind: 'error', text })] }
}

function otherServer({ db, translate }: EventContext, isStandard: boolean): EffectsMap {
  const { server } = db.env.clientConfig!
  const [message, info] = isStandard
    ? [
        translate('app.standard-link', 'This link is for standard Velmora.'),
        translate(
          'app.standard-link-text',
          'Your app is currently set up for %1. Reset your app configuration to use standard Velmora.',
          [server.name],
        ),
      ]
    : [
        translate('app.other-link', 'This link is for a different Velmora setup.'),
        translate(
          'app.other-link-text',
          'Your app is currently set up for %1. If you have access, sign in to the Velmora website this link came from, then go to Settings → App → Configure app.',
          [server.name],
        ),
      ]
  return { dispatch: [event('open-prompt', { message, info, noCancel: true })] }
}

const otherAccount = ({ translate }: EventContext): EffectsMap => ({
  dispatch: [
    event('open-prompt', {
      severity: 'warn',
      message: translate('app.other-account', 'A different account is logged in'),
      info: translate(
        'app.other-account-text',
        'You are logged in to a different account in the app than in your browser. Please log out of the app first, then open it again from your browser.',
      ),
      buttons: [{ label: translate('app.log-out', 'Log out'), event: event('logout', { ask: true }) }],
    }),
  ],
})

/**
 * Clears the kept link as it goes, so that follow-kept-link doesn't lead there a second time.
 */
const goTo = ({ topic = ['desk'], extra }: LinkParams): EffectsMap => ({
  dbUpdates: [set(['pendingNavigation'], extra), set(['ui', 'linkAfterSignIn'], undefined)],
  dispatch: [event('switch-topic', { topic, force: true })],
})

/**
 * Any web page can open such a link. It never changes who is signed in here, and where nobody is, its token counts only as
 * the answer to what this program has asked the browser: others would sign people in as themselves, and read what they
 * write. Whoever comes by a link without that is signed in by their own browser.
 */
function follow(context: EventContext, link: LinkParams, mayUseToken: boolean): EffectsMap | undefined {
  const { env, currentAccount: account, ui } = context.db
  // A link without a server id means the base server. If that is 'main' and the program is set up
  // for 'other', the link is explained as one for the standard server.
  const wantedServer = link.serverId ?? env.baseServerId
  if (wantedServer !== env.clientConfig?.server.id) return otherServer(context, wantedServer === env.baseServerId)
  // A link that names no account is followed by whoever is signed in; only a differing id brings
  // the prompt.
  if (account) return link.accountId && link.accountId !== account.id ? otherAccount(context) : goTo(link)
  // Token and secret are split off here, so that what is kept for after the sign-in contains
  // neither.
  const { loginToken, secret, ...wanted } = link
  const { browserSignIn, linkAfterSignIn } = ui
  // Without the test for undefined, a link with no secret would match while nothing has been
  // asked. The secret is cleared on use, so it counts once, and a link kept earlier goes before
  // the one in the answer.
  if (loginToken && mayUseToken && secret !== undefined && secret === browserSignIn)
    return {
      dbUpdates: [set(['ui', 'browserSignIn'], undefined), set(['ui', 'linkAfterSignIn'], linkAfterSignIn ?? wanted)],
      dispatch: [event('login', { loginToken })],
    }
  // While an answer is awaited no second page is opened, as that would replace the secret and make
  // the first answer worthless.
  const asksBrowser = loginToken && mayUseToken && browserSignIn === undefined
  return {
    dbUpdates: [set(['ui', 'linkAfterSignIn'], wanted)],
    dispatch: [event('switch-topic', { topic: ['login'] }), ...(asksBrowser ? [event('sign-in-by-browser', {})] : [])],
  }
}

export const events = defineEvents({
  'deep-link': (context, { path, params }) => {
    if (path === 'configure') return configure(context, params['configUrl'])
    // Only 'signin' may use its token; 'open' runs through the same checks without it, and any
    // other path does nothing.
    return path === 'signin' || path === 'open' ? follow(context, linkParams(params), path === 'signin') : undefined
  },
  'sign-in-by-browser': ({ db, newId }, { signUp }) => {
    // The same secret goes into the db and into the address. Asking again overwrites it, so only
    // the answer to the latest request matches.
    const secret = newId()
    return {
      dbUpdates: [set(['ui', 'browserSignIn'], secret)],
      dispatch: [event('open-url', { url: signInPage(db.env.clientConfig?.webUrl ?? '', secret, signUp) })],
    }
  },
  'follow-kept-link': ({ db }) =>
    db.currentAccount && db.ui.linkAfterSignIn ? goTo(db.ui.linkAfterSignIn) : undefined,
})
