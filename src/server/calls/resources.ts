/*
 * Answers calls about production resources: keeping uploaded files, looking up places and weather,
 * and splitting a resource in two. In each call "right" settles access, "prepare" does what has to
 * be waited for, and "run" gets the results of both. A split touches several documents, because
 * the schedule's scenes come from scripts that carry the taggings. The scripts are changed first,
 * and the tagging ids found there go into the change to the schedule.
 */
import { splitScenesOps } from '#domain/breakdown'
import type { Document } from '#domain/document'
import { newId } from '#domain/ids'
import { entityById, isEmptySplit, nameFault, type ResourceSplit, scenesOfSplit, splitResource } from '#domain/schedule'
import type { Id } from '#protocol'
import { day, freshId, id, list, number, record, textUpTo, upTo } from '#protocol/shape'
import { topic } from '#protocol/shapes/topics'
import { findDraft, findScript, onScript, signedIn, writable } from '../access'
import { Tries } from '../accounts/tries'
import { call } from '../call'
import type { Context } from '../context'
import { invalid, Refusal } from '../refusal'
import { keptDocument } from '../scripts/attachments'
import type { DraftRow } from '../store/rows'
import { publishChange } from '../sync/publish'
import { uploaded } from './pictures'

interface ScriptPart {
  scriptId: Id
  draft: DraftRow
  sceneIds: Id[]
}

/** Where a published version came from; its main draft, if that was a copy that is no more. */
function sourceOf(context: Context, versionId: Id, scriptId: Id): DraftRow {
  // The draft that the version's snapshot was taken from counts while it is neither merged nor
  // archived; otherwise the script's main draft takes its place.
  const { store } = context
  const source = findDraft(store, store.find('snapshots', versionId)?.draftId ?? '')?.draft
  const isOpen = source && source.mergedAt === undefined && source.archivedAt === undefined
  const draftId = isOpen ? source.id : findScript(store, scriptId)?.mainDraftId
  try {
    // This is the same check that guards the split call itself, applied to the script's draft. A
    // refusal becomes one plain message, while other errors pass through unchanged.
    return writable()(context, { topic: ['drafts', draftId ?? ''] }).draft
  } catch (error) {
    throw error instanceof Refusal ? invalid('The original script is unavailable.') : error
  }
}

/** What becomes something else in each script. Whoever splits has to be an author there, too. */
function scriptsOf(context: Context, schedule: Document, split: ResourceSplit): ScriptPart[] {
  const parts = new Map<Id, ScriptPart>()
  // Scenes without a published version or without taggings ask nothing of a script, so they need
  // no rights there either. Three tagged scenes, two from one script and one from another, give
  // two parts with two and one scene ids.
  for (const { version } of scenesOfSplit(schedule, split)) {
    if (!version || version.taggingIds.length === 0) continue
    const { id: versionId, scriptId, sceneId } = version
    // The first version met for a script decides which draft is changed; later scenes of that
    // script join the same part.
    const part = parts.get(scriptId) ?? { scriptId, draft: sourceOf(context, versionId, scriptId), sceneIds: [] }
    parts.set(scriptId, part)
    part.sceneIds.push(sceneId)
  }
  return [...parts.values()]
}

/** Somebody who types an address asks a few times a second; services outside shut out whoever asks without end. */
const lookups = new Tries(120, 60_000, 'You have looked for many places. Please wait a minute.')

/**
 * Addresses and forecasts draw on one count per account. The result of ask is ignored, so a
 * refusal has to come as an exception, before the lookup is counted or sent.
 */
function countLookup({ accountId }: Context): void {
  lookups.ask(accountId)
  lookups.count(accountId)
}

export const resourceCalls = [
  call('upload-attachment', {
    params: record({ scriptId: id }),
    right: onScript('author'),
    prepare: (context, _params, script) => keptDocument(context, script, uploaded(context)),
    run: (_context, _params, _script, file) => ({ file }),
  }),
  call('address-search', {
    params: record({ query: textUpTo(300) }),
    right: signedIn,
    prepare(context, { query }) {
      countLookup(context)
      return context.services.addresses.find(query, context.accountId)
    },
    run: (_context, _params, _account, results) => ({ results }),
  }),
  call('day-forecast', {
    params: record({ lat: number, lng: number, date: day }),
    right: signedIn,
    // Taking the date out leaves lat and lng as the spot.
    prepare(context, { date, ...spot }) {
      countLookup(context)
      return context.services.forecasts.find(spot, date)
    },
    run: (_context, _params, _account, forecast) => forecast,
  }),
  call('resource-split-request', {
    params: record({
      topic,
      resourceId: id,
      boardId: id,
      stripIds: upTo(5000, list(id)),
      name: textUpTo(500),
      requestId: freshId,
    }),
    right: writable(),
    // run is synchronous and reads the documents directly, so the drafts it will change are woken
    // here. Missing rights in one of the scripts also end the call at this point, before anything
    // is published.
    async prepare(context, params, { draft }) {
      const { drafts } = context.services
      for (const part of scriptsOf(context, drafts.document(draft.id), params)) await drafts.wake(part.draft.id)
    },
    run(context, { requestId, ...split }, { draft }) {
      const { services, accountId } = context
      const schedule = services.drafts.document(draft.id)
      // The requestId becomes the new resource's id, so a paragraph under that id means the split
      // is done. This stands before the other checks, which a repeat could fail: its name, for
      // one, is taken by then.
      if (schedule.paragraphs[requestId]) return { resourceId: requestId }
      const resource = entityById(schedule, 'production/resource', split.resourceId)
      if (!resource || isEmptySplit(schedule, split))
        throw invalid('Select scenes to split off; keep at least one on the original resource')
      if (nameFault(schedule, resource.category, split.name)) throw invalid('The new resource needs a name of its own.')

      // Publishes one operation as a change of its own, based on the version that draft has at
      // that moment.
      const publish = (to: DraftRow, ops: Parameters<typeof publishChange>[2]['ops'][number]) =>
        publishChange(context, to, {
          messageId: newId(),
          accountId,
          baseId: services.drafts.version(to.id),
          ops: [ops],
        })
      const taggings = new Map<Id, Id>()
      // Worked out again instead of handed over from prepare, as things may have changed while
      // drafts were waking.
      for (const { scriptId, draft: script, sceneIds } of scriptsOf(context, schedule, split)) {
        const taggingIds = Object.keys(resource.taggingIds ?? {})
        const found = splitScenesOps(services.drafts.document(script.id), { taggingIds, sceneIds, name: split.name })
        // A script in which nothing is found to split gets no change and no entry in taggings.
        if (!found) continue
        publish(script, found.ops)
        taggings.set(scriptId, found.taggingId)
      }
      // Comes last, because it needs the tagging id from each changed script to tie the new
      // resource to it.
      publish(draft, splitResource(schedule, split, { id: requestId, taggings }))
      return { resourceId: requestId }
    },
  }),
]
