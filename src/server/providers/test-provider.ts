/*
 * Plays an OpenID Connect provider over local HTTP, with discovery, keys, consent and the exchange
 * of codes. What was asked at the consent step is kept under a code, and the exchange turns it
 * into a signed token if verifier and client secret fit. Tests change the person, the claims or
 * the signing key between requests, and the next token shows it. It must be started before its
 * client settings are read, since the issuer is empty until then.
 */
import { createHash, generateKeyPairSync, type KeyObject, sign } from 'node:crypto'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'

const part = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url')

/** A small provider of sign-ins on this machine. Whoever is sent there has agreed already and comes straight back. */
export class TestProvider {
  private readonly keys = generateKeyPairSync('rsa', { modulusLength: 2048 })
  /**
   * What each sign-in asked for, by its code, until that code is exchanged.
   */
  private readonly codes = new Map<string, URLSearchParams>()
  private server?: Server
  issuer = ''
  /** Who is signed in there. */
  person: Record<string, unknown> = { sub: 'ida-1', email: 'ida@example.org', email_verified: true, name: 'Ida Varga' }
  /** Laid over the claims of the next tokens. */
  lies: Record<string, unknown> = {}
  /**
   * Apart from the published pair, so that a test can sign with a foreign key while `/keys` still
   * shows the old one.
   */
  signingKey: KeyObject = this.keys.privateKey

  async start(): Promise<this> {
    this.server = createServer(async (request, response) => {
      const { pathname, searchParams } = new URL(request.url ?? '/', this.issuer)
      const reply = (value: object, status = 200) => response.writeHead(status).end(JSON.stringify(value))
      if (pathname === '/.well-known/openid-configuration') {
        reply({
          issuer: this.issuer,
          authorization_endpoint: `${this.issuer}/authorize`,
          token_endpoint: `${this.issuer}/token`,
          jwks_uri: `${this.issuer}/keys`,
        })
      } else if (pathname === '/keys') {
        reply({ keys: [{ ...this.keys.publicKey.export({ format: 'jwk' }), kid: 'k', alg: 'RS256' }] })
      } else if (pathname === '/authorize') {
        // Nobody is asked anything: the code and the unchanged state go straight back to the
        // address that the request named.
        const code = `code-${this.codes.size}`
        this.codes.set(code, searchParams)
        const back = new URL(searchParams.get('redirect_uri')!)
        back.search = String(new URLSearchParams({ code, state: searchParams.get('state')! }))
        response.writeHead(302, { location: back.href }).end()
      } else {
        const chunks: Buffer[] = []
        for await (const chunk of request) chunks.push(chunk as Buffer)
        const given = new URLSearchParams(Buffer.concat(chunks).toString())
        const asked = this.codes.get(given.get('code') ?? '')
        // Removed before anything is checked, so a code works once even when the exchange fails.
        this.codes.delete(given.get('code') ?? '')
        // The same hash that the client sent ahead as its challenge; only who holds the verifier
        // can arrive at it.
        const challenge = createHash('sha256')
          .update(given.get('code_verifier') ?? '')
          .digest('base64url')
        const holds = asked?.get('code_challenge') === challenge && given.get('client_secret') === 'secret'
        if (holds) reply({ id_token: this.token(asked) })
        else reply({ error: 'invalid_grant' }, 400)
      }
    })
    // Port 0 lets the system pick a free one, so servers of several tests don't collide. The
    // issuer can be put together only after that.
    await new Promise<void>((resolve) => this.server!.listen(0, '127.0.0.1', resolve))
    this.issuer = `http://127.0.0.1:${(this.server.address() as AddressInfo).port}`
    return this
  }

  /**
   * Later entries win: the person over the basic claims, and the lies over both. So `{ exp: 1 }`
   * replaces the time five minutes ahead, and the token is still signed properly.
   */
  private token(asked: URLSearchParams): string {
    const claims = {
      iss: this.issuer,
      aud: asked.get('client_id'),
      exp: Math.floor(Date.now() / 1000) + 300,
      nonce: asked.get('nonce'),
      ...this.person,
      ...this.lies,
    }
    // With an RSA key, `sign` uses the padding that RS256 stands for, so the head tells the truth
    // about the signature.
    const content = `${part({ alg: 'RS256', kid: 'k' })}.${part(claims)}`
    return `${content}.${sign('sha256', Buffer.from(content), this.signingKey).toString('base64url')}`
  }

  /**
   * Made anew at each read, with the issuer of that moment. The secret is the one that the
   * exchange compares with.
   */
  get client() {
    return { issuer: this.issuer, clientId: 'velmora', secret: 'secret' }
  }

  close(): void {
    this.server?.close()
  }
}
