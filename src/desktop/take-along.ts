import { cpSync, existsSync, renameSync, rmSync } from 'node:fs'
import { basename } from 'node:path'
import { logger } from './log'

const log = logger('start')

/** What belongs to a program while it runs, and what its browser can make again. */
const passing = /^(running|Singleton.*|DevToolsActivePort|LOCK|(Code |GPU|GrShader|Shader|Dawn\w*)?Cache)$/

/** Both editions kept their things in one folder once: whoever gets one of their own finds all of it there. */
export function takeAlong(shared: string, own: string): void {
  if (existsSync(own) || !existsSync(shared)) return
  const coming = `${own}.new`
  // Some systems let nobody read what a browser has open.
  for (const isLeft of [passing, new RegExp(`${passing.source}|^browser$`)])
    try {
      rmSync(coming, { recursive: true, force: true })
      cpSync(shared, coming, { recursive: true, filter: (path) => path === shared || !isLeft.test(basename(path)) })
      renameSync(coming, own)
      return
    } catch (error) {
      log.warn('what was kept for both editions can not be copied', error)
    }
}
