const levels = ['trace', 'debug', 'info', 'warn', 'error'] as const
export type LogLevel = (typeof levels)[number]

export interface LogEntry {
  time: number
  level: LogLevel
  area: string
  message: string
  details: unknown[]
}

/** The newest lines, also those below the level that the console shows, for a report of what went wrong. */
export const recentLog: LogEntry[] = []
const kept = 500

/** From this level on lines reach the console. */
const shown: LogLevel = 'warn'

const write =
  (level: LogLevel, area: string) =>
  (message: string, ...details: unknown[]): void => {
    recentLog.push({ time: Date.now(), level, area, message, details })
    if (recentLog.length > kept) recentLog.shift()
    if (levels.indexOf(level) >= levels.indexOf(shown)) console[level](`${area}: ${message}`, ...details)
  }

/** The logger of one area, such as 'sync' or 'editor'. Never hand it passwords, tokens or what people wrote. */
export const logger = (area: string) => ({
  trace: write('trace', area),
  debug: write('debug', area),
  info: write('info', area),
  warn: write('warn', area),
  error: write('error', area),
})
