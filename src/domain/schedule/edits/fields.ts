import type { Document } from '#domain/document'
import type { Id } from '#domain/ids'
import { parsePageLength } from '#domain/layout/page-length'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import { type Entity, entityById, type SceneFields, stripsOfSheet } from '../entities'
import { type Resources, sceneField, usualWay, usualWayTime, wayTime } from '../scenes'
import { sharedFields } from '../split-scenes'
import { positionOf, setFields } from './steps'

/** What is typed for one strip and was never said about its scene holds for the scene, too. */
const firstForScene: ReadonlySet<string> = new Set<keyof SceneFields>([
  'setupTime',
  'timeOfDay',
  'screenTime',
  'shots',
  'intExt',
  'shootDuration',
])

/** Whether its scene is shot in several parts. */
function isSplit(document: Document, { id, sheetId }: Entity<'schedule/strip'>): boolean {
  const board = positionOf(document, id)?.board
  return board !== undefined && stripsOfSheet(document, board.id, sheetId).length > 1
}

/** Writes a field of a strip, a scene, a day or a banner. Nothing takes it away: a strip says what its scene says then. */
export function editField(document: Document, id: Id, field: string, value: unknown): ParagraphOp[] {
  if (!document.paragraphs[id]) return []
  const strip = entityById(document, 'schedule/strip', id)
  const sheet = entityById(document, 'schedule/sheet', strip?.sheetId)
  const isPart = strip && sharedFields.some((shared) => shared === field) && isSplit(document, strip)
  const isFirst = firstForScene.has(field) && value !== undefined && sheet && !sheet[field as keyof SceneFields]
  return [setFields(id, { [field]: value }), ...(isFirst && !isPart ? [setFields(sheet.id, { [field]: value })] : [])]
}

/** What a setup begins with. */
const usualSetup = 60

/** A strip that needs no time before it needs none, whatever its scene says. */
export function toggleSetup(document: Document, stripId: Id): ParagraphOp[] {
  const strip = entityById(document, 'schedule/strip', stripId)
  if (!strip) return []
  const sheet = entityById(document, 'schedule/sheet', strip.sheetId)
  const isThere = Boolean(sceneField(sheet, strip, 'setupTime'))
  return [setFields(stripId, { setupTime: isThere ? (sheet?.setupTime ? 0 : undefined) : usualSetup })]
}

/** The way from one set to another, which takes as long wherever it is gone. */
export interface Way {
  from: Id
  to: Id
}

export const setTravel = (document: Document, { from, to }: Way, minutes: number | undefined): ParagraphOp[] =>
  entityById(document, 'production/resource', to) && from !== to
    ? [setFields(to, { [keyText(['movingTimes', from])]: minutes })]
    : []

/** Sets that are usually an hour apart need none at all, or sets of one place an hour; the second time it is as usual. */
export function toggleTravel(document: Document, resources: Resources, way: Way): ParagraphOp[] {
  const isThere = wayTime(resources, way.from, way.to) > 0
  const isUsual = usualWayTime(resources, way.from, way.to) > 0
  return setTravel(document, way, isThere !== isUsual ? undefined : isThere ? 0 : usualWay)
}

/** What somebody typed: a value, none, or nothing that could be read. */
export type Typed = { value: number | undefined } | 'unreadable'

/** Minutes, or hours and minutes as 1:30. */
export function readMinutes(typed: string): Typed {
  const [, hours, minutes = ''] = /^(?:(\d{1,3}):)?(\d{1,5})$/.exec(typed.trim()) ?? []
  if (typed.trim() === '') return { value: undefined }
  if (minutes === '' || (hours !== undefined && Number(minutes) > 59)) return 'unreadable'
  return { value: Number(hours ?? 0) * 60 + Number(minutes) }
}

/** How long a day is, or what a page takes: a lone 10 is hours there. */
export const readHours = (typed: string): Typed =>
  readMinutes(/^(1?\d|2[0-4])$/.test(typed.trim()) ? `${typed.trim()}:00` : typed)

/** How long something is on screen: minutes, or minutes and seconds as 2:10. In seconds. */
export function readScreenTime(typed: string): Typed {
  const read = readMinutes(typed)
  return read === 'unreadable' || read.value === undefined || typed.includes(':') ? read : { value: read.value * 60 }
}

/** A time of day as people write it: 7, 7:30, 7.30, 0730 or 7:30 pm. */
export function readClock(typed: string): Typed {
  if (typed.trim() === '') return { value: undefined }
  const [, hour, minutes = 0, half] = /^(\d{1,2})(?:[:.]?([0-5]\d))?\s*(?:([ap])\.?m\.?)?$/i.exec(typed.trim()) ?? []
  const hours = Number(hour)
  if (hour === undefined || hours > 23 || (half && (hours === 0 || hours > 12))) return 'unreadable'
  const ofDay = half ? (hours % 12) + (half.toLowerCase() === 'p' ? 12 : 0) : hours
  return { value: ofDay * 60 + Number(minutes) }
}

/** "-11", or "-11 °C" as it stands on paper. */
export function readDegrees(typed: string): Typed {
  if (!typed.trim()) return { value: undefined }
  const [, degrees] = /^([-−]?\d{1,3})(?:\s?°\s?[CF]?)?$/i.exec(typed.trim()) ?? []
  return degrees === undefined ? 'unreadable' : { value: Number(degrees.replace('−', '-')) }
}

/** A length in pages, as lines. No length at all is none of its own. */
export function readPages(typed: string): Typed {
  const length = parsePageLength(typed)
  if (length.kind === 'invalid') return 'unreadable'
  return { value: length.kind === 'valid' ? length.lines : undefined }
}
