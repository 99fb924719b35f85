import { createCipheriv, createDecipheriv, createHmac, randomBytes } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const algorithm = 'aes-256-gcm'
const [nonceLength, tagLength] = [12, 16]

/**
 * Closes secrets that have to be read again, so that a copy of the database is of no use without the key beside it. The
 * key is made when it is first needed.
 */
export class Seal {
  private known?: Buffer

  constructor(private readonly dataFolder: string) {}

  private get key(): Buffer {
    this.known ??= this.readKey()
    return this.known
  }

  private readKey(): Buffer {
    const file = join(this.dataFolder, 'seal.key')
    try {
      writeFileSync(file, randomBytes(32), { mode: 0o600, flag: 'wx' })
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
    }
    return readFileSync(file)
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
