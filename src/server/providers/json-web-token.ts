import { createPublicKey, type JsonWebKey, type KeyObject, sign, verify } from 'node:crypto'

/** The ways of signing that providers use, by their name in the token's head. */
const algorithms = { RS256: 'rsa', ES256: 'ec' } as const

export type Claims = Partial<Record<string, unknown>>
type PublicKey = JsonWebKey & { kid?: string }

const encoded = (part: object) => Buffer.from(JSON.stringify(part)).toString('base64url')

function decoded(part: string): Claims {
  const value: unknown = JSON.parse(Buffer.from(part, 'base64url').toString())
  if (typeof value !== 'object' || value === null) throw new Error('not a token')
  return value
}

/** What a token claims, when one of these keys signed it; throws otherwise. */
export function verifiedClaims(token: string, keys: readonly PublicKey[]): Claims {
  const [head = '', payload = '', signature = '', ...rest] = token.split('.')
  const { alg, kid } = decoded(head)
  const found = keys.find((key) => key.kid === kid)
  if (rest.length > 0 || !found) throw new Error('the token is signed by an unknown key')
  const key = createPublicKey({ key: found, format: 'jwk' })
  const kind = Object.hasOwn(algorithms, String(alg)) ? algorithms[alg as keyof typeof algorithms] : undefined
  const isSigned =
    kind === key.asymmetricKeyType &&
    verify(
      'sha256',
      Buffer.from(`${head}.${payload}`),
      { key, dsaEncoding: 'ieee-p1363' },
      Buffer.from(signature, 'base64url'),
    )
  if (!isSigned) throw new Error('the token has a wrong signature')
  return decoded(payload)
}

/** A token of our own, signed with an elliptic key. */
export function signedToken(claims: Claims, key: KeyObject, keyId: string): string {
  const content = `${encoded({ alg: 'ES256', kid: keyId })}.${encoded(claims)}`
  const signature = sign('sha256', Buffer.from(content), { key, dsaEncoding: 'ieee-p1363' })
  return `${content}.${signature.toString('base64url')}`
}
