import type { Document, Links } from '#domain/document'
import { type Day, type Id, newId, type Time } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { addToInbox, inSteps, insertAfter, liveBoards, mainBoard, newBoard, newBoardVersion, setFields } from '../edits'
import { entityById, newEntity } from '../entities'
import { defaultSettings, wholeSettings } from '../settings'
import type { PublishedScript } from './read-script'
import { publishResources, type ResourceCategories } from './resources'
import { newSheets } from './sheets'

/** Where the strips go: a newer version takes a board's place, or they wait in its inbox. */
export interface BoardChoice {
  kind: 'update' | 'existing' | 'new' | 'none'
  /** Absent: the main one. */
  boardId?: Id
}

export interface Publication {
  /** That of the script's snapshot, so that none is published twice. */
  versionId: Id
  scriptId: Id
  script: PublishedScript
  categories: ResourceCategories
  description?: string
  episode?: number
  board: BoardChoice
  now: Time
  today: Day
  /** Stands behind the name of a board that goes to the archive. */
  archivedSuffix: string
}

function publishVersion(schedule: Document, publication: Publication): ParagraphOp[] {
  const { versionId, scriptId, script, description, episode, now } = publication
  const order = ['document', 'production', 'scriptVersions']
  const tagged = script.scenes.flatMap(({ id, taggingIds }): [Id, Links][] => (taggingIds ? [[id, taggingIds]] : []))
  const version = newEntity(
    'schedule/script-version',
    {
      scriptId,
      sheetIds: [],
      publishedAt: now,
      ...(description && { description }),
      sceneTaggings: Object.fromEntries(tagged),
    },
    versionId,
  )
  const sheets = newSheets(schedule, { scriptId, scenes: script.scenes, episode })
  return [
    insertAfter(order, schedule.production?.['scriptVersions']?.at(-1), [version]),
    ...(sheets.length > 0 ? [insertAfter(['document', 'paragraphs', versionId, 'sheetIds'], undefined, sheets)] : []),
  ]
}

/** The day on which a schedule begins is a date from now on, not whatever day it is. */
function writeDefaults(schedule: Document, today: Day): ParagraphOp[] {
  const known = wholeSettings(schedule)
  if (known.startDate !== undefined) return []
  const settings = { ...defaultSettings, startDate: today, ...known }
  return [['set-fields', { old: {}, new: { [keyText(['format', 'scheduleSettings'])]: settings } }]]
}

function publishStrips(schedule: Document, publication: Publication): ParagraphOp[] {
  const { versionId, scriptId, board: choice, now, archivedSuffix } = publication
  const scriptVersions = { [scriptId]: versionId }
  const boards = liveBoards(schedule)
  if (boards.length === 0) return newBoard(schedule, { id: newId(), now, main: true, scriptVersions })
  if (choice.kind === 'none') return []
  if (choice.kind === 'new') return newBoard(schedule, { id: newId(), now, scriptVersions })
  const board = boards.find(({ id }) => id === choice.boardId) ?? mainBoard(boards)!
  const versions = { ...board.scriptVersions, ...scriptVersions }
  // Strips that lie on the board already would lie there twice.
  if (choice.kind === 'update' || board.scriptVersions?.[scriptId]) {
    const archivedName = `${board.title.text}${archivedSuffix}`
    return newBoardVersion(schedule, board.id, { id: newId(), now, scriptVersions: versions, archivedName })
  }
  const sheetIds = entityById(schedule, 'schedule/script-version', versionId)?.sheetIds ?? []
  return [...addToInbox(schedule, board.id, sheetIds, now), setFields(board.id, { scriptVersions: versions })]
}

/** A version of a script becomes a part of the schedule. */
export const publishScript = (schedule: Document, publication: Publication): ParagraphOp[] =>
  inSteps(
    schedule,
    (document) => writeDefaults(document, publication.today),
    (document) => publishResources(document, publication.script.elements, publication.categories, publication.scriptId),
    (document) => publishVersion(document, publication),
    (document) => publishStrips(document, publication),
  )
