import { existsSync, readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Edition } from '#domain/document'
import { ClientConfigFile } from './client-config'
import { writeSafely } from './files'
import { ChromiumHost, type ChromiumOptions } from './host/chromium'
import { keepLogIn } from './log'
import { type Program, startProgram } from './program'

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
  darwin: join(homedir(), 'Library', 'Application Support', 'Velmora'),
  win32: join(process.env['APPDATA'] ?? homedir(), 'Velmora'),
}
const homeFolder = () =>
  homes[process.platform] ?? join(process.env['XDG_DATA_HOME'] || join(homedir(), '.local', 'share'), 'velmora-desktop')

/** What the server says about itself; without a network, what it said last. */
async function configOf(server: string, file: string): Promise<string> {
  try {
    const response = await fetch(new URL('/client-config.edn', server), { signal: AbortSignal.timeout(5000) })
    const text = await response.text()
    if (!response.ok) throw new Error(`The server answered ${response.status}`)
    await writeSafely(file, text)
    return text
  } catch {
    if (existsSync(file)) return readFileSync(file, 'utf8')
    throw new StartError(`The server at ${server} can't be reached, and no script of it has been opened here before.`)
  }
}

/** The desktop program in windows of an installed Chromium; nothing when it runs already and has come to the front. */
export async function runInChromium({
  findServer,
  edition = 'velmorapro',
  args = [],
  pageFolder = fileURLToPath(new URL('../page', import.meta.url)),
  dataFolder = process.env['VELMORA_DESKTOP_DATA'] || homeFolder(),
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
