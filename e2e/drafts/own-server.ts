import { type ChildProcess, execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { cpSync, mkdtempSync, renameSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const program = `
  const { startFromEnvironment } = await import('./dist/server/main.js')
  console.log((await startFromEnvironment()).url)
`

/** A server that a journey may stop and start again; it keeps its address and its data. */
export class OwnServer {
  url = ''
  private process!: ChildProcess
  readonly dataFolder = mkdtempSync(join(tmpdir(), 'velmora-own-'))

  /** `settings`: more of what the environment says to a server. */
  constructor(private readonly settings: Record<string, string> = {}) {}

  async start(): Promise<void> {
    const port = this.url ? new URL(this.url).port : '0'
    this.process = spawn(process.execPath, ['--input-type=module', '--eval', program], {
      env: { ...process.env, ...this.settings, VELMORA_PORT: port, VELMORA_DATA: this.dataFolder },
      stdio: ['ignore', 'pipe', 'inherit'],
    })
    const [url] = await once(this.process.stdout!, 'data')
    this.url = String(url).trim()
  }

  async stop(signal: 'SIGTERM' | 'SIGKILL'): Promise<void> {
    if (this.process.exitCode !== null || this.process.signalCode !== null) return
    const ended = once(this.process, 'exit')
    this.process.kill(signal)
    await ended
  }

  /** The data as it is now, in a folder of its own. */
  backUp(): string {
    const copy = join(mkdtempSync(join(tmpdir(), 'velmora-copy-')), 'copy')
    execFileSync(process.execPath, ['scripts/backup.mjs', copy], {
      env: { ...process.env, VELMORA_DATA: this.dataFolder },
      stdio: 'ignore',
    })
    return copy
  }

  /** Puts a copy in the place of the data; the server mustn't run. */
  goBackTo(copy: string): void {
    renameSync(this.dataFolder, join(mkdtempSync(join(tmpdir(), 'velmora-newer-')), 'data'))
    cpSync(copy, this.dataFolder, { recursive: true })
  }
}
