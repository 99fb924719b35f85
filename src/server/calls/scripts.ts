/*
 * Changes, tags, archives and deletes scripts, keeps their workflow status with its history, and
 * answers queries about them. Edits of a script's details run through `changeDetails`, which
 * checks the merged result, stores it and announces it. Workflow and archiving write to the
 * script's row directly, since they have rules and notices of their own. Each call first passes
 * its `right`, which hands the script's row on to `run`.
 */
import { newId } from '#domain/ids'
import { mergeNameLists } from '#domain/name-lists'
import type { Id, Script, ScriptSettings } from '#protocol'
import {
  day,
  flag,
  id,
  list,
  object,
  optional,
  record,
  type Shape,
  textUpTo,
  tuple,
  upTo,
  wholeNumber,
} from '#protocol/shape'
import { scriptSettings } from '#protocol/shapes/settings'
import { changes } from '#protocol/shapes/topics'
import { onScript, scriptFor } from '../access'
import { call, query } from '../call'
import { applyChanges, fieldsOf, fitting, fittingAmong } from '../changes'
import type { Context } from '../context'
import { scriptArchived, scriptChanged, scriptDeleted } from '../news'
import { notify } from '../notifications'
import { forbidden, notFound, Refusal } from '../refusal'
import { partOfHistory } from '../scripts/history-parts'
import type { ScriptRow } from '../store/rows'
import { demandOwnHandedIn } from '../teams/assignments'
import { openScriptView, peopleOfDraft, scriptIdsOf } from '../views'

type Details = Pick<Script, 'title' | 'subtitle' | 'writtenBy' | 'genre' | 'logline' | 'settings'>

/**
 * `update-script` passes this list on to `applyChanges` along with the shape below, so a detail
 * that is to be changed by that call has to be in both.
 */
const details = fieldsOf<Details>({
  title: true,
  subtitle: true,
  writtenBy: true,
  genre: true,
  logline: true,
  settings: true,
})
/** What places a script among others, or follows from something else, has calls of its own. */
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
 * The title has a column of its own, while the other details lie in `info`. What is left out of
 * `changed` stays as it was, but `settings` is replaced whole: whoever changes a single setting
 * has to spread the present ones around it.
 */
function changeDetails(context: Context, script: ScriptRow, changed: Partial<Details>): void {
  const { title = script.title, ...info } = changed
  const lastUpdated = Date.now()
  // The check is made on the merged info and not on the change alone, and before anything is
  // stored.
  const whole = fitting({ ...script.info, ...info })
  // Looks at the owner's other scripts. This one is left out, as its stored info is about to be
  // replaced by `whole`.
  fittingAmong(context, ['scripts', 'info'], 'ownerId = ? AND id != ?', [script.ownerId, script.id], whole)
  context.store.update('scripts', script.id, { title, info: whole, lastUpdated })
  scriptChanged(context, script)
}

const tagsOf = ({ info }: ScriptRow) => info.settings.tags ?? new Set<string>()

/**
 * Goes through `changeDetails`, so that tags are subject to the same checks as other details.
 */
function changeTags(context: Context, script: ScriptRow, tags: ReadonlySet<string>): void {
  changeDetails(context, script, { settings: { ...script.info.settings, tags: new Set(tags) } })
}

type Workflow = NonNullable<Script['workflow']>

/** Everybody who has the script, and more. */
const assignedIds = upTo(1000, list(id))

const workflow: Shape<Workflow> = record({
  status: optional(textUpTo(100)),
  assignedIds,
  dueDate: optional(day),
})

/** Two may change different things of it at once. */
function ofBoth(now: Workflow = { assignedIds: [] }, seen: Workflow, wanted: Partial<Workflow>): Workflow {
  // A field that the sender left as they saw it keeps its present value. If they saw the status
  // 'Draft', somebody else has since made it 'Final', and they send 'Draft' with a new due date,
  // the status stays 'Final' and only the date changes. A status that they did change wins over
  // the present one.
  return {
    status: wanted.status === seen.status ? now.status : wanted.status,
    dueDate: wanted.dueDate === seen.dueDate ? now.dueDate : wanted.dueDate,
    assignedIds: [...(mergeNameLists(seen.assignedIds, now.assignedIds, wanted.assignedIds) ?? [])],
  }
}

const tagged = record({ scriptId: id, tag: textUpTo(100) })

