import { mkdirSync, readFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { writeSafely } from './files'
import type { Bounds } from './host/types'
import { logger } from './log'

const log = logger('settings')

/** What the program itself remembers from one start to the next. */
export interface ShellSettings {
  winBounds?: Bounds
  'backups.path'?: string
  'backups.bookmark'?: string
  /** Kind of file → the folder that one was saved in last. */
  'save.folders'?: Readonly<Record<string, string>>
}

export class SettingsStore {
  #values: ShellSettings = {}
  #writing: Promise<void> = Promise.resolve()

  constructor(private readonly file: string) {
    mkdirSync(dirname(file), { recursive: true })
    try {
      this.#values = JSON.parse(readFileSync(file, 'utf8')) as ShellSettings
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') log.warn('the settings can not be read', error)
    }
  }

  get<K extends keyof ShellSettings>(key: K): ShellSettings[K] {
    return this.#values[key]
  }

  set(changes: ShellSettings): void {
    this.#values = { ...this.#values, ...changes }
    const text = JSON.stringify(this.#values, undefined, 2)
    this.#writing = this.#writing
      .then(() => writeSafely(this.file, text))
      .catch((error) => log.warn('the settings can not be written', error))
  }

  /** Done once everything is on the disk. */
  written(): Promise<void> {
    return this.#writing
  }
}
