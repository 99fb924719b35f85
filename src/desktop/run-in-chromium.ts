import { existsSync, readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Edition } from '#domain/document'
import { parseClientConfig } from '#protocol/client-config'
import { ClientConfigFile } from './client-config'
import { writeSafely } from './files'
import { ChromiumHost, type ChromiumOptions } from './host/chromium'
import { keepLogIn, logger } from './log'
import { type Program, startProgram } from './program'
import { takeAlong } from './take-along'

const log = logger('start')

export interface ChromiumStart extends Partial<ChromiumOptions> {
  /** The browser's program. */
  executable: string
  /** Where the server is; asked once it is clear that this program is to run. */
  findServer: () => Promise<string>
  edition?: Edition
  pageFolder?: string
}

export interface RunningInChromium {
  host: ChromiumHost
  program: Program
}

/** For people who have to see to something before the program can start. */
class StartError extends Error {
  readonly expected = true
}

const homes: Partial<Record<NodeJS.Platform, string>> = {
  darwin: join(homedir(), 'Library', 'Application Support'),
  win32: process.env['APPDATA'] ?? homedir(),
}
const homeNames: Record<Edition, string> =
  process.platform in homes
    ? { velmorapro: 'Velmora', quorvel: 'Quorvel' }
    : { velmorapro: 'velmora-desktop', quorvel: 'quorvel-desktop' }

function homeFolder(edition: Edition): string {
  const home = homes[process.platform] ?? (process.env['XDG_DATA_HOME'] || join(homedir(), '.local', 'share'))
  const own = join(home, homeNames[edition])
  takeAlong(join(home, homeNames.velmorapro), own)
  return own
}

const isReadable = (text: string) => {
  try {
    parseClientConfig(text)
    return true
  } catch {
    return false
  }
}

/** What the server says about itself; without a network, or where that answers in its place, what it said last. */
export async function configOf(server: string, file: string): Promise<string> {
  const answer = await fetch(new URL('/client-config.edn', server), { signal: AbortSignal.timeout(5000) })
    .then((response) => (response.ok ? response.text() : ''))
    .catch(() => undefined)
  if (answer !== undefined && isReadable(answer)) {
    await writeSafely(file, answer).catch((error) => log.warn('what the server said can not be kept', error))
    return answer
  }
  const last = existsSync(file) ? readFileSync(file, 'utf8') : ''
  if (isReadable(last)) return last
  throw new StartError(
    answer === undefined
      ? `The server at ${server} can't be reached, and no script of it has been opened here before.`
      : `Something else answers in place of the server at ${server}. Perhaps this network wants you to sign in first.`,
  )
}

/** The desktop program in windows of an installed Chromium; nothing when it runs already and has come to the front. */
export async function runInChromium({
  findServer,
  edition = 'velmorapro',
  args = [],
  pageFolder = fileURLToPath(new URL('../page', import.meta.url)),
  dataFolder = process.env['VELMORA_DESKTOP_DATA'] || homeFolder(edition),
  executable,
  ...options
}: ChromiumStart): Promise<RunningInChromium | undefined> {
  const host = new ChromiumHost({ executable, dataFolder, args, ...options })
  const program = await startProgram(host, {
    edition,
    args,
    pageFolder,
    async loadConfig() {
      keepLogIn(join(dataFolder, 'velmora.log'), process.env['VELMORA_DEV'] === 'true')
      const text = await configOf(await findServer(), join(dataFolder, 'server-config.edn'))
      return new ClientConfigFile(text, join(dataFolder, 'client-config.edn'))
    },
  })
  return program && { host, program }
}
