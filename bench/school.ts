/*
 * Starts the built server in a process of its own on a temporary folder, and lets 600 simulated
 * writers type into it over web sockets. Each writer signs in to the socket, follows a new script
 * and sends one letter after another, waiting for each answer. A first stretch of typing is thrown
 * away; the waits of the second give the 95th percentile.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { WebSocket } from 'ws'
import { newId } from '#domain/ids'
import { type ClientFrame, type Draft, encode, type Id, type Topic, type Version } from '#protocol'
import { oldestPage } from '#server/socket/page-version'
import { TestClient } from '#server/testing/client'
import { builtServer } from './built-server'
import { type Figure, percentile } from './figures'

const people = 600
/** Windows that one account has open. */
const windows = 30
const betweenLetters = 333
const [warmUp, measured] = [3000, 10_000]

/**
 * With -e, the first extra argument is process.argv[1], here the data folder. The printed url
 * tells the parent that the server is up.
 */
const serving = `
  const { startServer } = await import(${JSON.stringify(builtServer)})
  console.log((await startServer({ dataFolder: process.argv[1], signups: 1e6 })).url)
`

const rest = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** Somebody who writes in a script of their own. It reads no more of the answers than it needs: hundreds share a thread. */
class Pupil {
  private readonly socket: WebSocket
  private topic!: Topic
  private first!: Id
  private version!: Version

  constructor(
    private readonly account: TestClient,
    url: string,
  ) {
    this.socket = new WebSocket(`${url.replace('http', 'ws')}/socket`, { headers: { origin: url } })
  }

  /**
   * Every question carries call number 1, so a pupil may have only one open at a time. Messages
   * without that number are passed over.
   */
  private async ask(...command: ClientFrame['command']): Promise<string> {
    this.socket.send(encode({ call: 1, command } satisfies ClientFrame))
    for (;;) {
      const [text] = await once(this.socket, 'message')
      if (String(text).includes('"call",1')) return String(text)
    }
  }

  async begin(): Promise<this> {
    const { draftId } = await this.account.newScript()
    const { document, versionId } = await this.account.query<Draft>('drafts', draftId)
    Object.assign(this, { topic: ['drafts', draftId], first: document.order[0], version: versionId })
    // The socket has been connecting since the constructor and may be open by now; waiting for
    // 'open' then would never end.
    if (this.socket.readyState !== WebSocket.OPEN) await once(this.socket, 'open')
    const { csrfToken, sessionToken: token } = this.account
    await this.ask('hello', { appVersion: oldestPage, csrfToken, token })
    await this.ask('resume-topic', { topic: this.topic, baseId: versionId })
    return this
  }

  /** How long the server takes for each letter. */
  async type(time: number): Promise<number[]> {
    const waits: number[] = []
    // A random start within one interval keeps the pupils from sending in step.
    await rest(Math.random() * betweenLetters)
    for (const end = performance.now() + time; performance.now() < end; ) {
      const ops = [[['change-content', { id: this.first, textOps: [{ pos: 0, insert: 'x' }] }]]]
      const start = performance.now()
      const answer = await this.ask('ops-message', { id: newId(), topic: this.topic, baseId: this.version, ops })
      const wait = performance.now() - start
      // The next letter has to name the version this one produced. An answer without newBaseId
      // throws and ends the measurement.
      this.version = Number(/"newBaseId",(\d+)/.exec(answer)![1])
      waits.push(wait)
      // Taking off the wait keeps the rhythm: after 50 ms the rest is 283 ms. If the answer took
      // longer than 333 ms, the next letter follows almost at once.
      await rest(betweenLetters - wait)
    }
    return waits
  }
}

/** A school on a Monday morning: everybody types three letters a second, at the same time. */
export async function measureSchool(): Promise<Figure[]> {
  const dataFolder = mkdtempSync(join(tmpdir(), 'velmora-school-'))
  const server = spawn(process.execPath, ['--input-type=module', '-e', serving, dataFolder], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  try {
    const [said] = await once(server.stdout, 'data')
    const url = String(said).trim()
    const pupils: Pupil[] = []
    // 600 people at 30 windows each make 20 accounts, signed up one after another, while the
    // windows of one account open together.
    for (let account = 0; account < people / windows; account++) {
      const client = await new TestClient(url).signUp(`class-${account}@example.org`)
      pupils.push(...(await Promise.all(Array.from({ length: windows }, () => new Pupil(client, url).begin()))))
    }
    const typing = (time: number) => Promise.all(pupils.map((pupil) => pupil.type(time)))
    await typing(warmUp)
    const waits = (await typing(measured)).flat()
    return [
      {
        what: `a letter is stored while ${people} people type: 95 of 100`,
        value: percentile(waits, 95),
        limit: 50,
        unit: 'ms',
      },
    ]
  } finally {
    // The folder is removed only once the process has exited, as a running server could still be
    // writing there.
    server.kill()
    await once(server, 'exit')
    rmSync(dataFolder, { recursive: true })
  }
}
