import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { newId } from '#domain/ids'

export interface Mail {
  to: string
  subject: string
  text: string
}

/** How emails leave. They hold tokens, so nothing of them may reach the log. */
export interface Mailer {
  /** They stay on this machine; people are told so. */
  isOutbox?: true
  send(mail: Mail): void
}

const line = (text: string) => text.replace(/[\r\n]+/g, ' ')

/** For servers without a mail service: each email becomes a file that only the server's owner can read. */
export function outbox(dataFolder: string): Mailer {
  const folder = join(dataFolder, 'outbox')
  let count = 0
  return {
    isOutbox: true,
    send({ to, subject, text }) {
      mkdirSync(folder, { recursive: true, mode: 0o700 })
      const date = new Date().toISOString()
      // Emails of the same moment stay in their order, too.
      const place = String(count++).padStart(6, '0')
      const name = `${date.replace(/[:.]/g, '-')}-${place}-${newId().slice(0, 8)}.txt`
      const content = `To: ${line(to)}\nSubject: ${line(subject)}\nDate: ${date}\n\n${text}\n`
      writeFileSync(join(folder, name), content, { mode: 0o600 })
    },
  }
}
