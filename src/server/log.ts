const levels = ['debug', 'info', 'warn', 'error'] as const
type LogLevel = (typeof levels)[number]

export const isLevel = (text: string | undefined): text is LogLevel => levels.includes(text as LogLevel)
const { VELMORA_LOG } = process.env
let shown: LogLevel = isLevel(VELMORA_LOG) ? VELMORA_LOG : 'warn'

export const showLogFrom = (level: LogLevel): void => {
  shown = level
}

/** A log on a full disk must not end the server; it goes on when there is room. */
for (const stream of [process.stdout, process.stderr]) stream.on('error', () => undefined)

const write = (level: LogLevel, area: string) => (message: string, error?: unknown) => {
  if (levels.indexOf(level) < levels.indexOf(shown)) return
  const reason = error instanceof Error ? `\n${error.stack}` : ''
  console[level](`${new Date().toISOString()} ${level} ${area}: ${message}${reason}`)
}

/** The logger of one area, such as 'http' or 'sync'. Never hand it passwords, tokens, addresses or what people wrote. */
export const logger = (area: string) => ({
  debug: write('debug', area),
  info: write('info', area),
  warn: write('warn', area),
  error: write('error', area),
})
