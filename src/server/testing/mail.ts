import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Account } from '#protocol'
import type { TestClient } from './client'

/** Everything that the server has sent, the newest last. */
export function mails(dataFolder: string): string[] {
  const outbox = join(dataFolder, 'outbox')
  return existsSync(outbox)
    ? readdirSync(outbox)
        .sort()
        .map((name) => readFileSync(join(outbox, name), 'utf8'))
    : []
}

/** The words in the email that greets a new account. */
export const confirmationWords = (dataFolder: string, email: string): string =>
  mails(dataFolder)
    .filter((mail) => mail.startsWith(`To: ${email}\n`))
    .flatMap((mail) => /\/welcome\/([a-z-]+)/.exec(mail)?.[1] ?? [])
    .at(-1)!

/** Somebody who has just signed up follows the link in their email. */
export async function confirmAddress(client: TestClient, dataFolder: string): Promise<void> {
  const { email } = await client.query<Account>('current-account')
  await client.request('confirm-email', { token: confirmationWords(dataFolder, email) })
}
