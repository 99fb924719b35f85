/*
 * Builds tables of who works on which day, one section for each category and stretch of up to four
 * weeks. The board's dates are cut into weeks, each filled up to seven days, and the weeks into
 * pages; the resources are picked, sorted and grouped apart from that, and the two are then
 * crossed. Header, rows and widths all count four fixed columns and then one for each date, so a
 * change to one needs the same change in the others. The days of a resource are kept for one
 * paper, the code cells for as long as the module lives, and as those are shared between tables
 * nobody may change them in place.
 */
import type { Category } from '#domain/breakdown'
import { paletteColor } from '#domain/document'
import { grouped } from '#domain/grouped'
import {
  type BoardDate,
  boardDates,
  type DayCode,
  dayAfter,
  type Entity,
  isLeftOver,
  type ResourceDays,
  resourceDays,
  resourcesInOrder,
  resourceUse,
  shownName,
  weekdayOf,
  weeksOf,
} from '#domain/schedule'
import type { Box, Cell, Section, TableRow, TextBox } from '../pages'
import type { PaperLanguage, PaperText } from '../paper-language'
import { boardOf, type PaperChoice, type PaperSource, unitName } from '../paper-source'
import { filteredTitle, reportPage } from './frame'
import { ink, words, written } from './ink'

type Resource = Entity<'production/resource'>

/** Weeks on a page: with five nobody could read "SWF". */
const weeksAtOnce = 4

const meanings: readonly (readonly [code: DayCode, meaning: PaperText])[] = [
  ['SW', 'Start Work'],
  ['W', 'Work'],
  ['H', 'Hold'],
  ['WF', 'Work Finish'],
  ['SWF', 'Start Work Finish'],
]

const size = { size: 7.5, leading: 9.75 }
/**
 * Day cells have no padding at their sides, as their columns may be as narrow as 18 and still have
 * to hold "SWF".
 */
const padding = [1.875, 0] as const
const sidePadding = [1.875, 4.5] as const

/**
 * The look is spread last, so a caller can replace even the size and the alignment.
 */
const center = (text: string, look?: Parameters<typeof words>[1]): TextBox =>
  words(text, { ...size, align: 'center', ...look })

/** A ring within the cell tells, also without colour, who is needed and can't come. */
const away = (code: string): Box => ({
  kind: 'stack',
  padding: 0.75,
  boxes: [center(code, { bold: true, color: ink.warn, frame: ink.warn, padding: [1.125, 0] })],
})

const legend = ({ say }: PaperLanguage): Box => {
  // Translated first, because the widths below depend on how long the words are in the paper's
  // language.
  const said = meanings.map(([code, meaning]) => [code, say(meaning)] as const)
  // Each meaning gets 30 for its code and 5.5 for each character, so one of 4 characters gets 52.
  // Then come 24 for the ringed sample and the rest for its explanation: the widths have to stay
  // as many as the boxes.
  return {
    kind: 'columns',
    gap: 9,
    padding: [9, 0],
    isWhole: true,
    widths: [...said.map(([, meaning]) => 30 + 5.5 * meaning.length), 24, { share: 1 }],
    boxes: [
      ...said.map(([code, meaning]) =>
        words(
          [
            { text: `${code}  `, bold: true },
            { text: meaning, color: ink.muted },
          ],
          { ...size, padding },
        ),
      ),
      away('W'),
      words(say('Unavailable'), { ...size, padding, color: ink.muted }),
    ],
  }
}

interface Page {
  title: Box
  language: PaperLanguage
  category: Category
  resources: readonly Resource[]
  weeks: readonly (readonly BoardDate[])[]
  /**
   * Handed in rather than worked out here, so that all pages of a paper share what was already
   * found.
   */
  daysOf: (resource: Resource) => ResourceDays
}

/**
 * Three rows: the weeks, the dates, and the numbers of the shooting days. The spans of each row
 * have to add up to the same: for four weeks 4 + 4 × 7 = 32 columns, as in the widths of the
 * table.
 */
