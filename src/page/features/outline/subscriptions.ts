import { hidesBeat, type Paragraph, paragraphPlainText } from '#domain/document'
import type { Id } from '#domain/ids'
import type { DocumentAnalysis } from '#domain/layout'
import { allBeats, beatOrder, readBoard } from '#domain/outline'
import { at, defineSubscriptions, type Subscribe, stable } from '#page/core'
import { headingLevels } from './events'

const colorsOf = (paragraphs: readonly (Paragraph | undefined)[], kind: string) =>
  paragraphs.flatMap((paragraph) => (paragraph?.kind === kind && paragraph.color ? [paragraph.color] : []))

const referencesOf = (subscribe: Subscribe, beatId: Id): Id[] => {
  const references = subscribe('beat-references', beatId) ?? {}
  return Object.keys(references).filter((id) => references[id])
}

/** The scenes among parts of the script, and in whatever these hold. */
const scenesIn = (parts: DocumentAnalysis['nodes'], ids: readonly Id[]): Id[] =>
  ids.flatMap((id) => {
    const part = parts[id]
    return part?.kind === 'scene' ? [id] : scenesIn(parts, part?.childIds ?? [])
  })

export const subscriptions = defineSubscriptions({
  // Parts of the analysis that stay the same object while somebody types: hundreds of beats hear nothing of a letter.
  'told-beats': () => at('ui', 'analysis', 'beatIds'),
  'script-parts': () => at('ui', 'analysis', 'nodes'),
  'first-parts': () => at('ui', 'analysis', 'rootNodes'),
  'beats-in-script': () =>
    stable((subscribe) =>
      [...new Set(subscribe('told-beats'))].filter(
        (id) => subscribe('paragraph-kind', id) !== undefined && !subscribe('beat-hidden?', id),
      ),
    ),
  'beat-hidden?': (beatId) => (subscribe) => hidesBeat(subscribe('current-draft')?.branchScope, beatId),
  board: () =>
    stable((subscribe) => {
      const inScript = subscribe('beats-in-script')
      const beats = subscribe('order-ids', beatOrder) ?? []
      const paragraphs = Object.fromEntries(
        [...beats, ...inScript].flatMap((id): [Id, Paragraph][] => {
          const kind = subscribe('paragraph-kind', id)
          const [act, actId] = [subscribe('beat-act', id, 'act'), subscribe('beat-act', id, 'actId')]
          return kind ? [[id, { id, kind, ...(act && { act }), ...(actId && { actId }) }]] : []
        }),
      )
      const actNames = subscribe('act-names')
      return readBoard(
        { document: { paragraphs, order: [], outline: { beats }, ...(actNames && { actNames }) } },
        inScript,
      )
    }),
  'beat-ids': () => stable((subscribe) => allBeats(subscribe('board'))),
  'selected-beat': () => at('ui', 'selectedBeat'),
  'focused-beat-id': () => (subscribe) => {
    const id = subscribe('section-focus')?.focusId
    return id !== undefined && subscribe('paragraph-kind', id) === 'outline/beat' ? id : undefined
  },
  'paragraph-beat': (paragraphId) => at('document', 'paragraphs', paragraphId, 'beatId'),
  'act-names': () => at('document', 'actNames'),
  'beat-act': (beatId, field) => at('document', 'paragraphs', beatId, field),
  'beat-status': (beatId) => at('document', 'paragraphs', beatId, 'status'),
  'beat-references': (beatId) => at('document', 'paragraphs', beatId, 'references'),
  'beat-colors': (beatId) =>
    stable((subscribe) => {
      const targets = referencesOf(subscribe, beatId).map((id) => subscribe('story-element', id))
      const kinds = ['outline/plot', 'document/note', 'outline/character']
      return kinds.map((kind) => colorsOf(targets, kind)).find(({ length }) => length > 0) ?? []
    }),
  'beat-level': (beatId) => (subscribe) => {
    const start = subscribe('script-parts')?.[beatId]?.paragraphIds[0]
    return start ? Math.max(0, headingLevels.indexOf(subscribe('paragraph-kind', start) ?? '')) : 0
  },
  'beat-scenes': (beatId) =>
    stable((subscribe) => {
      // A series has no pages, and its headings are there for the order alone.
      if (subscribe('series-bible?')) return []
      const parts = subscribe('script-parts') ?? {}
      const { paragraphIds = [] } = parts[beatId] ?? {}
      // The heading that a beat brought along is no scene before somebody writes there.
      const isWritten =
        paragraphIds.length > 1 || paragraphIds.some((id) => subscribe('paragraph-text', id)?.text.trim())
      return isWritten ? scenesIn(parts, [beatId]) : []
    }),
  'beat-scenes-label': (beatId) => (subscribe) => {
    const scenes = subscribe('beat-scenes', beatId)
    const first = scenes[0] && subscribe('scene-number-text', scenes[0])
    const last = scenes[1] && subscribe('scene-number-text', scenes.at(-1)!)
    return last ? `${first}–${last}` : first
  },
  'beat-open?': (beatId) => (subscribe) =>
    subscribe('focused-paragraph-id') === beatId && subscribe('focus-state')?.place === 'beats',
  'beat-in-stash?': (beatId) => (subscribe) =>
    (subscribe('stash-order') ?? []).some((id) => subscribe('paragraph-by-id', id)?.beatIds?.includes(beatId)),
  'scenes-before-beats': () =>
    stable((subscribe) => {
      const parts = subscribe('script-parts') ?? {}
      return scenesIn(
        parts,
        (subscribe('first-parts') ?? []).filter((id) => parts[id]?.kind !== 'beat'),
      )
    }),
  'project-statuses': () => (subscribe) => {
    const { projectId, settings } = subscribe('current-script') ?? {}
    return projectId === undefined ? settings?.statuses : subscribe('project-record', projectId)?.settings.statuses
  },
  'board-filter': () => at('ui', 'boardFilter'),
  'beat-in-front?': (beatId) => (subscribe) => {
    const { which, elementId, text } = subscribe('board-filter') ?? {}
    if (!which && !elementId && !text) return true
    const beat = subscribe('paragraph-by-id', beatId)
    if (!beat) return false
    const account = subscribe('current-account')?.id ?? ''
    const words = text?.trim().toLowerCase()
    return (
      (which !== 'mine' || beat.assignees?.includes(account) === true) &&
      (which !== 'key' || !!beat.role) &&
      (!elementId || beat.references?.[elementId] === true) &&
      (!words || ['title', 'content'].some((field) => paragraphPlainText(beat, field).toLowerCase().includes(words)))
    )
  },
})
