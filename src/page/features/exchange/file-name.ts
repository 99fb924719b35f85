import type { Time } from '#domain/ids'
import type { AppDb } from '#page/core'
import { formatDateYmdTime } from '#page/kit'

const plain = (text: string) => text.replace(/[^\p{L}\p{N}_-]/gu, '_')

/** A name that every file system takes: the script's title, and what tells this version from others. */
export const exportFileName = (title: string, version = ''): string =>
  [title, version]
    .filter((part) => part.trim() !== '')
    .map((part) => plain(part.trim()))
    .join('-')
    .replace(/_{2,}/g, '_') || 'Untitled'

/** Which version the window shows, in the words of a file's name. */
export function versionName({ topic, draftSnapshots }: Pick<AppDb, 'topic' | 'draftSnapshots'>, now: Time): string {
  const [kind, id = '', draftId = '', otherId = ''] = topic
  const name = draftSnapshots?.[draftId]?.byId[id]?.description ?? id
  const names: Record<string, string> = {
    drafts: `current_draft_${formatDateYmdTime(now)}`,
    snapshots: `snapshot_${name}`,
    revisions: `revision_${name}`,
    'snapshots/compare': `compare_${otherId}_${id}`,
  }
  return names[kind] ?? ''
}
