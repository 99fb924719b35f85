/*
 * Signs people in by OpenID Connect in two steps that other code calls in turn: first the address
 * to send somebody to, then the exchange of the code they bring back for an identity. Both steps
 * need the same three secrets and the same return address, and the caller keeps them in between.
 * The provider's own endpoints are looked up on first use and shared by later calls. An identity
 * comes out only after the token's signature and then its claims have held; everything else ends
 * in a thrown error.
 */
import { createHash } from 'node:crypto'
import { fetchUntil } from '../fetch-until'
import { type Claims, signedToken, verifiedClaims } from './json-web-token'
import type { OpenIdClient } from './settings'

/**
 * In milliseconds, and for each request by itself. The one below is in seconds, because the times
 * in a token are.
 */
const patience = 10_000
const minute = 60

/** Who somebody is for a provider. */
export interface Identity {
  /** Never changes and names nobody else there. */
  subject: string
  /** Only when the provider has made sure that it is theirs. */
  email?: string
  name?: string
}

/** What one sign-in is held together by; none of it may be guessed. */
export interface Secrets {
  state: string
  nonce: string
  verifier: string
}

interface Addresses {
  issuer: string
  authorization_endpoint: string
  token_endpoint: string
  jwks_uri: string
}

async function ask<T>(url: string, init: RequestInit = {}): Promise<T> {
  const response = await fetchUntil(url, { ...init, signal: AbortSignal.timeout(patience) })
  if (!response.ok) throw new Error(`${new URL(url).origin} answered ${response.status}`)
  return (await response.json()) as T
}

/**
 * Claims may be of any type, so a number or an empty text counts as missing here.
 */
const text = (value: unknown) => (typeof value === 'string' && value !== '' ? value : undefined)

/** One provider: sends people there and learns from it who came back. */
export class OpenIdProvider {
  private addresses?: Promise<Addresses>

  constructor(private readonly client: OpenIdClient) {}

  /**
   * The promise is kept rather than its result, so calls that come while the first is under way
   * share one request. A failure clears the field before it is passed on; otherwise one bad moment
   * at the provider would stop every sign-in until a restart.
   */
  private find(): Promise<Addresses> {
    const { issuer } = this.client
    this.addresses ??= ask<Addresses>(`${issuer}/.well-known/openid-configuration`).catch((error) => {
      this.addresses = undefined
      throw error
    })
    return this.addresses
  }

  /** Where to send somebody; they come back to `returnUrl`. */
  async signInUrl(returnUrl: string, { state, nonce, verifier }: Secrets): Promise<string> {
    const url = new URL((await this.find()).authorization_endpoint)
    // Only the hash of the verifier travels through the browser. The verifier itself follows in
    // `identity`, straight to the provider, so a code that was picked up on the way can't be
    // exchanged without it.
    const asked = {
      response_type: 'code',
      client_id: this.client.clientId,
      redirect_uri: returnUrl,
      scope: this.client.byForm ? 'openid email name' : 'openid email profile',
      state,
      nonce,
      code_challenge: createHash('sha256').update(verifier).digest('base64url'),
      code_challenge_method: 'S256',
      ...(this.client.byForm && { response_mode: 'form_post' }),
    }
    for (const [name, value] of Object.entries(asked)) url.searchParams.set(name, value)
    return url.href
  }

  /**
   * With a signing key, each read makes a new token that holds for five minutes: signed at 1000,
   * it ends at 1300. Its audience is the provider and its subject this client, the other way round
   * from an identity token.
   */
  private get secret(): string {
    const { clientId, issuer, secret } = this.client
    if (typeof secret === 'string') return secret
    const now = Math.floor(Date.now() / 1000)
    const claims = { iss: secret.teamId, iat: now, exp: now + 5 * minute, aud: issuer, sub: clientId }
    return signedToken(claims, secret.key, secret.keyId)
  }

  /** Exchanges the code that somebody came back with. Throws when anything about the answer is not as it must be. */
  async identity(returnUrl: string, code: string, { nonce, verifier }: Secrets): Promise<Identity> {
    const { token_endpoint, jwks_uri, issuer } = await this.find()
    const body = new URLSearchParams({
      grant_type: 'authorization_code',
      client_id: this.client.clientId,
      client_secret: this.secret,
      redirect_uri: returnUrl,
      code,
      code_verifier: verifier,
    })
    // The keys are fetched anew for each sign-in, so a provider may change them at any time. An
    // answer without a token becomes an empty text, which `verifiedClaims` refuses by throwing.
    const [{ id_token = '' }, { keys }] = await Promise.all([
      ask<{ id_token?: string }>(token_endpoint, { method: 'POST', body }),
      ask<{ keys: [] }>(jwks_uri),
    ])
    const claims = verifiedClaims(id_token, keys)
    this.check(claims, issuer, nonce)
    const { sub, email, email_verified: verified, name } = claims
    return {
      subject: String(sub),
      email: verified === true || verified === 'true' ? text(email) : undefined,
      name: text(name),
    }
  }

  /**
   * Expects claims whose signature has held already. An audience may be one text or a list, and
   * where `azp` is given it must name this client too. Clocks may differ by a minute: a token that
   * ends at 1000 is taken until 1060. The nonce ties the token to the one sign-in that asked for
   * it.
   */
  private check({ iss, aud, azp, exp, sub, nonce }: Claims, issuer: string, expectedNonce: string): void {
    const { clientId } = this.client
    const audience = Array.isArray(aud) ? aud : [aud]
    const faults = {
      issuer: iss !== issuer,
      audience: !audience.includes(clientId) || (azp !== undefined && azp !== clientId),
      time: typeof exp !== 'number' || exp + minute < Date.now() / 1000,
      nonce: nonce !== expectedNonce,
      subject: !text(sub),
    }
    // The first fault in the order above names the error, so a token with several shows just one.
    const fault = Object.entries(faults).find(([, isWrong]) => isWrong)
    if (fault) throw new Error(`the identity token has a wrong ${fault[0]}`)
  }
}
