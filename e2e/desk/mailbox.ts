import { readdirSync, readFileSync, statSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect } from '@playwright/test'

/** Where the local stand-in for real mail keeps its letters: in the data of the server that was started last. */
function outbox(): string {
  const folders = process.env['VELMORA_DATA']
    ? [process.env['VELMORA_DATA']]
    : readdirSync(tmpdir())
        .filter((name) => name.startsWith('velmora-journeys-'))
        .map((name) => join(tmpdir(), name))
        .sort((a, b) => statSync(b).mtimeMs - statSync(a).mtimeMs)
  return join(folders[0]!, 'outbox')
}

/** The link in the newest letter to an address about something. */
export async function linkInMail(email: string, subject: string): Promise<string> {
  let link: string | undefined
  await expect(() => {
    const letters = readdirSync(outbox()).sort().reverse()
    const letter = letters
      .map((name) => readFileSync(join(outbox(), name), 'utf8'))
      .find((text) => text.includes(`To: ${email}`) && text.includes(subject))
    link = letter && /https?:\/\/\S+/.exec(letter)?.[0]
    expect(link).toBeDefined()
  }).toPass()
  return link!
}
