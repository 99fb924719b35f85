import type { Document, Links, Paragraph, RichText, SceneNumber } from '#domain/document'
import { type Day, type Id, newId, type Time } from '#domain/ids'
import type { SavedView, SavedViewKind, ViewSettings } from './views'

// What a schedule is made of. All of it are paragraphs of its document; an id that is listed under `days`, `inbox` or
// `sheetIds` lives there, every other one only points to somebody.

/** Monday is 1, Sunday 7. */
export type Weekday = 1 | 2 | 3 | 4 | 5 | 6 | 7

/** Times of day are minutes after midnight, durations minutes. */
export interface ScheduleSettings {
  startDate?: Day
  shootingWeekdays?: readonly Weekday[]
  /** Dates on which is worked although their weekday is free, and the opposite. */
  extraWorkingDays?: Readonly<Record<Day, true>>
  daysOff?: Readonly<Record<Day, true>>
  dayStart?: number
  dayLength?: number
  minutesPerPage?: number
}

/** What the settings of a whole schedule have beside those that each board can have for itself. */
export interface WholeScheduleSettings extends ScheduleSettings {
  unitSystem?: 'metric' | 'imperial'
  setupComplete?: true
}

/** What a strip says in place of its sheet. */
export interface SceneFields {
  /** Typed in place of the number that the scene has in the script. */
  number?: string
  intExt?: string
  timeOfDay?: string
  /** 54 make a page. */
  pageLines?: number
  shootDuration?: number
  setupTime?: number
  shots?: number
  scriptDay?: string
  /** Seconds. */
  screenTime?: number
  synopsis?: string
}

/** What a scene needs, beside what was found in the script. */
interface Needs {
  resourceIds?: Links
  /** Kept off, whoever brings them in. */
  excludedResourceIds?: Links
  mainSet?: Id
}

interface Row {
  /** The same row on the board whose place this one took; what was said of a strip there is still shown. */
  copyOf?: Id
}

interface MadeByHand {
  createdInSchedule?: true
  originBoardId?: Id
  createdBy?: Id
}

export interface Board {
  title: RichText
  main?: true
  /** A newer version has taken its place. */
  archived?: true
  /** The archived one whose place it took. */
  previousBoardId?: Id
  createdAt?: Time
  /** A day, its strips and banners, the next day … */
  days: readonly Id[]
  /** Strips that are on no day. */
  inbox: readonly Id[]
  settings?: ScheduleSettings
  /** The sky of each date, as it was typed or asked: it stays there when another day is shot then. */
  skies?: Readonly<Record<Day, Weather>>
  /** Which version of each script it shows. */
  scriptVersions?: Readonly<Record<Id, Id>>
  resourceIds?: Links
  /** Of views that have no name. */
  viewSettings?: Partial<Readonly<Record<SavedViewKind, ViewSettings>>>
  boardViews?: readonly Id[]
  doodViews?: readonly Id[]
  calendarViews?: readonly Id[]
}

/** When somebody has to be where, as it was typed: picked up, in hair, make-up and wardrobe, at the rehearsal, on set. */
export type CallTime = 'pu' | 'hmw' | 'blkRhs' | 'call'

/** What the sky does at the place of a day. Degrees are those of the schedule's `unitSystem`. */
export interface Weather {
  conditions?: string
  /** That of the service which was asked. */
  conditionCode?: string
  high?: number
  low?: number
  sunrise?: number
  sunset?: number
  /** When it was asked. */
  updated?: Time
  /** Of days, as they kept it themselves once: the date that was asked or typed about. */
  askedFor?: Day
}

export interface ShootingDay extends Row {
  title?: RichText
  /** Of a day without a date, and from before boards kept it by date. */
  weather?: Weather
  dayLength?: number
  callTime?: number
  crewCall?: number
  shots?: number
  dayOff?: true
  resourceIds?: Links
  /** What its call sheet says to everybody, and to each department. */
  note?: string
  departmentNotes?: Readonly<Record<string, string>>
  /** By resource. */
  callTimes?: Readonly<Record<Id, Partial<Record<CallTime, string>>>>
  callSheetTemplateId?: Id
}

export interface Strip extends SceneFields, Needs, MadeByHand, Row {
  sheetId: Id
  groupId?: Id
  omitted?: true
  /** The strip that this one was split off. */
  splitOf?: Id
  createdAt?: Time
  notes?: RichText
}

/** A free row of a day. */
export interface Banner extends Row {
  content: RichText
  shootDuration?: number
}

/** A scene as one version of a script has it, or one that was made in the schedule. */
export interface Sheet extends SceneFields, Needs, MadeByHand {
  sceneId?: Id
  sceneNumber?: SceneNumber
  heading: string
  /** Made of its words in the script. */
  words?: Id
  /** Made of the lines that its paragraphs take there: as long as it is the same, so is the length. */
  shape?: Id
  /** The set that its heading names, as the script has it. */
  setTagging?: Id
  episode?: number
  omitted?: true
  /** The same scene in the last version published before that had it. */
  previousSheetId?: Id
  /** What the script says of it; something else was typed here. */
  inScript?: Pick<SceneFields, 'scriptDay' | 'synopsis'>
  /** What makes it take longer than its length says → by which part. */
  complexity?: Readonly<Record<string, number>>
}

