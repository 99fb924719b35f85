/*
 * Lays out shots as a shot list or a storyboard, for a schedule by days or scenes and for a script
 * by scenes. shotPaper and scriptShotPaper each turn their source into groups with titles; pagesOf
 * then picks the look and makes one section of them, or none if no group has shots. Both looks go
 * through the groups by way of scenesIn, which splits the shots of a day by scene and leaves other
 * groups whole.
 */
import { buildDocumentFormat, type Document, formatSceneNumber, paragraphPlainText } from '#domain/document'
import { grouped } from '#domain/grouped'
import type { Id } from '#domain/ids'
import { paginate } from '#domain/layout'
import { entityById } from '#domain/schedule'
import { castOfShot, type NumberedShot, type ShotGroup, shotsByScene, shotsOfBoard } from '#domain/shots'
import type { Box, Cell, ColumnWidth, Section, TableRow } from '../pages'
import type { PaperLanguage, PaperText } from '../paper-language'
import {
  languageOf,
  type PaperChoice,
  type PaperSource,
  type PaperSurroundings,
  sceneName,
  unitName,
} from '../paper-source'
import { parted } from './cards'
import { type FrameSource, pageTitle, reportPage } from './frame'
import { ink, words, written } from './ink'

/** What shots are printed with, those of a schedule and those of a script. */
type ShotSource = Pick<PaperSource, 'scheduleId'> & FrameSource

/**
 * A group whose title is ready to print. Without `scenes`, scenesIn collects all shots under one
 * empty key, finds no name for it, and so no scene heading is printed.
 */
interface PrintedGroup extends ShotGroup {
  title: string
  /** Those of a day, by the keys of its shots. */
  scenes?: ReadonlyMap<Id, string>
}

/** The shots of a group, scene by scene where it has several. */
const scenesIn = ({ shots, scenes }: PrintedGroup) =>
  Array.from(
    grouped(shots, ({ sceneKey }) => (scenes ? sceneKey : '')),
    ([key, own]) => ({
      scene: scenes?.get(key),
      shots: own,
    }),
  )

/**
 * A title of nothing but blanks counts as missing.
 */
const nameOf = ({ say }: PaperLanguage, { shot }: NumberedShot) => shot.title.text.trim() || say('Untitled shot')

/**
 * The order must match the cells that shotRow builds. The column without a label is headed "#" by
 * tableOf, and bars and scene rows span as many columns as this list has.
 */
const columns: readonly { label?: PaperText; width: ColumnWidth }[] = [
  { width: 36 },
  { label: 'Name', width: { share: 2 } },
  { label: 'Type', width: { share: 1.4 } },
  { label: 'Angle', width: { share: 1.2 } },
  { label: 'Movement', width: { share: 1.4 } },
  { label: 'Equipment', width: { share: 1.3 } },
  { label: 'Cast', width: { share: 1.8 } },
]

const padding = [3, 3.75] as const
const framed = (cells: readonly Box[]): TableRow => ({
  cells: cells.map((cell): Cell => ({ ...cell, frame: ink.line, padding })),
})

function shotRow({ document, language }: ShotSource, numbered: NumberedShot): TableRow {
  const { shotType = '', angle = '', movement, equipment } = numbered.shot
  return framed([
    words(numbered.number, { align: 'right' }),
    written(nameOf(language, numbered), { bold: true }),
    words(shotType),
    words(angle),
    written(movement.text),
    written(equipment.text),
    written(castOfShot(document, numbered.shot).join(', ')),
  ])
}

const bar = (title: string): TableRow => ({
  cells: [{ ...words(title, { bold: true, color: ink.barText }), span: columns.length, fill: ink.bar, padding }],
})

const sceneRow = (name: string): TableRow => ({
  cells: [{ ...written(name, { bold: true }), span: columns.length, fill: ink.quiet, frame: ink.line, padding }],
})

/**
 * A group's bar and a scene's row are both marked to stay with what follows, so that neither is
 * left alone at the foot of a page. The bar also brings its own version with "continued" for a
 * group that goes on.
 */
