/*
 * Turns edits of a script's record, settings and tags into calls of changeScript. Each call gets
 * two forms of the same edit: the fields as they will look here, and the request for the server.
 * The two must say the same, or this device and the server would differ.
 */
import type { Id } from '#domain/ids'
import { applyPathOps, set } from '#domain/operations'
import { type AppDb, defineEvents } from '#page/core'
import type { Changes, Script, ScriptSettings } from '#protocol'
import { changeScript, scriptOf } from './change-script'

/** What the details of a script were made of, for those who write there at once. */
const withRead = (script: Partial<Script> = {}, changes: Partial<Script>): Changes =>
  Object.entries(changes).map(([field, value]) => [[field], value, String(script[field as keyof Script] ?? '')])

const settingsOf = (db: AppDb, scriptId: Id): ScriptSettings => scriptOf(db, scriptId)?.settings ?? {}

/**
 * withRead adds the old value to each record change: title "A" becoming "B" is sent as [['title'],
 * 'B', 'A']. For settings, every path gets 'settings' in front and the rest of the entry, with its
 * optional read text, stays as it was.
 */
export const events = defineEvents({
  'update-script-record': ({ db, translate }, { scriptId, changes }) =>
    changeScript(
      db,
      scriptId,
      changes,
      ['update-script', { scriptId, changes: withRead(scriptOf(db, scriptId), changes) }],
      translate('script.not-saved', 'The change could not be saved. Please try again.'),
    ),
  'update-script-settings': ({ db, translate }, { scriptId, changes, next }) =>
    changeScript(
      db,
      scriptId,
      {
        settings: applyPathOps(
          settingsOf(db, scriptId),
          changes.map(([path, value]) => set(path, value)),
        ),
      },
      ['update-script', { scriptId, changes: changes.map(([path, ...rest]) => [['settings', ...path], ...rest]) }],
      translate('script.not-saved', 'The change could not be saved. Please try again.'),
      next,
    ),
  'add-script-tag': ({ db, translate }, { scriptId, tag }) => {
    const settings = settingsOf(db, scriptId)
    // A new Set leaves the stored one untouched and also works when there are no tags yet. The
    // request names only the one tag, not the whole set.
    const tags = new Set(settings.tags).add(tag)
    return changeScript(
      db,
      scriptId,
      { settings: { ...settings, tags } },
      ['add-script-tag', { scriptId, tag }],
      translate('script.tag-not-added', 'The tag could not be added. Please try again.'),
    )
  },
  'remove-script-tag': ({ db, translate }, { scriptId, tag }) => {
    const settings = settingsOf(db, scriptId)
    // Removing a tag that isn't there gives an equal set, and the request is still sent.
    const tags = new Set([...(settings.tags ?? [])].filter((other) => other !== tag))
    return changeScript(
      db,
      scriptId,
      { settings: { ...settings, tags } },
      ['remove-script-tag', { scriptId, tag }],
      translate('script.tag-not-removed', 'The tag could not be removed. Please try again.'),
    )
  },
})
