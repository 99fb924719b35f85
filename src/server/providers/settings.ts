/*
 * Reads from the environment which sign-in providers this server offers and how it proves itself
 * to each. A provider is offered when its ID is set; then the values it needs must be there too,
 * or the server doesn't start. The result goes to `Providers`, which makes one client of each
 * entry.
 */
import { createPrivateKey, type KeyObject } from 'node:crypto'
import { readFileSync } from 'node:fs'
import type { SignInProvider } from '#protocol'
import { StartError } from '../refusal'

/** How this server is known to a provider that speaks OpenID Connect. */
export interface OpenIdClient {
  issuer: string
  clientId: string
  /** A text that both know; or the key that signs a new one each time. */
  secret: string | SigningKey
  /** The provider answers by a form instead of an address. */
  byForm?: true
}

/**
 * `signedToken` signs with ES256, so the key has to be an elliptic one.
 */
export interface SigningKey {
  key: KeyObject
  keyId: string
  teamId: string
}

/**
 * A provider that is missing here is not set up, and asking for it is refused.
 */
export type ProviderSettings = Partial<Record<SignInProvider, OpenIdClient>>

function signingKey(file: string, keyId: string, teamId: string): SigningKey {
  // A file that can't be read and one that holds no private key end alike, with the setting named
  // and none of the content shown.
  try {
    return { key: createPrivateKey(readFileSync(file)), keyId, teamId }
  } catch {
    throw new StartError(`VELMORA_APPLE_KEY must name the file of a private key, not "${file}".`)
  }
}

/**
 * The issuers have defaults, which stand in only when a variable is absent; an empty one stays
 * empty. An empty ID, though, counts as not set.
 */
export function providersFromEnvironment({
  VELMORA_GOOGLE_ISSUER = 'https://accounts.google.com',
  VELMORA_GOOGLE_ID,
  VELMORA_GOOGLE_SECRET,
  VELMORA_APPLE_ISSUER = 'https://appleid.apple.com',
  VELMORA_APPLE_ID,
  VELMORA_APPLE_TEAM,
  VELMORA_APPLE_KEY_ID,
  VELMORA_APPLE_KEY,
}: NodeJS.ProcessEnv): ProviderSettings {
  const providers: ProviderSettings = {}
  if (VELMORA_GOOGLE_ID) {
    if (!VELMORA_GOOGLE_SECRET) throw new StartError('VELMORA_GOOGLE_ID needs VELMORA_GOOGLE_SECRET beside it.')
    providers.google = {
      issuer: VELMORA_GOOGLE_ISSUER,
      clientId: VELMORA_GOOGLE_ID,
      secret: VELMORA_GOOGLE_SECRET,
    }
  }
  if (VELMORA_APPLE_ID) {
    if (!VELMORA_APPLE_TEAM || !VELMORA_APPLE_KEY_ID || !VELMORA_APPLE_KEY)
      throw new StartError(
        'VELMORA_APPLE_ID needs VELMORA_APPLE_TEAM, VELMORA_APPLE_KEY_ID and VELMORA_APPLE_KEY beside it.',
      )
    // The key file is read right here, so a wrong path shows at the start and not at somebody's
    // first sign-in.
    providers.apple = {
      issuer: VELMORA_APPLE_ISSUER,
      clientId: VELMORA_APPLE_ID,
      secret: signingKey(VELMORA_APPLE_KEY, VELMORA_APPLE_KEY_ID, VELMORA_APPLE_TEAM),
      byForm: true,
    }
  }
  return providers
}
