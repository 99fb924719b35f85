/*
 * Publishes a snapshot of a script into the schedule of its project, and tells what a schedule
 * knows of the scripts around it. Publishing goes in three steps: right finds the draft, script,
 * project and schedule, prepare has a worker read the scenes, and run works out the changes and
 * stores them without waiting for anything. The schedule is itself a draft, so it has to be woken
 * before its document can be read. The query shares the helpers that find the last published
 * version and the episode number.
 */
import type { Document } from '#domain/document'
import { newId } from '#domain/ids'
import { currentVersions, entitiesOf, entityById, liveBoards } from '#domain/schedule'
import { publishScript } from '#domain/schedule/publishing'
import type { Id, ProjectSettings } from '#protocol'
import { day, id, oneOf, optional, position, record, textUpTo, tuple } from '#protocol/shape'
import { draftFor, onProject, projectFor, writable } from '../access'
import { call, query } from '../call'
import type { Context } from '../context'
import { scriptChanged } from '../news'
import { invalid } from '../refusal'
import type { ProjectRow, ScriptRow } from '../store/rows'
import { publishChange } from '../sync/publish'
import { createSchedule, scheduleOf } from './schedule'
import { snapshotOf, tellSnapshot } from './snapshots'

/** The schedule of a project, once it is in memory. Nothing where there is none yet. */
async function scheduleDocument(context: Context, project: ProjectRow): Promise<Document | undefined> {
  // Waking comes first, as document() is read directly afterwards and isn't awaited.
  const schedule = scheduleOf(context, project)
  if (!schedule) return undefined
  const { drafts } = context.services
  await drafts.wake(schedule.mainDraftId)
  return drafts.document(schedule.mainDraftId)
}

/**
 * Gives the ids of the cast and set categories, found by their kind. If several tags have the same
 * kind, the first one counts; if none has, the id is undefined.
 */
function namedCategories({ tags }: ProjectSettings['production']) {
  const ofKind = (kind: string) => Object.values(tags).find((tag) => tag.kind === kind)?.id
  return { cast: ofKind('tag/cast'), set: ofKind('tag/set') }
}

/** What a script was published as last, or how it is counted in its series. */
function episodeOf(schedule: Document | undefined, { id: scriptId, info }: ScriptRow): number | undefined {
  const versionId = schedule && currentVersions(schedule)[scriptId]
  const version = schedule && entityById(schedule, 'schedule/script-version', versionId)
  // A number in the script's own settings wins over the schedule. With 4 in the settings and 3 on
  // the first sheet of the current version, this gives 4; without the setting, 3. With neither, it
  // is undefined.
  return info.settings.episode ?? (version && entitiesOf(schedule, 'schedule/sheet', version.sheetIds)[0]?.episode)
}

/** What the schedule has of a script, as it was then. */
function lastPublished({ store, services }: Context, schedule: Document | undefined, { id }: ScriptRow) {
  // Versions in the schedule bear the ids of the snapshots they were published from, so the
  // current version leads straight to the stored text.
  const snapshot = schedule && store.find('snapshots', currentVersions(schedule)[id] ?? '')
  return snapshot && services.drafts.stored(snapshot.draftId, snapshot.changeId)
}

/** A series of ten years has fewer. What becomes of them is worked out while everybody waits. */
const mostScenes = 3000