/** What was published at one time; its id is that of the script's snapshot. */
export interface ScriptVersion {
  scriptId: Id
  sheetIds: readonly Id[]
  publishedAt: Time
  description?: string
  /** Scene → what is tagged there. */
  sceneTaggings?: Readonly<Record<Id, Links>>
}

export interface DateRange {
  from: Day
  to: Day
}

/** A document that lies beside the schedule. */
export interface Attachment {
  name: string
  type: string
  size: number
}

/** Where an address is. */
export interface Location {
  placeId?: string
  lat: number
  lng: number
  timeZone?: string
}

/** Its times are those that hold on days without their own. */
export interface Resource extends Partial<Record<CallTime, RichText>> {
  /** Its name. */
  content: RichText
  category: Id
  /** What the category is about: 'tag/cast', 'tag/set' … */
  tagType: string
  categoryNumber?: number
  taggingIds?: Links
  /** Those that it had while a script spelled it otherwise. */
  formerTaggingIds?: Links
  /** What scripts call it, and those that were merged into it, as `entityNameKey` writes it: it may be renamed. */
  nameKeys?: Readonly<Record<string, true>>
  /** Tagging → what the script called it last. As long as the schedule calls it so, too, it follows the script. */
  scriptNames?: Readonly<Record<Id, string>>
  linkedResources?: Links
  /** Those that were merged into it: what somebody links to them meanwhile is meant for it. */
  mergedIds?: Links
  /** Of sets: another one → minutes from there. */
  movingTimes?: Readonly<Record<Id, number>>
  /** The dates on which it can come. Absent: any, as far as somebody knows. */
  availability?: readonly DateRange[]
  /** Somebody has said that it can come at any time. */
  status?: 'always'
  deleted?: true
  /** Of the project: who plays, works or lets one in there. */
  contact?: Id
  description?: RichText
  /** Keys of pictures that lie beside the schedule; the main one is `imageKey`. */
  images?: readonly string[]
  imageKey?: string
  attachments?: Readonly<Record<Id, Attachment>>
  /** Of sets. */
  address?: string
  location?: Location
  /** Of the crew. */
  department?: string
  /** On every call sheet, or on none. Absent: as its department is. */
  keyContact?: boolean
  /** Of extras. */
  quantity?: number
  /** For the call sheet. */
  remarks?: RichText
}

export interface Entities {
  'schedule/board': Board
  'schedule/day': ShootingDay
  'schedule/strip': Strip
  'schedule/banner': Banner
  'schedule/sheet': Sheet
  'schedule/script-version': ScriptVersion
  'schedule/view': SavedView
  'production/resource': Resource
}

export type EntityKind = keyof Entities

/** The first board has it until somebody gives it another one: everybody reads it in their own language. */
export const mainBoardName = 'Main Schedule'

/** Others have their number until then. */
export const numberedBoardName = (number: number) => `Board ${number}`

export interface NamedBoard {
  title?: { text: string }
  main?: unknown
}

/** What somebody has called a board. */
export function givenBoardName({ title, main }: NamedBoard): string {
  const name = title?.text.trim() ?? ''
  return main && name === mainBoardName ? '' : name
}

interface UsualBoardNames {
  main: string
  untitled: string
  numbered: (number: string) => string
}

/** What a board is called by people who read `usual` names. */
export function boardNameAmong(usual: UsualBoardNames, board: NamedBoard | undefined): string {
  const name = board && givenBoardName(board)
  if (!name) return board?.main ? usual.main : usual.untitled
  const [, number] = /^Board (\d+)$/.exec(name) ?? []
  return number ? usual.numbered(number) : name
}

export type Entity<K extends EntityKind> = Entities[K] & { id: Id; kind: K }

declare module '#domain/document/types' {
  interface EntityKinds extends Record<EntityKind, true> {}
}

const isOfKind = <K extends EntityKind>(
  paragraph: Paragraph | undefined,
  kind: K,
): paragraph is Paragraph & Entity<K> => paragraph?.kind === kind

/** The entity of this id, if it is there and what is expected. */
export function entityById<K extends EntityKind>(
  document: Document,
  kind: K,
  id: Id | undefined,
): Entity<K> | undefined {
  const paragraph = id === undefined ? undefined : document.paragraphs[id]
  return isOfKind(paragraph, kind) ? paragraph : undefined
}

/** Those of a list that are of one kind; ids without a paragraph are passed over. */
export const entitiesOf = <K extends EntityKind>(document: Document, kind: K, ids: readonly Id[] = []): Entity<K>[] =>
  ids.flatMap((id) => entityById(document, kind, id) ?? [])

export const newEntity = <K extends EntityKind>(kind: K, fields: Entities[K], id = newId()): Paragraph =>
  ({ ...fields, id, kind }) as Paragraph

/** The strips of a board, as they lie there; those without a day last. */
export const stripsOf = (document: Document, { days, inbox }: Board): Entity<'schedule/strip'>[] =>
  entitiesOf(document, 'schedule/strip', [...days, ...inbox])

export const stripsOfSheet = (document: Document, boardId: Id, sheetId: Id): Entity<'schedule/strip'>[] => {
  const board = entityById(document, 'schedule/board', boardId)
  return board ? stripsOf(document, board).filter((strip) => strip.sheetId === sheetId) : []
}
