/*
 * Drives the server as a browser does, over HTTP and one WebSocket, and turns refusals into thrown
 * errors. HTTP calls go through `post`, which greets the server first if there is no CSRF token,
 * then through `fetch`, which sends and gathers cookies, and `read`, which decodes or throws.
 * Calls on the socket are numbered and an answer finds its promise by that number, while pushes
 * pile up until `nextPush` takes them. `connect` has to come before `send` and `closed`.
 */
import { WebSocket } from 'ws'
import type {
  Account,
  CallName,
  Calls,
  ClientFrame,
  CommandName,
  Commands,
  CreateScriptAnswer,
  DataAnswer,
  ErrorBody,
  HelloAnswer,
  OpsAck,
  Pushes,
  PushName,
  Query,
  ServerFrame,
  SignInAnswer,
  Version,
  VisitorAnswer,
} from '#protocol'
import { decode, encode, transitType } from '#protocol'
import { oldestPage } from '../socket/page-version'

/** An answer that was a refusal. */
export class Refused extends Error {
  constructor(
    readonly body: ErrorBody,
    readonly status?: number,
  ) {
    super(body.message ?? body.code)
  }
}

/** One browser window, as far as the server can tell: its cookie, its CSRF token and its socket. */
export class TestClient {
  csrfToken = ''
  accountId = ''
  readonly cookies = new Map<string, string>()
  private socket?: WebSocket
  private lastCall = 0
  private readonly waiting = new Map<number, (frame: ServerFrame) => void>()
  readonly pushes: { [P in PushName]: readonly [name: P, params: Pushes[P]] }[PushName][] = []
  /** Which versions of drafts it was told of, in this order. */
  readonly versions: Version[] = []
  /**
   * Wakes whoever waits in `nextPush`, and does nothing until then. There is room for one waiter,
   * so wait for one push at a time.
   */
  private pushed: () => void = () => undefined

  constructor(private readonly url: string) {}

  async fetch(path: string, init: RequestInit = {}): Promise<Response> {
    // Headers in `init` are spread last, so a caller can replace the origin, cookie or token for a
    // single request.
    const response = await fetch(this.url + path, {
      ...init,
      headers: { origin: this.url, cookie: this.cookie, 'x-csrf-token': this.csrfToken, ...init.headers },
    })
    for (const cookie of response.headers.getSetCookie()) {
      // Cutting at both signs puts name and value in front and the attributes behind: "sid=abc;
      // Path=/" gives "sid" and "abc".
      const [name = '', value = ''] = cookie.split(/[=;]/)
      this.cookies.set(name, value)
    }
    return response
  }

  private get cookie(): string {
    return Array.from(this.cookies, ([name, value]) => `${name}=${value}`).join('; ')
  }

  private async read<T>(response: Response): Promise<T> {
    const value = decode(await response.text())
    if (!response.ok) throw new Refused(value as ErrorBody, response.status)
    return value as T
  }

  async post<T = object>(path: string, params: object = {}, file?: File): Promise<T> {
    if (!this.csrfToken) await this.greet()
    const form = new FormData()
    if (file) {
      form.append('file', file)
      form.append('body-params', encode(params))
    }
    const body = file ? form : encode(params)
    // With a file the type stays unset, because `fetch` writes the multipart type itself, with the
    // boundary that separates the parts.
    const headers = file ? undefined : { 'content-type': transitType }
    return this.read<T>(await this.fetch(path, { method: 'POST', body, headers }))
  }

  async greet(): Promise<VisitorAnswer> {
    const answer = await this.read<VisitorAnswer>(await this.fetch('/hello'))
    this.csrfToken = answer.csrfToken
    return answer
  }

  private async signIn(path: string, params: object): Promise<this> {
    const { account, csrfToken } = await this.post<SignInAnswer>(path, params)
    // The token from `greet` gives way to the one that comes with the session.
    this.csrfToken = csrfToken
    this.accountId = account.id
    return this
  }

  async signUp(email: string, password = 'correct horse'): Promise<this> {
    await this.signIn('/signup', { email })
    const { name = '' } = await this.query<Account>('current-account')
    await this.request('set-up-account', { name, password })
    return this
  }
  logIn = (email: string, password = 'correct horse') => this.signIn('/login', { email, password, sessionDays: 30 })