export const publishingCalls = [
  call('publish-script-version', {
    params: record({
      draftId: id,
      snapshotId: id,
      description: textUpTo(1000),
      episode: optional(position),
      board: record({ kind: oneOf('update', 'existing', 'new', 'none'), boardId: optional(id) }),
      today: day,
      archivedSuffix: textUpTo(100),
    }),
    // A schedule that exists needs the right to write in its draft. Where there is none yet,
    // publishing will create it, so the right to write in the project is asked for instead.
    right(context, { draftId }) {
      const { store, accountId } = context
      const { draft, script } = draftFor(store, accountId, draftId, 'author')
      // Publishing a partial copy would make the schedule take its few scenes for the whole
      // script.
      if (draft.branchScope) throw invalid('This copy holds only a part of the script. Publish the main draft.')
      if (!script.projectId) throw invalid('Schedule publishing requires a project')
      const project = store.find('projects', script.projectId)!
      const schedule = scheduleOf(context, project)
      if (schedule) writable()(context, { topic: ['drafts', schedule.mainDraftId] })
      else onProject('author')(context, { projectId: project.id })
      return { draft, script, project, schedule }
    },
    async prepare(context, { snapshotId }, { draft, script, project }) {
      const { drafts, workers, edition } = context.services
      // The snapshot is looked up within this draft, and its changeId fixes the text that is read.
      // What is typed meanwhile doesn't get into the published version.
      const { changeId } = snapshotOf(context, draft.id, snapshotId)
      const schedule = await scheduleDocument(context, project)
      const scenes = await workers.run(context.accountId, 'read-scenes', {
        version: drafts.stored(draft.id, changeId),
        published: lastPublished(context, schedule, script),
        edition,
        categories: namedCategories(project.info.settings.production),
      })
      // Scenes and elements are counted apart, and the larger count decides: 3000 of each still
      // pass, 10 scenes with 3001 elements don't.
      if (Math.max(scenes.scenes.length, scenes.elements.length) > mostScenes)
        throw invalid(['A schedule takes up to %1 scenes and elements of a script.', String(mostScenes)])
      // It may have been put away meanwhile.
      await scheduleDocument(context, project)
      return scenes
    },
    /** Its scenes were read beside; what becomes of them is worked out on the schedule as it is now, so nothing that others do there is lost. */
    run(context, params, { draft, script, project, schedule }, scenes) {
      const { services, store, accountId } = context
      const { snapshotId: versionId, description, episode, board, today, archivedSuffix } = params
      // The answer is complete before the schedule is touched, so a repeated request gets the same
      // one.
      const answer = { versionId, sheetCount: scenes.scenes.length }
      // The first publication in a project creates its schedule.
      const scheduleDraftId = schedule?.mainDraftId ?? createSchedule(context, project).draftId
      const document = services.drafts.document(scheduleDraftId)
      // The version is already in the schedule. Publishing it again would add its sheets twice, so
      // a request that is sent twice ends here.
      if (document.paragraphs[versionId]) return answer
      // This only computes the operations; the schedule changes with publishChange below. An
      // episode in the request goes before the one known so far.
      const ops = publishScript(document, {
        versionId,
        scriptId: script.id,
        script: scenes,
        categories: project.info.settings.production.tags,
        description,
        episode: episode ?? episodeOf(document, script),
        board,
        now: Date.now(),
        today,
        archivedSuffix,
      })
      // The operations were worked out on the document as it is at this version. Nothing may be
      // awaited between reading the one and the other, or they would no longer belong together.
      const baseId = services.drafts.version(scheduleDraftId)
      const { draft: scheduleDraft } = draftFor(store, accountId, scheduleDraftId, 'author')
      publishChange(context, scheduleDraft, { messageId: newId(), accountId, baseId, ops: [ops] })

      const snapshot = snapshotOf(context, draft.id, versionId)
      // The mark and the description are laid over what the snapshot has, on both levels of its
      // info, so the rest is kept.
      const info = { ...snapshot.info, description, info: { ...snapshot.info.info, published: true as const } }
      store.update('snapshots', versionId, { info })
      tellSnapshot(context, draft, { ...snapshot, info }, {})
      // Only a number that was given is stored. One that was merely derived stays out of the
      // settings, where it would win over the schedule from then on.
      if (episode !== undefined) {
        store.update('scripts', script.id, { info: { ...script.info, settings: { ...script.info.settings, episode } } })
        scriptChanged(context, script)
      }
      return answer
    },
  }),
]

export const publishingQueries = [
  query('schedule-info', tuple(id, id), async (context, projectId, draftId) => {
    const { store, accountId, services } = context
    const project = projectFor(store, accountId, projectId, 'readonly')
    // The project and the draft are checked separately, as their ids come from the client
    // independently of each other.
    const { draft, script } = draftFor(store, accountId, draftId, 'readonly')
    const schedule = await scheduleDocument(context, project)
    const published = lastPublished(context, schedule, script)
    const categories = namedCategories(project.info.settings.production)
    // A script that was never published has nothing to compare with, so no worker is started for
    // it.
    const respellings = published
      ? await services.workers.run(accountId, 'respellings', {
          version: services.drafts.stored(draft.id),
          published,
          categories,
        })
      : []
    // The schedule and the series bible are stored as scripts too, but are no episodes. Archived
    // scripts do count here.
    const scripts = store
      .list('scripts', 'projectId = ? AND deletedAt IS NULL', projectId)
      .filter(({ info: { settings } }) => !settings.schedule && !settings.seriesBible)
    // Scripts without a number are left out of the map, though scriptCount includes them.
    const episodes = scripts.flatMap((script): [Id, number][] => {
      const episode = episodeOf(schedule, script)
      return episode === undefined ? [] : [[script.id, episode]]
    })
    // Where there is no schedule yet, the list of boards is empty.
    return {
      scriptCount: scripts.length,
      episodes: Object.fromEntries(episodes),
      boards: schedule
        ? liveBoards(schedule).map(({ id, title, main }) => ({ id, label: title.text, main: main === true }))
        : [],
      respellings,
    }
  }),
]