const tableOf = (source: ShotSource, groups: readonly PrintedGroup[], isNamed: boolean): Box => ({
  kind: 'table',
  widths: columns.map(({ width }) => width),
  head: [framed(columns.map(({ label }) => words(label ? source.language.say(label) : '#')))],
  rows: groups.flatMap((group) => [
    ...(isNamed
      ? [
          {
            ...bar(group.title),
            staysWithNext: true,
            goesOnAs: bar(`${group.title}  ${source.language.say('continued')}`),
          },
        ]
      : []),
    ...scenesIn(group).flatMap(({ scene, shots }) => [
      ...(scene ? [{ ...sceneRow(scene), staysWithNext: true }] : []),
      ...shots.map((shot) => shotRow(source, shot)),
    ]),
  ]),
})

const cardsInRow = 3
const pictureHeight = 99

/**
 * The source's scheduleId goes into the picture under the name scriptId, the field that a picture
 * box has for it.
 */
function shotCard({ scheduleId: scriptId, language }: ShotSource, numbered: NumberedShot): Box {
  const { imageKey, content, angle, equipment, shotType, movement } = numbered.shot
  // Empty and missing facts are dropped first, so no separator stands without a neighbour.
  const facts = [angle, equipment.text, shotType, movement.text].filter(Boolean).join(' · ')
  // The note in place of a picture is padded to the same height: (99 - 11.25) / 2 = 43.875 above
  // and below leaves 11.25 for its line, so cards with and without an image line up.
  const picture: Box = imageKey
    ? { kind: 'picture', height: pictureHeight, picture: { scriptId, imageKey } }
    : words(language.say('No image'), {
        align: 'center',
        color: ink.faint,
        fill: ink.quiet,
        frame: ink.line,
        padding: [(pictureHeight - 11.25) / 2, 0],
      })
  return {
    kind: 'stack',
    frame: ink.line,
    isWhole: true,
    boxes: [
      {
        kind: 'stack',
        padding: 4.5,
        boxes: [written(`${numbered.number} - ${nameOf(language, numbered)}`, { bold: true })],
      },
      picture,
      {
        kind: 'stack',
        padding: 4.5,
        gap: 3,
        boxes: [
          ...(content.text.trim() ? [written(content.text)] : []),
          ...(facts ? [words(facts, { color: ink.muted })] : []),
        ],
      },
    ],
  }
}

const boardOfPictures = (source: ShotSource, groups: readonly PrintedGroup[], isNamed: boolean): Box => ({
  kind: 'stack',
  gap: 9,
  boxes: groups.flatMap((group) => [
    ...(isNamed ? [words(group.title, { bold: true, size: 11.25, leading: 15, staysWithNext: true })] : []),
    ...scenesIn(group).flatMap(({ scene, shots }) => [
      ...(scene ? [written(scene, { bold: true, staysWithNext: true })] : []),
      ...parted(shots, cardsInRow).map((row): Box => {
        // Fills a short row up to three boxes: a last row with one shot gets 3 - 1 = 2 empty ones,
        // so that its card isn't laid out as if it had the row to itself.
        const free = Array.from({ length: cardsInRow - row.length }, () => words(''))
        return {
          kind: 'columns',
          gap: 9,
          isWhole: true,
          boxes: [...row.map((shot) => shotCard(source, shot)), ...free],
        }
      }),
    ]),
  ]),
})

function pagesOf(
  source: ShotSource,
  kind: PaperChoice['kind'],
  groups: readonly PrintedGroup[],
  all: PaperText,
  unit?: string,
): Section[] {
  // Groups without shots are not printed, but the name and the headings below still go by the full
  // list. Of three days with shots on one only, the page is called "All Days".
  const shown = groups.filter(({ shots }) => shots.length > 0)
  if (shown.length === 0) return []
  const name = groups.length === 1 ? groups[0]!.title : source.language.say(all)
  const isStoryboard = kind === 'storyboard'
  // The page is called after a single day or scene; of several, each one is named, also where only one has shots.
  const content = (isStoryboard ? boardOfPictures : tableOf)(source, shown, groups.length > 1)
  return [
    reportPage(
      source,
      { title: isStoryboard ? 'Storyboard' : 'Shot List', footer: name, unit },
      { kind: 'stack', boxes: [pageTitle(name), content] },
    ),
  ]
}

