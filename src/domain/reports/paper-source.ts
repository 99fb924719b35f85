import { orderedBreakdownTags, type SluglineColors, type SluglineRule, sluglineColorMap } from '#domain/analysis'
import type { Category } from '#domain/breakdown'
import type { Document } from '#domain/document'
import type { Day, Id } from '#domain/ids'
import {
  type BoardIndex,
  boardNameAmong,
  type Entity,
  entityById,
  liveBoards,
  type NamedBoard,
  type ScheduleIndex,
  scheduleIndex,
  type ViewSettings,
} from '#domain/schedule'
import { type PaperLanguage, type PaperLanguageId, paperLanguages } from './paper-language'

export interface PaperContact {
  name: string
  email?: string
  phoneNumber?: string
}

/** What papers say that no schedule knows. */
export interface PaperSurroundings {
  projectName: string
  /** The script that the schedule is, and where its pictures and files can be had. */
  scheduleId: Id
  filesUrl: string
  /** How the project breaks scripts down. */
  production: {
    tags: Readonly<Record<Id, Category>>
    tagOrder: readonly Id[]
    sluglineColorRules: Readonly<Record<Id, SluglineRule>>
    sluglineColorOrder: readonly Id[]
    language?: PaperLanguageId
  }
  /** Titles of the scripts that the schedule was made from. */
  scripts: Readonly<Record<Id, { title: string; episode?: number }>>
  contacts: Readonly<Record<Id, PaperContact>>
  /** "May 1, 2026, 9:40 am" */
  generatedAt: string
}

/** All that the papers of a schedule are made of. */
export interface PaperSource extends Omit<PaperSurroundings, 'production'> {
  document: Document
  index: ScheduleIndex
  /** In their order, without those that are switched off. */
  categories: readonly Category[]
  sluglineColors: SluglineColors
  language: PaperLanguage
}

export const languageOf = ({ production }: Pick<PaperSurroundings, 'production'>): PaperLanguage =>
  paperLanguages[production.language ?? 'en']

export function paperSource(
  document: Document,
  { production, ...surroundings }: PaperSurroundings,
  index = scheduleIndex(document),
): PaperSource {
  const { tags, tagOrder, sluglineColorRules, sluglineColorOrder } = production
  return {
    ...surroundings,
    document,
    index,
    categories: orderedBreakdownTags(tags, tagOrder).filter(({ disabled }) => !disabled),
    sluglineColors: sluglineColorMap(sluglineColorRules, sluglineColorOrder),
    language: languageOf({ production }),
  }
}

export const paperKinds = [
  'sides',
  'resources',
  'day-report',
  'strip-report',
  'dood',
  'call-sheet',
  'shot-list',
  'storyboard',
  'oneliner',
  'board',
] as const
export type PaperKind = (typeof paperKinds)[number]

export interface PaperView extends Pick<ViewSettings, 'hidePauses' | 'hideColors' | 'resourceSort'> {
  /** Of strips, in their order. */
  columns?: readonly string[]
}

/** Which paper, and what goes in. */
export interface PaperChoice {
  kind: PaperKind
  /** A script has no boards: its own id stands for all of it. */
  boardId: Id
  dayId?: Id
  categoryId?: Id
  /** Days and strips, resources, or the scenes and days of shots; without a list, all. */
  ids?: readonly Id[]
  /** How the board or the Day Out of Days is looked at. */
  view?: PaperView
  /** Of a call sheet. */
  layout?: string
  /** In words, what is left out. */
  filter?: string
}

export interface PaperBoard {
  board: Entity<'schedule/board'>
  index: BoardIndex
}

export function boardOf(
  { document, index }: Pick<PaperSource, 'document' | 'index'>,
  { boardId }: Pick<PaperChoice, 'boardId'>,
): PaperBoard | undefined {
  const board = entityById(document, 'schedule/board', boardId)
  const entry = index.boards[boardId]
  return board && entry && { board, index: entry }
}

/** Their scenes may have the same numbers: only with the episode does a number say which. */
export const hasSeveralScripts = (board: Entity<'schedule/board'> | undefined): boolean =>
  Object.keys(board?.scriptVersions ?? {}).length > 1

/** How a scene is called where no column has its episode. */
export const sceneName = (
  { say }: PaperLanguage,
  board: Entity<'schedule/board'> | undefined,
  { number, episode }: { number: string; episode?: number },
): string => (hasSeveralScripts(board) && episode !== undefined ? `${say('Ep.')} ${episode} · ${number}` : number)

export const boardName = (board: NamedBoard, { say }: PaperLanguage): string =>
  boardNameAmong(
    {
      main: say('Main Schedule'),
      untitled: say('Untitled board'),
      numbered: (number) => say('Board %1', number),
    },
    board,
  )

/** Which board a paper is of, where it can be taken for one of another, such as a second unit's: of any day, or of this date. */
export function unitName(
  { document, index, language }: Pick<PaperSource, 'document' | 'index' | 'language'>,
  boardId: Id,
  date?: Day,
): string | undefined {
  const board = entityById(document, 'schedule/board', boardId)
  const isMistakable = liveBoards(document).some(({ id }) => {
    const { days = {} } = (id !== boardId && index.boards[id]) || {}
    return Object.values(days).some((day) => date === undefined || day.date === date)
  })
  return board && isMistakable ? boardName(board, language) : undefined
}
