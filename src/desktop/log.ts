import { appendFileSync } from 'node:fs'

const levels = ['debug', 'info', 'warn', 'error'] as const
type LogLevel = (typeof levels)[number]

let file: string | undefined
let shown: LogLevel = 'warn'

/** From now on everything from "info" on stands in the file; the console shows more when `isChatty`. */
export function keepLogIn(path: string, isChatty: boolean): void {
  file = path
  shown = isChatty ? 'debug' : 'warn'
}

const write = (level: LogLevel, area: string) => (message: string, error?: unknown) => {
  const reason = error instanceof Error ? `\n${error.stack}` : ''
  const line = `${new Date().toISOString()} ${level} ${area}: ${message}${reason}`
  if (levels.indexOf(level) >= levels.indexOf(shown)) console[level](line)
  if (!file || level === 'debug') return
  try {
    appendFileSync(file, `${line}\n`)
  } catch {
    // A full disk costs the log, not the program.
  }
}

/** Never hand it tokens, whole links or what people wrote. */
export const logger = (area: string) => ({
  debug: write('debug', area),
  info: write('info', area),
  warn: write('warn', area),
  error: write('error', area),
})