export const scriptCalls = [
  call('update-script', {
    params: record({ scriptId: id, changes }),
    right: onScript('author'),
    run(context, { changes }, script) {
      // Looks at the first two parts of each path. One forbidden setting turns down the whole
      // request before anything is applied: for the path `settings`, `schedule` the message names
      // "settings.schedule".
      const closed = changes.find(([[field, setting = '']]) => field === 'settings' && !openSettings.has(setting))
      if (closed) throw new Refusal('bad-request', `"${closed[0].join('.')}" can't be changed.`)
      changeDetails(
        context,
        script,
        applyChanges({ title: script.title, ...script.info }, changes, details, detailsShape),
      )
    },
  }),
  call('add-script-tag', {
    params: tagged,
    right: onScript('author'),
    // Adding a tag that is there already leaves the set as it is.
    run: (context, { tag }, script) => changeTags(context, script, new Set([...tagsOf(script), tag])),
  }),
  call('remove-script-tag', {
    params: tagged,
    right: onScript('author'),
    run: (context, { tag }, script) =>
      changeTags(context, script, new Set([...tagsOf(script)].filter((other) => other !== tag))),
  }),
  call('update-document-status', {
    params: record({
      scriptId: id,
      status: optional(textUpTo(100)),
      assignedIds: optional(assignedIds),
      dueDate: optional(day),
      message: optional(line),
      before: optional(workflow),
    }),
    right: onScript('author'),
    run(context, { message, before: seen, ...wanted }, script) {
      const { store, accountId } = context
      const { workflow: before } = script.info
      // Without `before` the request is taken as it stands: a status or date that is left out is
      // cleared, and without `assignedIds` nobody is assigned any more.
      const { status, assignedIds = [], dueDate } = seen ? ofBoth(before, seen, wanted) : wanted
      const data = { status, message, assignedIds, dueDate }
      // Each request leaves an entry in the history, even if the status stays the same. The
      // message is kept only there, not in the workflow.
      store.insert('statusHistory', { scriptId: script.id, authorId: accountId, time: Date.now(), data })
      store.update('scripts', script.id, { info: { ...script.info, workflow: { status, dueDate, assignedIds } } })
      scriptChanged(context, script)
      const draft = store.find('drafts', script.mainDraftId)
      // The status is stored by now. Without a main draft there is just nobody to tell.
      if (!draft) return
      const people = [...peopleOfDraft(store, draft, script)]
      // Whoever was assigned before doesn't count as new. For a script without a workflow,
      // everybody in the list does.
      const isNew = (id: Id) => assignedIds.includes(id) && before?.assignedIds.includes(id) !== true
      const about = { kind: 'draft-status-changed', draftId: draft.id }
      const subject = `status ${script.id}`
      // Taken from the people of the draft, so an assigned id that isn't among them gets no
      // notice.
      const given = new Set(people.filter(isNew))
      notify(context, given, subject, { ...about, data: { status, assigned: true } }, given)
      // A new due date or message alone is no news for those who weren't newly assigned.
      if (status === before?.status) return
      // Those who were just told of their assignment have learned the status with it.
      const others = people.filter((id) => !given.has(id))
      notify(context, others, subject, { ...about, data: { status } }, new Set(assignedIds))
    },
  }),
  call('save-export-preset', {
    params: record({ scriptId: id, name: textUpTo(200), options: object }),
    right: onScript('author'),
    run(context, { name, options }, script) {
      const { settings } = script.info
      const presetId = newId()
      // A new preset goes to the end under an id of its own, so two of the same name can stand
      // side by side.
      const exportPresets = [...(settings.exportPresets ?? []), { id: presetId, name, options }]
      changeDetails(context, script, { settings: { ...settings, exportPresets } })
      return { presetId }
    },
  }),
  call('set-script-archived', {
    params: record({ scriptId: id, archived: flag }),
    // Archiving takes an admin, while anybody who can read the script may bring it back.
    right: (context, { scriptId, archived }) => onScript(archived ? 'admin' : 'readonly')(context, { scriptId }),
    run(context, { archived }, script) {
      // Archiving what is archived already keeps the first date.
      context.store.update('scripts', script.id, {
        archivedAt: archived ? (script.archivedAt ?? Date.now()) : undefined,
      })
      scriptChanged(context, script, true)
      // `script` is the row as it was before the update, so this is announced only when the script
      // wasn't archived yet.
      if (archived && script.archivedAt === undefined) scriptArchived(context, script)
    },
  }),
  call('delete-script', {
    params: record({ scriptId: id }),
    right: onScript('admin'),
    run(context, _params, script) {
      demandOwnHandedIn(context, script)
      // It is gone for good, whoever wrote it. Admins can archive it.
      if (script.ownerId !== context.accountId) throw forbidden('Only its owner can delete a script.')
      // The row stays and is marked with the time.
      context.store.update('scripts', script.id, { deletedAt: Date.now() })
      scriptDeleted(context, script)
    },
  }),
]

export const scriptQueries = [
  query('scripts', tuple(id), ({ viewer }, scriptId) => {
    const script = openScriptView(viewer, scriptId)
    if (!script) throw notFound()
    return script
  }),
  query('status-history', tuple(id, optional(wholeNumber)), ({ store, accountId }, scriptId, before) => {
    scriptFor(store, accountId, scriptId, 'readonly')
    const total = store.count('statusHistory', 'scriptId = ?', scriptId)
    const { start, end } = partOfHistory(total, before)
    const part = 'scriptId = ? ORDER BY id LIMIT ? OFFSET ?'
    // Rows are read oldest first. For a part from 4 to 7 this is LIMIT 3 OFFSET 4.
    const rows = store.list('statusHistory', part, scriptId, end - start, start)
    // `position` counts back from the newest entry, which has 0. With 10 entries and a part that
    // starts at 4, the first row gets 10 - 1 - 4 - 0 = 5 and the third gets 3. `data` is spread
    // first, so that the row's own author and time win.
    const entries = rows.map(({ authorId, time, data }, index) => {
      return { ...data, authorId, time, position: total - 1 - start - index }
    })
    // Turned round, so that the newest comes first. `older` is the number of entries that lie
    // before this part.
    return { total, older: start, entries: entries.reverse() }
  }),
  query('known-tags', tuple(), ({ viewer, store }) => {
    // A script that isn't found, or has no tags, adds nothing.
    const tags = scriptIdsOf(viewer).flatMap((scriptId) => [
      ...(store.find('scripts', scriptId)?.info.settings.tags ?? []),
    ])
    // Each tag is listed once. The plain sort goes by character codes, so capitals come before
    // small letters.
    return { tags: [...new Set(tags)].sort() }
  }),
]
