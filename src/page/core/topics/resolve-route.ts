import { type Account, decode, isTopicKind, type Topic, type TopicKind } from '#protocol'

export interface StartUpData {
  continueTarget?: string
  passwordReset?: boolean
  singleSignOn?: boolean
}

export interface RouteInput {
  path: string
  query: Readonly<Record<string, string>>
  account?: Account
  /** The page runs in the desktop program or the mobile app, where its address means nothing. */
  native?: boolean
  /** The topic that the desktop program chose for this window. */
  windowTopic?: Topic
  startUpData?: StartUpData
  storedValues?: Readonly<Record<string, unknown>>
  guestTokens?: Readonly<Record<string, string>>
  /** Documents that have a window of their own: only an address leads to them. */
  openElsewhere?: ReadonlySet<string>
}

export interface Route {
  topic: Topic
  /** A signed-out visitor came to a page that needs an account: what an earlier session left is cleared. */
  signOut?: boolean
}

const deskAliases = new Set(['projects'])
const publicSegments = new Set(['login', 'signup', 'collaborate', 'invites', 'reviews', 'beta', 'password_reset'])
const oauthParameters = [
  'client_id',
  'redirect_uri',
  'response_type',
  'scope',
  'state',
  'code_challenge',
  'code_challenge_method',
]

const isTopic = (value: unknown): value is Topic =>
  Array.isArray(value) && isTopicKind(value[0]) && value.every((part) => typeof part === 'string')

/** What the desktop program opened this window for; after a reload, what it showed last. */
export function windowTopic(hash: string): Topic | undefined {
  try {
    const chosen = hash.startsWith('[') ? (decode(hash) as { route?: unknown }).route : history.state?.topic
    return isTopic(chosen) ? chosen : undefined
  } catch {
    return undefined
  }
}

const topic = (kind: TopicKind, ...ids: (string | undefined)[]): Route => ({
  topic: [kind, ...ids.filter((id) => id !== undefined)],
})

const welcomeNeeded = (account: Account | undefined): boolean =>
  account !== undefined &&
  (!account.complete ||
    (!account.onboarded && !account.userSettings.welcome?.answers) ||
    account.welcomeFinished === false)

function defaultRoute({ account, native, windowTopic, storedValues = {}, openElsewhere }: RouteInput): Route {
  if (!account) {
    if (storedValues['account-deleted']) return topic('login', 'account-deleted')
    return topic(storedValues['has-logged-in'] || native ? 'login' : 'signup')
  }
  if (welcomeNeeded(account)) return topic('welcome')
  const last = storedValues['last-topic']
  const goesOn = isTopic(last) && last[0] !== 'scripts' && !openElsewhere?.has(last[1] ?? '')
  return { topic: windowTopic ?? (goesOn ? last : ['desk']) }
}

/** What the window shows first. Later the address follows the topic and is never read again. */
export function resolveRoute(input: RouteInput): Route {
  const { account, native, query, startUpData = {}, storedValues = {}, guestTokens = {} } = input
  const fallback = defaultRoute(input)
  if (native || (!account && storedValues['account-deleted'])) return fallback

  const path = input.path === '/continue' && startUpData.continueTarget ? startUpData.continueTarget : input.path
  const [s1, s2, s3, s4, ...rest] = path.split('/').slice(1)

  if (startUpData.passwordReset) return topic('password-reset')
  if (account && path === '/test/welcome') return topic('welcome', 'test')
  if (s1 === 'oauth' && s2 === 'authorize') {
    const asked = Object.entries(query).filter(([name]) => oauthParameters.includes(name))
    return topic('oauth-idp/authorize', new URLSearchParams(asked).toString())
  }
  if (s1 === 'collaborate') return topic('collaborate', s2)
  if (!account && s1 === 'drafts' && s2 && guestTokens[s2]) return topic('collaborate', guestTokens[s2])
  if (s1 === 'sso' || s1 === 'oauth' || (!account && startUpData.singleSignOn && s1 !== 'reviews' && s3 !== 'reviews'))
    return topic(account ? 'desk' : 'session/oauth')
  if (s1 === 'welcome') return topic('welcome', s2)
  if (account && s1 === 'invites') return topic('invites', s2)
  if (welcomeNeeded(account)) return topic('welcome')
  if (!s1 || s1 === 'continue') return fallback
  if (!account && !publicSegments.has(s1)) return { ...topic('login'), signOut: true }
  if (account && deskAliases.has(s1)) return topic('desk', s2)
  if (account && s1 === 'documents' && s2 === 'create')
    return topic('quick-create', [s3, s4, ...rest].filter(Boolean).join('/'))
  if (s3 === 'compare_current') return topic('snapshots/compare-current', s4, s2)
  if (s3 === 'snapshots')
    return rest[0] === 'compare' && rest[1] ? topic('snapshots/compare', s4, s2, rest[1]) : topic('snapshots', s4, s2)
  if ((s3 === 'revisions' || s3 === 'reviews') && s4) return topic(s3, s4, s2)
  if (s1 === 'reviews' && s2) return topic('reviews-pre', s2)
  if (s1 === 'beta') return topic('signup', s2)
  if (s1 === 'password_reset') return topic('password-reset')
  if (s1 === 'admin') return account?.staff ? topic('desk') : fallback
  if (s1 === 'desk' && s2 === 'teams') return topic('desk', 'teams', s3)
  if (s1 === 'desk' && s2 === 'projects' && s4 === 'folders' && rest[0])
    return topic('desk/project-folder', s3, rest[0])
  if (s1 === 'template') return topic('desk')
  return isTopicKind(s1) ? topic(s1, s2, s3) : topic('unknown', s1)
}
