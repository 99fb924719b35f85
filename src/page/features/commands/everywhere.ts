import type { CommandEntry } from './types'

/** Commands for every kind of document. */
export const everywhere = (commands: readonly CommandEntry[]): readonly CommandEntry[] =>
  commands.map((command) => ({ ...command, for: 'all' }))
