import type { System } from '#page/core'
import type { LiveEdits } from './types'

export const storageKey = 'live-edits'

/** What a page that was loaded again goes on with, in this window alone. */
export const keptSession = ({ components }: System) =>
  components.storage.get(storageKey, 'session') as Pick<LiveEdits, 'draftId' | 'checks' | 'beatId'> | undefined
