import { statfs } from 'node:fs/promises'
import { logger } from './log'
import { Refusal } from './refusal'

const log = logger('disk')

/** What people type is shorter. */
const large = 1_000_000

/** The last of a disk belongs to what people write: while less than the reserve is free, no files and nothing large is taken. */
export class FreeSpace {
  private isShort = false

  constructor(
    private readonly folder: string,
    private readonly reserve: number,
  ) {}

  /** For a message, which may be what somebody types. */
  async askForMessage(size: number): Promise<void> {
    if (size >= large) await this.ask(size)
  }

  async ask(size: number): Promise<void> {
    const disk = await statfs(this.folder).catch(() => undefined)
    const wasShort = this.isShort
    this.isShort = disk !== undefined && disk.bavail * disk.bsize < this.reserve + size
    if (!this.isShort) return
    if (!wasShort) log.error('the disk is nearly full: only what people type is still taken')
    throw new Refusal(
      'fault',
      'The disk of this server is nearly full, so it takes nothing but letters. Tell whoever runs it.',
    )
  }
}
