import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect } from '@playwright/test'

/** Letters of the local stand-in for real mail, the newest first; it keeps them in the server's data. */
function letters(): string[] {
  const data = process.env['VELMORA_DATA']
  const folders = data
    ? [data]
    : readdirSync(tmpdir())
        .filter((name) => name.startsWith('velmora-journeys-'))
        .map((name) => join(tmpdir(), name))
  return folders
    .map((folder) => join(folder, 'outbox'))
    .filter(existsSync)
    .flatMap((outbox) => readdirSync(outbox).map((name) => ({ name, outbox })))
    .sort((a, b) => b.name.localeCompare(a.name))
    .map(({ name, outbox }) => readFileSync(join(outbox, name), 'utf8'))
}

/** What a pattern finds in the newest letter to an address about something. */
export async function findInMail(email: string, subject: string, pattern: RegExp): Promise<string> {
  let found: string | undefined
  await expect(() => {
    const letter = letters().find((text) => text.includes(`To: ${email}`) && text.includes(subject))
    found = letter && pattern.exec(letter)?.[0]
    expect(found).toBeDefined()
  }).toPass()
  return found!
}

export const linkInMail = (email: string, subject: string): Promise<string> =>
  findInMail(email, subject, /https?:\/\/\S+/)
