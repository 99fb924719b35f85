import type { Id, SignInProvider } from '#protocol'
import { hashToken, newToken } from '../accounts/tokens'
import { logger } from '../log'
import { Refusal } from '../refusal'
import { type Identity, OpenIdProvider, type Secrets } from './open-id'
import type { ProviderSettings } from './settings'

const log = logger('providers')
const patience = 10 * 60_000
/** Beyond this the oldest are forgotten; people who are on their way have seconds, not hours. */
const mostAttempts = 10_000

export const providerNames: Record<SignInProvider, string> = { google: 'Google', apple: 'Apple' }

/** What somebody wants a provider to vouch for. */
export type Purpose =
  /** `invitation`: whoever has no account yet makes one by it. */
  | { kind: 'sign-in'; invitation?: string }
  | { kind: 'connect'; accountId: Id }
  | { kind: 'reauthenticate'; accountId: Id; requestId: string }

interface Attempt extends Secrets {
  provider: SignInProvider
  purpose: Purpose
  /** Only the browser that went may come back. */
  visitorHash: string
  since: number
}

/** The providers that this server is known to, and everybody who is on the way to one of them. */
export class Providers {
  private readonly known: ReadonlyMap<SignInProvider, OpenIdProvider>
  private readonly attempts = new Map<string, Attempt>()

  constructor(settings: ProviderSettings) {
    const entries = Object.entries(settings) as [SignInProvider, NonNullable<ProviderSettings[SignInProvider]>][]
    this.known = new Map(entries.map(([name, client]) => [name, new OpenIdProvider(client)]))
  }

  get names(): SignInProvider[] {
    return [...this.known.keys()]
  }

  private find(name: string): { name: SignInProvider; provider: OpenIdProvider } {
    const provider = this.known.get(name as SignInProvider)
    if (!provider) throw new Refusal('not-available', 'This way to sign in is not set up on this server.')
    return { name: name as SignInProvider, provider }
  }

  private async answerOf<T>(name: SignInProvider, asked: Promise<T>): Promise<T> {
    try {
      return await asked
    } catch (error) {
      log.warn(`${name} gave no answer that holds: ${error instanceof Error ? error.message : error}`)
      throw new Refusal('not-available', ['%1 could not confirm who you are. Please try again.', providerNames[name]])
    }
  }

  /** Where to send whoever has this token. */
  async begin(asked: string, purpose: Purpose, visitorToken: string, returnUrl: string): Promise<string> {
    const { name, provider } = this.find(asked)
    const secrets = { state: newToken(32), nonce: newToken(32), verifier: newToken(64) }
    const url = await this.answerOf(name, provider.signInUrl(returnUrl, secrets))
    const [oldest] = this.attempts.keys()
    if (this.attempts.size >= mostAttempts && oldest) this.attempts.delete(oldest)
    const visitorHash = hashToken(visitorToken)
    this.attempts.set(secrets.state, { ...secrets, provider: name, purpose, visitorHash, since: performance.now() })
    return url
  }

  /** Who came back, and what for. Each attempt ends here, however it ends. */
  async finish(
    asked: string,
    { state = '', code }: { state?: string; code?: string },
    visitorToken: string,
    returnUrl: string,
  ): Promise<{ provider: SignInProvider; purpose: Purpose; identity?: Identity }> {
    const { name, provider } = this.find(asked)
    const attempt = this.attempts.get(state)
    this.attempts.delete(state)
    const holds =
      attempt?.provider === name &&
      attempt.visitorHash === hashToken(visitorToken) &&
      performance.now() - attempt.since < patience
    if (!holds) throw new Refusal('expired', 'This took too long, or it began in another browser. Please try again.')
    const { purpose } = attempt
    // Without a code they changed their mind.
    if (!code) return { provider: name, purpose }
    return {
      provider: name,
      purpose,
      identity: await this.answerOf(name, provider.identity(returnUrl, code, attempt)),
    }
  }
}