function headOf({ category, weeks, language }: Page): TableRow[] {
  const dates = weeks.flat()
  const bar = { fill: ink.bar, frame: ink.bar }
  const frame = ink.line
  const offFill = ({ isOff }: BoardDate) => (isOff ? { fill: ink.quiet } : {})
  return [
    {
      cells: [
        {
          ...words(category.label, { ...size, bold: true, color: ink.barText }),
          ...bar,
          span: 4,
          padding: sidePadding,
        },
        ...weeks.map((week): Cell => {
          // Relies on weeks that aren't empty; wholeWeek makes them run from Monday to Sunday.
          const text = language.week(week[0]!.date, week.at(-1)!.date)
          return { ...words(text, { ...size, color: ink.barText, mostLines: 1 }), ...bar, span: week.length, padding }
        }),
      ],
    },
    {
      cells: [
        { ...words('', size), frame, span: 2, padding },
        {
          ...words(language.say('Total Days'), { ...size, color: ink.muted, align: 'right' }),
          frame,
          span: 2,
          padding: sidePadding,
        },
        ...dates.map((entry): Cell => {
          // The last two characters of the date are its day, and going through a number takes off
          // the zero: "01" becomes "1". The line break puts the weekday above it.
          const runs = [
            { text: `${language.weekday(entry.date)}\n`, color: ink.muted },
            { text: String(Number(entry.date.slice(-2))) },
          ]
          return { ...words(runs, { ...size, align: 'center' }), frame, padding, ...offFill(entry) }
        }),
      ],
    },
    {
      cells: [
        ...(['No.', 'Name', 'Work', 'Hold'] as const).map((name): Cell => {
          const align = name === 'Name' ? 'left' : 'right'
          return { ...words(language.say(name), { ...size, align, color: ink.muted }), frame, padding: sidePadding }
        }),
        ...dates.map((entry): Cell => {
          // Dates without a number, such as those added to fill a week, stay blank.
          return { ...center(String(entry.number ?? ''), { color: ink.muted }), frame, padding, ...offFill(entry) }
        }),
      ],
    },
  ]
}

/** There are thousands, and they say one of a dozen things: what says the same is the same box, and measured once. */
const codeCells = new Map<string, Cell>()

function codeCell({ date, isOff }: BoardDate, days: ResourceDays): Cell {
  const code = days.codes[date] ?? ''
  const isAway = days.away.has(date)
  // Has to hold everything that newCodeCell looks at. If the look came to depend on something else
  // that isn't in the key, a cell made for another case would be returned.
  const key = `${code} ${isAway} ${isOff}`
  const known = codeCells.get(key) ?? newCodeCell(code, isAway, isOff)
  codeCells.set(key, known)
  return known
}

function newCodeCell(code: string, isAway: boolean, isOff: boolean): Cell {
  const frame = ink.line
  // Comes first, so being away wins over the code and over a day off; without a code the ring is
  // still drawn, around nothing.
  if (isAway) return { ...away(code), frame, fill: ink.marked }
  // What is left after this line is a hold or an empty day, and only those show the grey of a day
  // off. Work on a day off is marked like other work.
  if (code !== '' && code !== 'H') return { ...center(code, { bold: true }), frame, padding, fill: ink.marked }
  return { ...center(code, { color: ink.faint }), frame, padding, ...(isOff && { fill: ink.quiet }) }
}

function rowOf(resource: Resource, { weeks, daysOf, language }: Page): TableRow {
  const days = daysOf(resource)
  const name = shownName(resource).trim() || language.say('Unnamed resource')
  // Both 0 and a missing number leave the cell empty.
  const count = (number: number | undefined): Cell => ({
    ...words(String(number || ''), { ...size, align: 'right' }),
    frame: ink.line,
    padding: sidePadding,
  })
  return {
    cells: [
      count(resource.categoryNumber),
      { ...written(name, size), frame: ink.line, padding: sidePadding },
      count(days.work),
      count(days.hold),
      ...weeks.flat().map((entry) => codeCell(entry, days)),
    ],
  }
}

/**
 * The fixed columns take 27 + 116 + 38 + 38 = 219, and 28 days take at least 18 each, 504, so a
 * full page needs a width of 723 or more.
 */