  /** Another window of the same browser. */
  window(): TestClient {
    const { cookies, csrfToken, accountId } = this
    // The cookies are copied into a map of their own, so what one window receives later does not
    // reach the other. Socket, pushes and versions start empty.
    return Object.assign(new TestClient(this.url), { cookies: new Map(cookies), csrfToken, accountId })
  }

  /** Another browser on the same server. */
  another = (email: string, way: 'signUp' | 'logIn' = 'signUp') => new TestClient(this.url)[way](email)

  request<O extends CallName>(name: O, params: Calls[O]['params'], file?: File) {
    return this.post<Calls[O]['answer'] & DataAnswer>('/data', { request: [name, params] }, file)
  }

  /** The value of a query. */
  async query<T = unknown>(...query: Query): Promise<T> {
    const { queryResults } = await this.post<DataAnswer>('/data', { query, topic: ['desk', 'home'] })
    return queryResults!.at(-1)![1] as T
  }

  newScript(title = 'Lighthouse'): Promise<CreateScriptAnswer & DataAnswer> {
    return this.post('/scripts', { edition: 'velmorapro', meta: { title } })
  }

  async connect(appVersion = oldestPage): Promise<HelloAnswer> {
    const socket = new WebSocket(`${this.url.replace('http', 'ws')}/socket`, {
      headers: { origin: this.url, cookie: this.cookie },
    })
    this.socket = socket
    socket.on('message', (text) => {
      const frame = decode(String(text)) as ServerFrame
      // A new version can come in a push or in an answer; an error frame has neither and yields an
      // empty object. It is noted before anybody is woken, so whoever gets the answer finds the
      // version already listed.
      const { newBaseId } = ('push' in frame ? frame.push[1] : 'answer' in frame ? frame.answer : {}) as Partial<OpsAck>
      if (newBaseId !== undefined) this.versions.push(newBaseId)
      if ('push' in frame) {
        this.pushes.push(frame.push as (typeof this.pushes)[number])
        this.pushed()
      } else {
        this.waiting.get(frame.call)?.(frame)
        this.waiting.delete(frame.call)
      }
    })
    await new Promise((resolve, reject) => socket.once('open', resolve).once('error', reject))
    return this.frame('hello', {
      appVersion,
      csrfToken: this.csrfToken,
      accountId: this.accountId || undefined,
    }) as Promise<HelloAnswer>
  }

  private frame(name: string, params: object): Promise<object> {
    const call = ++this.lastCall
    return new Promise((resolve, reject) => {
      // The entry stands before the frame leaves, so no answer can come too early for it.
      this.waiting.set(call, (frame) => ('error' in frame ? reject(new Refused(frame.error)) : resolve(frame)))
      this.socket!.send(encode({ call, command: [name, params] } satisfies ClientFrame))
    }).then((frame) => (frame as { answer: object }).answer)
  }

  /** Calls go this way too. */
  send<C extends CommandName | CallName>(name: C, params: (Commands & Calls)[C]['params']) {
    return this.frame(name, params) as Promise<(Commands & Calls)[C]['answer']>
  }

  /** The next push of this name that nobody has taken yet. */
  async nextPush<P extends PushName>(name: P): Promise<Pushes[P]> {
    for (;;) {
      const index = this.pushes.findIndex(([pushed]) => pushed === name)
      if (index >= 0) return this.pushes.splice(index, 1)[0]![1] as Pushes[P]
      // A push of any name ends this wait, which is why the loop searches again.
      await new Promise<void>((resolve) => {
        this.pushed = resolve
      })
    }
  }

  get sessionToken(): string {
    const [token = ''] = this.cookies.values()
    return token
  }

  /** Settled when the server has ended the socket. */
  async closed(): Promise<void> {
    await new Promise((resolve) => this.socket!.once('close', resolve))
  }

  async disconnect(): Promise<void> {
    const { socket } = this
    // A socket that is already closed sends no second "close", and waiting for one would never
    // end.
    if (!socket || socket.readyState === WebSocket.CLOSED) return
    await new Promise((resolve) => {
      socket.once('close', resolve)
      socket.terminate()
    })
  }
}
