/*
 * Changes, tags, archives and deletes scripts, and answers queries for them. Edits of details and
 * of tags both end in changeDetails, which stores them with a new time and announces the script.
 * Archiving and deleting write their own time to the row instead, announce the script, and send
 * word to the listeners of its drafts.
 */
import type { Script, ScriptSettings } from '#protocol'
import { flag, id, list, optional, record, type Shape, textUpTo, tuple } from '#protocol/shape'
import { scriptSettings } from '#protocol/shapes/settings'
import { changes } from '#protocol/shapes/topics'
import { operation, query } from '../calls'
import { applyChanges, fieldsOf } from '../changes'
import type { Context } from '../context'
import { scriptChanged } from '../news'
import { notFound, Refusal } from '../refusal'
import { onScript } from '../rights'
import type { ScriptRow } from '../store/rows'
import { scriptView } from '../views'

type Details = Pick<Script, 'title' | 'subtitle' | 'writtenBy' | 'genre' | 'logline' | 'settings'>

const details = fieldsOf<Details>({
  title: true,
  subtitle: true,
  writtenBy: true,
  genre: true,
  logline: true,
  settings: true,
})
/** What places a script among others, or follows from something else, has operations of its own. */
const openSettings = fieldsOf<Omit<ScriptSettings, 'schedule' | 'seriesBible' | 'bibleVariant' | 'importedFrom'>>({
  episode: true,
  sortNumber: true,
  linkedDraftId: true,
  pageTarget: true,
  tags: true,
  deskFolder: true,
  revisionOrder: true,
  statuses: true,
  language: true,
  noteCategories: true,
  exportPresets: true,
  defaultCallSheetTemplateId: true,
  tableRead: true,
  distribution: true,
})
/**
 * One limit of 10,000 for the title and the other texts about a script.
 */
const line = textUpTo(10_000)
const detailsShape: Shape<Details> = record({
  title: line,
  subtitle: optional(line),
  writtenBy: optional(line),
  genre: optional(line),
  logline: optional(line),
  settings: scriptSettings,
})

/**
 * The title has a field of its own in the row, while the rest lies in info, so the two are parted
 * here. Fields missing from changed keep their values, but settings are replaced as a whole:
 * callers must pass the complete object.
 */
function changeDetails(context: Context, script: ScriptRow, changed: Partial<Details>): void {
  const { title = script.title, ...info } = changed
  context.store.update('scripts', script.id, { title, info: { ...script.info, ...info }, lastUpdated: Date.now() })
  scriptChanged(context, script)
}

/** Whoever has one of its drafts open has to leave it. */
function tellArchived(context: Context, script: ScriptRow): void {
  const { topics, connections } = context.services
  // The ids are read at once, but the listeners of each draft are looked up when the deferred work
  // runs.
  const draftIds = context.store.column('drafts', 'id', 'scriptId = ?', script.id)
  context.afterwards(() => {
    for (const draftId of draftIds) {
      const topic = ['drafts', draftId] as const
      connections.push(topics.listeners(topic), 'document-archived', { topic, reason: 'archived' })
    }
  })
}

const tagsOf = ({ info }: ScriptRow) => info.settings.tags ?? new Set<string>()

function changeTags(context: Context, script: ScriptRow, tags: ReadonlySet<string>): void {
  // Spreads the current settings first, since changeDetails would otherwise drop all but the tags.
  changeDetails(context, script, { settings: { ...script.info.settings, tags: new Set(tags) } })
}

const tagged = record({ scriptId: id, tag: textUpTo(100) })

export const scriptOperations = [
  operation('update-script', {
    params: record({ scriptId: id, changes }),
    right: onScript('author'),
    run(context, { changes }, script) {
      // Looks at the first two steps of each path: settings.tags may pass, settings.schedule is
      // refused. A path that ends at settings names no open setting and is refused too, so nobody
      // can swap the whole object and get around the list. One closed path refuses the entire
      // request.
      const closed = changes.find(([[field, setting = '']]) => field === 'settings' && !openSettings.has(setting))
      if (closed) throw new Refusal('bad-request', `"${closed[0].join('.')}" can't be changed.`)
      // Title and info are joined into one flat object, so that a path reaches either in the same
      // way; changeDetails parts them again.
      changeDetails(
        context,
        script,
        applyChanges({ title: script.title, ...script.info }, changes, details, detailsShape),
      )
    },
  }),
  operation('add-script-tag', {
    params: tagged,
    right: onScript('author'),
    // A tag that is there already leaves the set as it was, though the script still counts as
    // updated.
    run: (context, { tag }, script) => changeTags(context, script, new Set([...tagsOf(script), tag])),
  }),
  operation('remove-script-tag', {
    params: tagged,
    right: onScript('author'),
    run: (context, { tag }, script) =>
      changeTags(context, script, new Set([...tagsOf(script)].filter((other) => other !== tag))),
  }),
  operation('set-script-archived', {
    params: record({ scriptId: id, archived: flag }),
    // The role depends on the direction: archiving asks for admin, bringing back for readonly.
    right: (context, { scriptId, archived }) => onScript(archived ? 'admin' : 'readonly')(context, { scriptId }),
    run(context, { archived }, script) {
      // Archiving again keeps the first time; undefined clears it when the script comes back.
      context.store.update('scripts', script.id, {
        archivedAt: archived ? (script.archivedAt ?? Date.now()) : undefined,
      })
      scriptChanged(context, script, true)
      // Relies on script still holding the value from before the update, so a repeated request
      // doesn't tell the listeners again.
      if (archived && script.archivedAt === undefined) tellArchived(context, script)
    },
  }),
  operation('delete-script', {
    params: record({ scriptId: id }),
    right: onScript('admin'),
    run(context, _params, script) {
      // The row stays in the store, marked with the time.
      context.store.update('scripts', script.id, { deletedAt: Date.now() })
      scriptChanged(context, script, true)
      tellArchived(context, script)
    },
  }),
]

export const scriptQueries = [
  query('scripts', tuple(id), ({ viewer }, scriptId) => {
    const script = scriptView(viewer, scriptId)
    if (!script) throw notFound()
    return script
  }),
  query('scripts-by-id', tuple(list(id)), (context, ids) => {
    // Each script goes along under its own key, and the answer itself holds just the ids, in the
    // order asked for.
    context.include(...ids.map((scriptId) => ['scripts', scriptId] as const))
    return { ids: [...ids] }
  }),
]