/**
 * An empty number is left out together with its dash, while a missing name is replaced: "12 -
 * Untitled".
 */
const sceneTitle = ({ say }: PaperLanguage, { number, name }: ShotGroup) =>
  [number, name || say('Untitled')].filter(Boolean).join(' - ')

/** The shots of a schedule, by its days; `ids`: of some of its days or scenes alone. */
export function shotPaper(source: PaperSource, { kind, boardId, ids }: PaperChoice): Section[] {
  const { document, index, language } = source
  const { days, sheets } = shotsOfBoard(document, index, boardId)
  const board = entityById(document, 'schedule/board', boardId)
  // The number of a sheet is rebuilt with its episode, which the group doesn't carry and which is
  // therefore looked up in the document. A sheet that isn't found there simply has no episode.
  const titleOf = ({ number, ...sheet }: ShotGroup) => {
    const { episode } = entityById(document, 'schedule/sheet', sheet.id) ?? {}
    return sceneTitle(language, { ...sheet, number: sceneName(language, board, { number, episode }) })
  }
  // Built from the sheets even when only days are printed: the shots of a day have the same scene
  // keys, and scenesIn finds the headings for them here.
  const scenes = new Map(sheets.flatMap((sheet) => sheet.shots.map(({ sceneKey }) => [sceneKey, titleOf(sheet)])))
  const titled = [
    ...days.map((day): PrintedGroup => {
      // The lookup relies on the days having come from shotsOfBoard for this same board.
      const { number, count, date } = index.boards[boardId]!.days[day.id]!
      const title = day.name || language.say('Day %1 of %2', number, count)
      return { ...day, scenes, title: date === undefined ? title : `${title}  ${language.date(date)}` }
    }),
    ...sheets.map((sheet): PrintedGroup => ({ ...sheet, title: titleOf(sheet) })),
  ]
  // Without ids only days are printed, since the scenes would repeat their shots. With ids both
  // can be chosen, and they keep the order of `titled`, days first, whatever the order of the ids.
  const groups = titled.filter(({ id, kind: own }) => (ids ? ids.includes(id) : own === 'day'))
  return pagesOf(source, kind, groups, 'All Days', unitName(source, boardId))
}

/** The same of a script, by its scenes. */
export function scriptShotPaper(
  document: Document,
  surroundings: PaperSurroundings,
  { kind, ids }: Pick<PaperChoice, 'kind' | 'ids'>,
): Section[] {
  const language = languageOf(surroundings)
  const format = buildDocumentFormat('velmorapro', document)
  // The pagination supplies the scenes in order, the numbers counted for them and the scene to
  // which each paragraph belongs.
  const { idsByKind, sceneNumbers, paragraphs } = paginate(document, format)
  const scenes = (idsByKind['scene'] ?? []).map((id) => {
    const heading = document.paragraphs[id]
    // A number set on the heading itself goes before the counted one.
    const number = heading?.sceneNumber ?? sceneNumbers[id]
    return {
      id,
      number: number ? formatSceneNumber(number, format.elements.scene) : '',
      text: heading ? paragraphPlainText(heading).trim() : '',
    }
  })
  const sceneOf = (id: Id) => paragraphs.get(id)?.sceneId
  // Shots whose scene is gone come as a group of kind 'lost', which has no heading to be named
  // after.
  const groups = shotsByScene(document, scenes, sceneOf).map(
    (group): PrintedGroup => ({
      ...group,
      title: group.kind === 'lost' ? language.say('Scene removed') : sceneTitle(language, group),
    }),
  )
  // An empty list of ids chooses nothing and ends in no section at all; only a missing one means
  // all scenes.
  const chosen = ids ? groups.filter(({ id }) => ids.includes(id)) : groups
  return pagesOf({ ...surroundings, language, document }, kind, chosen, 'All Scenes')
}
