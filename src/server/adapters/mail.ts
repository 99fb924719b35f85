import { mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Id, Time } from '#protocol'
import { syncFiles } from '../kept-files'
import { Turns } from '../turns'

export interface Mail {
  to: string
  subject: string
  text: string
}

/** One that waits to be taken. What it is known by stays the same, however often it is tried. */
export interface WaitingMail extends Mail {
  id: Id
  createdAt: Time
}

/** Nobody will ever take this email, such as one to an address that doesn't exist. */
export class Undeliverable extends Error {}

/** Takes emails away. They hold tokens, so nothing of them may reach the log. */
export interface MailCarrier {
  /** They stay on this machine; people are told so. */
  isOutbox?: true
  /** A school's worth at once is more than a mail server takes from one sender. */
  atOnce: number
  /** Settled when the email is in other hands, for good. */
  carry(mail: WaitingMail): Promise<void>
}

const line = (text: string) => text.replace(/[\r\n]+/g, ' ')

const mostKept = 1000

/** For servers without a mail service: each email becomes a file that only the server's owner can read. The latest stay. */
export function outbox(dataFolder: string): MailCarrier {
  const folder = join(dataFolder, 'outbox')
  let count = 0
  const syncing = new Turns(1)
  const forgetOldest = () => {
    const names = readdirSync(folder).sort()
    for (const name of names.slice(0, -mostKept)) rmSync(join(folder, name), { force: true })
  }
  return {
    isOutbox: true,
    atOnce: Number.POSITIVE_INFINITY,
    async carry({ id, createdAt, to, subject, text }) {
      const date = new Date(createdAt).toISOString()
      // Emails of the same moment stay in their order, too.
      const place = String(count++).padStart(6, '0')
      const path = join(folder, `${date.replace(/[:.]/g, '-')}-${place}-${id.slice(0, 8)}.txt`)
      mkdirSync(folder, { recursive: true, mode: 0o700 })
      writeFileSync(path, `To: ${line(to)}\nSubject: ${line(subject)}\nDate: ${date}\n\n${text}\n`, { mode: 0o600 })
      if (count % 100 === 0) forgetOldest()
      // Whoever asked for it has it already; the database lets go of it when it can't get lost.
      await syncing.take(() => syncFiles([path, folder]))
    },
  }
}