const pageBox = (page: Page): Box => ({
  kind: 'stack',
  boxes: [
    page.title,
    {
      kind: 'table',
      widths: [27, 116, 38, 38, ...page.weeks.flat().map(() => ({ share: 1, least: 18 }))],
      head: headOf(page),
      rows: page.resources.map((resource) => rowOf(resource, page)),
    },
    legend(page.language),
  ],
})

/** The resources that the view shows, as it sorts them, by category. */
function resourcesByCategory(
  { index, categories }: PaperSource,
  { boardId, view = {}, categoryId, ids }: PaperChoice,
): [category: Category, resources: readonly Resource[]][] {
  // An empty list is still a list, and then nothing is shown; only without one does the question
  // of what is left over decide.
  const wanted = ids && new Set(ids)
  // The board has to be in the index; dayOutOfDaysPaper makes sure of it through boardOf before it
  // calls this.
  const uses = resourceUse(index.boards[boardId]!)
  // A resource that is asked for by id is shown even if it is left over, but not if it is deleted.
  const shown = [...index.scenes.resources.byId.values()].filter(
    (resource) => !resource.deleted && (wanted?.has(resource.id) ?? !isLeftOver(resource, uses.get(resource.id))),
  )
  const groups = grouped(resourcesInOrder(shown, view.resourceSort, { index, boardId }), ({ category }) => category)
  // The categories set the order of the pages. Resources whose category is switched off or unknown
  // have no page here, while the linked resources of other papers gather them under "Other".
  return categories
    .filter(({ id }) => groups.has(id) && (categoryId === undefined || id === categoryId))
    .map((category) => [category, groups.get(category.id)!])
}

/** From Monday to Sunday, also where the shoot begins or ends between: all pages have the same columns. */
function wholeWeek(week: readonly BoardDate[]): BoardDate[] {
  const { date: first } = week[0]!
  // Weekdays count from 1 for Monday: a Thursday is 4, and 1 - 4 goes back three days.
  const monday = dayAfter(first, 1 - weekdayOf(first))
  const known = new Map(week.map((entry) => [entry.date, entry]))
  return Array.from({ length: 7 }, (_, place) => {
    const date = dayAfter(monday, place)
    // A date that the board doesn't have becomes a day off without a number, which makes a grey
    // column.
    return known.get(date) ?? { date, isOff: true }
  })
}

/** Who works when: a category and a month on each page. */
export function dayOutOfDaysPaper(source: PaperSource, choice: PaperChoice): Section[] {
  const place = boardOf(source, choice)
  if (!place) return []
  const weeks = weeksOf(boardDates(source.document, place.index)).map(wholeWeek)
  // Six weeks make pages of 4 and 2. A board without dates has no pages, and so the paper has no
  // sections.
  const pages = Array.from({ length: Math.ceil(weeks.length / weeksAtOnce) }, (_, page) =>
    weeks.slice(page * weeksAtOnce, (page + 1) * weeksAtOnce),
  )
  // A resource stands on each page of its category, but its days are worked out once. The map is
  // new for each call, so a changed schedule doesn't meet old days.
  const known = new Map<string, ResourceDays>()
  const daysOf = (resource: Resource) => {
    const days = known.get(resource.id) ?? resourceDays(place.index, resource)
    known.set(resource.id, days)
    return days
  }
  // Categories are the outer loop, so the pages of one follow each other: three categories over
  // six weeks give 3 × 2 = 6 sections.
  return resourcesByCategory(source, choice).flatMap(([category, resources]) =>
    pages.map((shown) =>
      reportPage(
        source,
        {
          title: 'Day Out of Days',
          footer: category.label,
          filter: choice.filter,
          unit: unitName(source, choice.boardId),
          color: paletteColor(category.color) ?? ink.line,
          isLandscape: true,
        },
        pageBox({
          title: filteredTitle(source, category.label, choice),
          language: source.language,
          category,
          resources,
          weeks: shown,
          daysOf,
        }),
      ),
    ),
  )
}
