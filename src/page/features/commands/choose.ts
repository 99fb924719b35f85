import { type AppEvent, isForDocument } from '#page/core'
import type { KeyEvent } from '#page/editor'
import { type CommandIndex, entriesForKey } from './command-index'
import { conditionTest, lettersInDialogs, rankOf } from './contexts'
import type { CommandEntry, CommandEvents, CommandState, KeyFocus } from './types'

export interface ListedCommand extends CommandEntry {
  greyed?: boolean
}

/** What a command does now. */
export const commandEvents = ({ events }: CommandEntry, ...now: Parameters<CommandEvents>): readonly AppEvent[] =>
  typeof events === 'function' ? events(...now) : events

const rank = ({ whenAll = [], whenAny = [] }: CommandEntry) => Math.max(-1, ...[...whenAll, ...whenAny].map(rankOf))

/** The commands that apply now, the most special first; equal ones keep their order. */
export function commandsForContext(
  { db, read, translate, registry }: CommandState,
  entries: readonly CommandEntry[],
): ListedCommand[] {
  const holds = conditionTest(registry('commandContexts'), read, db)
  const { env, appId } = db
  return entries
    .filter(
      (entry) =>
        isForDocument(entry, read) &&
        (entry.visible?.(read, registry) ?? true) &&
        !entry.notWhen?.some(holds) &&
        (!entry.whenAny || entry.whenAny.some(holds)) &&
        (entry.whenAll ?? []).every(holds) &&
        !(env.desktop ? entry.webOnly : entry.desktopOnly) &&
        (entry.platforms?.includes(env.platform) ?? true) &&
        (entry.editions?.includes(appId) ?? true),
    )
    .map((entry) => ({
      ...entry,
      labels: entry.labels?.map((label) => translate(`command.${label}`, label)),
      greyed: entry.greyedWhen?.some(holds),
    }))
    .sort((a, b) => rank(b) - rank(a))
}

/** Keys that a writer types stay with the field; what can't be text reaches the commands from there too. */
const leavesTyping = ({ key, meta, ctrl, alt }: KeyEvent) =>
  meta || ctrl || alt || /^(Escape|PageUp|PageDown|F\d+)$/.test(key)

/** Letters typed into a dialog, perhaps before its field is there, do nothing behind it. */
const isBehindDialog = ({ whenAny = [], whenAll = [] }: CommandEntry, event: KeyEvent) =>
  !leavesTyping(event) &&
  event.key.length === 1 &&
  ![...whenAny, ...whenAll].some((condition) => lettersInDialogs.has(condition))

function fits(entry: CommandEntry, event: KeyEvent, focus: KeyFocus): boolean {
  if (entry.bodyOnly && !event.bodyTarget) return false
  if (focus.inDialog && isBehindDialog(entry, event)) return false
  if (focus.inRichText) return !entry.onlyInFocus && leavesTyping(event)
  if (!focus.inInput) return !entry.onlyInFocus
  if (entry.inFocus === 'any') return true
  return [...(entry.inFocus ?? []), ...(entry.onlyInFocus ?? [])].some((id) => focus.ids.includes(id))
}

/** The one command that a key press means, or none. */
export function commandForKey(
  state: CommandState,
  index: CommandIndex,
  event: KeyEvent,
  focus: KeyFocus,
): ListedCommand | undefined {
  const candidates = entriesForKey(index, event).filter((entry) => fits(entry, event, focus))
  return candidates.length === 0 ? undefined : commandsForContext(state, candidates).find(({ greyed }) => !greyed)
}
