/*
 * Changes a draft's settings, name and archived state, and answers queries about its outline, its
 * details and its log. The calls get the draft, and the script where they need it, from onDraft,
 * which also checks the role; the queries check access themselves. Whoever is concerned is told
 * through draftChanged once the row is updated. Exported versions are noted by one call and
 * searched by another, to find out which of them a given file came from.
 */
import { equal } from '#domain/equal'
import type { DraftSettings } from '#protocol'
import { flag, id, optional, record, text, textUpTo, tuple, wholeNumber } from '#protocol/shape'
import { draftSettings } from '#protocol/shapes/settings'
import { changes } from '#protocol/shapes/topics'
import { draftFor, onDraft } from '../access'
import { displayFor } from '../audit'
import { call, query } from '../call'
import { applyChanges, fieldsOf } from '../changes'
import { exportedVersions, noteExported } from '../exports/exported-versions'
import { name, named } from '../names'
import { draftChanged, tellArchived } from '../news'
import { forbidden, notFound } from '../refusal'
import { partOfHistory } from '../scripts/history-parts'
import { draftInfoView, scriptView } from '../views'

const settingsFields = fieldsOf<DraftSettings>({
  page: true,
  titlePage: true,
  sceneNumbers: true,
  elements: true,
})

export const draftCalls = [
  call('update-draft-settings', {
    params: record({ draftId: id, changes }),
    right: onDraft('author'),
    run(context, { changes }, { draft }) {
      const settings = applyChanges(draft.settings, changes, settingsFields, draftSettings)
      // Whoever prints the draft gets the picture, so only what its author sees may stand there.
      const image = settings.titlePage?.image
      // Only a new picture is checked. An author who can't see the script of the present picture
      // can still change other settings, and taking the picture away needs no check.
      const isNew = !equal(image, draft.settings.titlePage?.image)
      if (image && isNew && !scriptView(context.viewer, image.scriptId)) throw notFound()
      context.store.update('drafts', draft.id, { settings })
      draftChanged(context, draft)
    },
  }),
  call('rename-draft', {
    params: record({ draftId: id, name }),
    right: onDraft('author'),
    run(context, { name }, { draft }) {
      context.store.update('drafts', draft.id, { name: named(name) })
      draftChanged(context, draft)
    },
  }),
  call('set-draft-archived', {
    params: record({ draftId: id, archived: flag }),
    right: onDraft('author'),
    run(context, { archived }, { draft, script }) {
      // Refused in both directions, so the main draft's archivedAt isn't touched here.
      if (draft.id === script.mainDraftId) throw forbidden("The main draft can't be archived.")
      context.store.update('drafts', draft.id, { archivedAt: archived ? Date.now() : undefined })
      draftChanged(context, draft, ['scripts', script.id])
      // Archiving a draft once more renews its time, but people are told only when it wasn't
      // archived before.
      if (archived && draft.archivedAt === undefined) tellArchived(context, [draft.id])
    },
  }),
  call('file-exported', {
    params: record({ draftId: id, fileName: textUpTo(300), version: optional(wholeNumber) }),
    right: onDraft('readonly'),
    // It is logged as every call.
    run(context, { version }, { draft }) {
      // Without a version there is nothing to compare a file with later, so nothing is noted.
      if (version !== undefined) noteExported(context, draft.id, version)
    },
  }),
  call('find-exported-version', {
    params: record({ draftId: id, text }),
    right: onDraft('readonly'),
    async prepare(context, { text }, { draft }) {
      const { services, accountId } = context
      const versions = exportedVersions(context, draft.id).map((each) => services.drafts.stored(draft.id, each))
      // With no exported versions there is nothing to compare, so no worker is started and the
      // document in the answer is undefined.
      return versions.length > 0 ? services.workers.run(accountId, 'version-of-file', { text, versions }) : undefined
    },
    run: (_context, _params, _subject, document) => ({ document }),
  }),
]

export const draftQueries = [
  query('outlines', tuple(id), async ({ store, accountId, services }, draftId) => {
    draftFor(store, accountId, draftId, 'readonly')
    // Must be awaited before document is asked for the draft below.
    await services.drafts.wake(draftId)
    const { outline = {}, paragraphs } = services.drafts.document(draftId)
    const ids = Object.values(outline).flatMap((order) => order ?? [])
    // Only paragraphs that the outline names are sent, not the whole text. Ids whose paragraph is
    // gone are dropped here, though they stay in the outline.
    const planned = ids.flatMap((each) => (paragraphs[each] ? [[each, paragraphs[each]] as const] : []))
    return { outline, paragraphs: Object.fromEntries(planned) }
  }),
  query('draft-info', tuple(id), ({ viewer }, draftId) => {
    const info = draftInfoView(viewer, draftId)
    if (!info) throw notFound()
    return info
  }),
  query('audit-log', tuple(id, optional(wholeNumber)), (context, draftId, before) => {
    const { store, accountId } = context
    const { role } = draftFor(store, accountId, draftId, 'readonly')
    const total = store.count('auditLog', 'draftId = ?', draftId)
    // Offsets count from the oldest entry. If start is 150 and end 200, the query skips 150 rows,
    // takes 50 and turns them round, newest first; older then says that 150 are left before these.
    const { start, end } = partOfHistory(total, before)
    // Entries of the same time are ordered by rowid, as otherwise one could appear in two parts or
    // in none.
    const part = 'draftId = ? ORDER BY time, rowid LIMIT ? OFFSET ?'
    const rows = store.list('auditLog', part, draftId, end - start, start).reverse()
    // Each account is included once, however many entries it has.
    context.include(...[...new Set(rows.map((row) => row.accountId))].map((person) => ['accounts', person] as const))
    const entries = rows.map(({ id, accountId, time, data }) => {
      // What an entry shows depends on the reader's role, so the stored data isn't sent as it is.
      return { id, accountId, time, display: displayFor(role, data) }
    })
    return { total, older: start, entries }
  }),
]
