import { createCipheriv, createDecipheriv, createHmac, randomBytes } from 'node:crypto'
import { existsSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { keepFileNow } from './kept-files'
import { StartError } from './refusal'

const algorithm = 'aes-256-gcm'
const keyLength = 32
const [nonceLength, tagLength] = [12, 16]

/**
 * Closes secrets that have to be read again, so that a copy of the database is of no use without the key beside it. The
 * key is made when it is first needed.
 */
export class Seal {
  private known?: Buffer

  private readonly file: string

  constructor(dataFolder: string) {
    this.file = join(dataFolder, 'seal.key')
    const size = statSync(this.file, { throwIfNoEntry: false })?.size ?? keyLength
    if (size !== keyLength)
      throw new StartError(
        `${this.file} is damaged. Put the one of your last backup in its place. To begin anew, delete it: whoever signs in with codes needs their reset words then.`,
      )
  }

  private get key(): Buffer {
    this.known ??= this.readKey()
    return this.known
  }

  private readKey(): Buffer {
    if (!existsSync(this.file)) keepFileNow(this.file, randomBytes(keyLength))
    return readFileSync(this.file)
  }

  /** What this installation is known by, wherever people reach it. It tells nothing about the key. */
  get installationId(): string {
    return createHmac('sha256', this.key).update('installation').digest('hex').slice(0, 32)
  }

  close(secret: Buffer): string {
    const nonce = randomBytes(nonceLength)
    const cipher = createCipheriv(algorithm, this.key, nonce)
    const closed = Buffer.concat([cipher.update(secret), cipher.final()])
    return Buffer.concat([nonce, cipher.getAuthTag(), closed]).toString('base64')
  }

  open(sealed: string): Buffer {
    const bytes = Buffer.from(sealed, 'base64')
    const decipher = createDecipheriv(algorithm, this.key, bytes.subarray(0, nonceLength), { authTagLength: tagLength })
    decipher.setAuthTag(bytes.subarray(nonceLength, nonceLength + tagLength))
    return Buffer.concat([decipher.update(bytes.subarray(nonceLength + tagLength)), decipher.final()])
  }
}
