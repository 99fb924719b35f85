import { mainOrder, orderIds } from '#domain/document'
import type { Id } from '#domain/ids'
import { type AppDb, type EventContext, uiValue } from '#page/core'
import { selectedParts } from '#page/editor'
import type { ExportRequest } from '#protocol'
import { exportFileName, versionName } from './file-name'
import { outlineChoice } from './outline'
import type { ExportOptions } from './types'
import { usualOptions } from './usual-options'

export const exportOptions = (db: AppDb): ExportOptions => ({
  ...usualOptions(db.appId),
  ...uiValue(db, 'export-options'),
})

/** The version that is shown: its draft, and the address that writes it to a file. */
export function exportPath([kind, id = '', draftId = '', otherId = '']: AppDb['topic']): string {
  const paths: Record<string, string> = {
    drafts: `/drafts/${id}`,
    revisions: `/drafts/${draftId}/revisions/${id}`,
    snapshots: `/drafts/${draftId}/snapshots/${id}`,
    'snapshots/compare': `/drafts/${draftId}/snapshots/${id}/compare/${otherId}`,
    // The newer version is the draft itself.
    'snapshots/compare-current': `/drafts/${draftId}`,
  }
  const path = paths[kind]
  if (!path) throw new Error(`No matching clause: ${kind}`)
  return `${path}/export`
}

/** The script's own paragraphs that are selected, whole; nothing without a selection. */
export function selectedIds(db: AppDb): Id[] | undefined {
  const { focusState } = db.ui
  const ids = selectedParts(db).map(({ paragraph }) => paragraph.id)
  if (ids.length === 0 && focusState?.length) ids.push(focusState.paragraphId)
  const own = new Set(orderIds(db, mainOrder))
  const selected = ids.filter((id) => own.has(id))
  return selected.length > 0 ? selected : undefined
}

type MarkOptions = Pick<
  ExportRequest,
  'revisionIds' | 'star' | 'showStars' | 'colorText' | 'colorMode' | 'authorColors' | 'hideChanges' | 'hideDeletions'
>

/** Whose changes have which colour on the screen. */
function authorColors({ db, read }: EventContext): Record<string, string> {
  const members = Object.values(db.memberships ?? {}).flatMap((membership) => membership ?? [])
  const owner = members.find(({ role }) => role === 'owner')
  return Object.fromEntries([
    ['owner', read('collaborator-color', owner?.accountId ?? '')],
    ...members.map(({ accountId }) => [accountId, read('collaborator-color', accountId)]),
  ])
}

function changeMarks(context: EventContext, options: ExportOptions): MarkOptions {
  const { read } = context
  const { changemarks = 'screen', colorMode = 'by-author' } = options
  // Books have no stars in their margins, on the screen as on paper.
  const mayHaveStars = !read('prose-edition?')
  const showStars = mayHaveStars && options.showStars !== false
  // Nobody could tell deleted words from the others any more, so they go with the marks.
  if (changemarks === 'none') return { hideChanges: true, hideDeletions: true, colorMode: 'none' }
  const marks = { star: '*', authorColors: authorColors(context) }
  if (changemarks === 'revision') {
    const ids = options.revisionIds ?? read('markable-revisions').map(({ id }) => id)
    return { ...marks, revisionIds: ids, showStars: mayHaveStars, colorText: true, colorMode: 'by-revision' }
  }
  if (changemarks === 'custom') return { ...marks, showStars, colorText: colorMode !== 'none', colorMode }
  const coloring = read('mark-coloring')
  // Who wrote what is told apart on the screen; revised pages are black for whoever didn't ask for colours.
  const isUsual = coloring === 'by-author' || coloring === 'by-type'
  return {
    ...marks,
    showStars: mayHaveStars && coloring !== 'none' && read('mark-settings').hideStars !== true,
    colorText: coloring !== 'none' && !(isUsual && options.area === 'revisions'),
    colorMode: coloring,
  }
}

/** Final Draft marks no authors: what is theirs on paper is the revision's there. */
function finalDraftMarks(context: EventContext, options: ExportOptions): MarkOptions {
  const { changemarks } = options
  return changeMarks(context, changemarks === 'custom' || changemarks === 'none' ? options : {})
}

const outlineRequest = ({ appId, document }: AppDb, options: ExportOptions): ExportRequest => ({
  exportKind: 'outline',
  format: 'pdf',
  name: 'outline',
  edition: appId,
  outline: {
    sections: Object.fromEntries(
      Object.entries(outlineChoice(document, options)).map(([section, fields]) => [section, new Set(fields)]),
    ),
    inboxBeats: options.inboxBeats === true,
  },
})

/** Of an older version or a comparison the file's name says what is marked in it. */
const markedName = ({ topic }: AppDb, { hideChanges, hideDeletions }: MarkOptions) =>
  topic[0] === 'drafts' ? '' : `${hideChanges ? '' : '-changes'}${hideDeletions ? '' : '-deletions'}`

/** What the server is asked to write. */
export function exportRequest(context: EventContext, options: ExportOptions): ExportRequest {
  const { db, read } = context
  if (options.format === 'treatment') return outlineRequest(db, options)
  if (options.format === 'comments') {
    const name = `${exportFileName(read('current-script')?.title ?? '', versionName(db, context.now))} comments`
    return { exportKind: 'comments', format: 'pdf', name, edition: db.appId, tags: options.tags }
  }
  const { format = 'pdf', area, fromPage, toPage, character, watermark, changemarks } = options
  const { titlePage, sceneNumbers, noHighlights, withAlts, withComments, font } = options
  const name = exportFileName(read('current-script')?.title ?? '', versionName(db, context.now))
  if (format === 'word' || format === 'epub') return { exportKind: 'document', format, name, edition: db.appId }
  const compareBase = db.topic[0] === 'snapshots/compare-current' ? db.topic[1] : undefined
  if (format === 'fdx') {
    const marks = finalDraftMarks(context, options)
    const marked = name + markedName(db, marks)
    return { exportKind: 'document', format, name: marked, edition: db.appId, compareBase, ...marks }
  }
  const selected = area === 'selection' ? selectedIds(db) : undefined
  const marks = changeMarks(context, options)
  return {
    exportKind: 'document',
    format: 'pdf',
    name: name + markedName(db, marks),
    edition: db.appId,
    area: area === 'selection' && !selected ? 'full' : area,
    compareBase,
    ...(area === 'pages' && { fromPage, toPage }),
    ...(area === 'sides' && { character }),
    ...(selected && { paragraphIds: selected }),
    titlePage,
    sceneNumbers,
    noHighlights,
    withAlts,
    withComments,
    font,
    watermark: watermark?.trim() || undefined,
    changemarks,
    ...marks,
  }
}
