/*
 * Builds the boxes that papers share: rows of labelled facts, a framed card with a number on its
 * left and a time on its right, headings, and the blocks of linked resources. A strip card is a
 * card filled with rows of facts, so what holds for facts holds there too: one without a value is
 * dropped before the rows are laid out. Resources are grouped by category, drawn as one block each
 * and then placed, short blocks beside each other and long ones below. Lists come back empty where
 * there is nothing to say, so callers can spread them without asking first.
 */
import type { Category } from '#domain/breakdown'
import { paletteColor } from '#domain/document'
import { grouped } from '#domain/grouped'
import type { Id } from '#domain/ids'
import type { Run } from '#domain/layout'
import { clockText, durationText, type Entity, shownName } from '#domain/schedule'
import type { Box } from '../pages'
import type { PaperLanguage, PaperText } from '../paper-language'
import type { PaperSource } from '../paper-source'
import { eighthsRuns } from './figures'
import { ink, sign, signs, words, written } from './ink'
import type { StripFacts } from './strip-facts'

export interface Fact {
  label: PaperText
  /** Without one the fact isn't mentioned. */
  value: string | number | readonly Run[] | undefined
}

const factsInRow = 4

/**
 * Zero counts as said: 0 shots are printed as "0", while undefined and an empty text drop the fact
 * together with its label.
 */
const isSaid = ({ value }: Fact): boolean => value !== undefined && value !== ''

/**
 * Runs are an array and pass as they are. Undefined would become the word "undefined" here, so
 * facts have to go through isSaid first.
 */
const valueText = (value: Fact['value']) => (typeof value === 'object' ? value : String(value))

/** A list in lists of this length. */
export const parted = <T>(items: readonly T[], size: number): T[][] =>
  Array.from({ length: Math.ceil(items.length / size) }, (_, row) => items.slice(row * size, (row + 1) * size))

/** Labels above what they name, beside each other. */
export function factsBox({ say }: PaperLanguage, facts: readonly Fact[], inRow = factsInRow): Box[] {
  // Filtering comes before parting, so that the facts that are left close up: of five with one
  // unsaid, four fill a single row. With none said there is no row at all.
  return parted(facts.filter(isSaid), inRow).map((row) => ({
    kind: 'columns',
    gap: 9,
    isWhole: true,
    boxes: Array.from({ length: inRow }, (_, place): Box => {
      const fact = row[place]
      // Empty places are filled, so that a last row with one fact still has all its columns and
      // stands in line with the rows above.
      if (!fact) return words('')
      return {
        kind: 'stack',
        boxes: [words(say(fact.label), { color: ink.muted }), words(valueText(fact.value), { bold: true })],
      }
    }),
  }))
}

interface CardHead {
  label?: PaperText
  number: string
  /** Of how many. */
  count?: number
  /**
   * In minutes. Without it the right column stays, but empty; 0 is midnight and is printed.
   */
  time?: number
}

/** A number that is found again, what there is to say of it, and when. */
export const card = ({ say }: PaperLanguage, { label, number, count, time }: CardHead, boxes: readonly Box[]): Box => ({
  kind: 'columns',
  isWhole: true,
  frame: ink.line,
  padding: 7.5,
  gap: 9,
  widths: [42, { share: 1 }, 45],
  boxes: [
    {
      kind: 'stack',
      boxes: [
        ...(label ? [words(say(label), { color: ink.muted, align: 'center' })] : []),
        words(number, { bold: true, align: 'center', size: 13.5, leading: 18 }),
        ...(count === undefined ? [] : [words(say('of %1', count), { color: ink.muted, align: 'center' })]),
      ],
    },
    { kind: 'stack', gap: 4.5, boxes },
    time === undefined
      ? words('')
      : words([{ text: '@ ', color: ink.muted }, { text: clockText(time) }], { bold: true, align: 'right' }),
  ],
})

interface StripCardOptions {
  start?: number
  /** All that the strip alone has to say. */
  isWhole?: boolean
  /**
   * Follows isWhole unless given: the day report asks for the address alone, without the travel,
   * setup, shots and screen time of a whole card.
   */
  showsAddress?: boolean
}

/** A strip as its people need it. */
export function stripCard(
  language: PaperLanguage,
  facts: StripFacts,
  { start, isWhole = false, showsAddress = isWhole }: StripCardOptions,
): Box {
  const { number, script, sceneHeading, shootDuration, estimate, eighths, scriptDay, synopsis, address } = facts
  const { travel, setup, shots, screenTime, omitted } = facts
  // Only a missing duration gives way to the estimate; one of 0 stays. The label below makes the
  // same test, so that the two can't disagree.
  const duration = shootDuration ?? estimate
  // An omitted strip keeps its heading, struck through, but loses its time. Pages are undefined
  // for 0 eighths and so disappear, while 11 eighths read "1 3/8".
  return card(language, { number, time: start }, [
    ...(script ? [words(script, { color: ink.muted })] : []),
    written(sceneHeading || language.say('Untitled scene'), { bold: true, strike: omitted }),
    ...factsBox(language, [
      {
        label: shootDuration === undefined ? 'Estimated Time' : 'Shoot Duration',
        value: omitted ? undefined : durationText(duration),
      },
      { label: 'Pages', value: eighthsRuns(eighths) },
      { label: 'Script day', value: scriptDay },
    ]),
    ...(isWhole
      ? factsBox(language, [
          { label: 'Travel', value: travel ? durationText(travel) : undefined },
          { label: 'Setup', value: setup ? durationText(setup) : undefined },
          { label: 'Shots', value: shots },
          { label: 'Screen time', value: screenTime ? durationText(screenTime) : undefined },
        ])
      : []),
    ...(showsAddress && address ? [words(address)] : []),
    ...(synopsis.trim() ? [written(synopsis)] : []),
  ])
}

/** A heading that never stands alone at the foot of a page, with how many things follow. */
export const heading = (text: string, count?: number): Box =>
  words([{ text, bold: true }, ...(count === undefined ? [] : [{ text: `  ${count}`, color: ink.muted }])], {
    size: 11.25,
    leading: 15,
    staysWithNext: true,
  })

/**
 * Serves twice: short blocks beside each other, and the columns within one long block.
 */
const blocksInRow = 3
/** More than these, such as a whole crew, take all of the width. */
const mostInBlock = 12

type Linked = Entity<'production/resource'>

/** With the number that it has on call sheets, and how many of them have to come. */
function linkedName({ say }: PaperLanguage, { tagType, categoryNumber, quantity, ...resource }: Linked): string {
  // A name of nothing but spaces counts as none.
  const name = shownName({ tagType, ...resource }).trim() || say('Unnamed resource')
  const number = tagType === 'tag/cast' && categoryNumber !== undefined ? `${categoryNumber}. ` : ''
  // A cast member with number 3 and quantity 2 reads "3. Name (2)"; a quantity of 0 is left out
  // like a missing one.
  return `${number}${name}${quantity ? ` (${quantity})` : ''}`
}

/** All that is needed of one kind. */
const categoryBlock = (language: PaperLanguage, category: Category | undefined, resources: readonly Linked[]): Box => ({
  kind: 'stack',
  frame: ink.line,
  padding: 6,
  gap: 3,
  boxes: [
    {
      kind: 'columns',
      widths: [6, { share: 1 }],
      gap: 4.5,
      boxes: [
        { ...sign(signs.dot, 6, (category && paletteColor(category.color)) ?? ink.line), padding: [2.6, 0] },
        words(category?.label ?? language.say('Other'), { bold: true }),
      ],
    },
    {
      kind: 'columns',
      gap: 9,
      boxes: parted(resources, isLong(resources) ? Math.ceil(resources.length / blocksInRow) : mostInBlock).map(
        (column): Box => ({
          kind: 'stack',
          gap: 3,
          boxes: column.map((resource) => written(linkedName(language, resource))),
        }),
      ),
    },
  ],
})

/**
 * Decides both the columns within a block and its place on the page. 12 resources are one column;
 * 13 are cut by ceil(13 / 3) = 5 into columns of 5, 5 and 3.
 */
const isLong = (resources: readonly Linked[]) => resources.length > mostInBlock

/** Everybody and everything that has to be there, a block for each category; nothing where nobody has. */
export function linkedResources({ index, categories, language }: PaperSource, ids: readonly Id[]): Box[] {
  // Ids that the index doesn't know are passed over. Deleted resources go before anything is
  // counted, so the number in the heading is that of the names printed.
  const found = ids.flatMap((id) => index.scenes.resources.byId.get(id) ?? []).filter(({ deleted }) => !deleted)
  const known = new Set(categories.map(({ id }) => id))
  // The source's categories lack those switched off. Their resources get the key undefined and end
  // up under "Other"; under their own key no list below would pick them up.
  const byCategory = grouped(found, ({ category }) => (known.has(category) ? category : undefined))
  // Undefined comes last, and so does the block for "Other".
  const lists = [...categories, undefined].flatMap((category) => {
    const own = byCategory.get(category?.id) ?? []
    // A resource without a number sorts as 0, before number 1; equal numbers keep the order in
    // which they were found.
    const resources = own.toSorted((a, b) => (a.categoryNumber ?? 0) - (b.categoryNumber ?? 0))
    return own.length > 0 ? [{ resources, block: categoryBlock(language, category, resources) }] : []
  })
  const blocksOf = (long: boolean) =>
    lists.filter(({ resources }) => isLong(resources) === long).map(({ block }) => block)
  const beside = parted(blocksOf(false), blocksInRow).map((row): Box => {
    // Four short blocks make rows of 3 and 1; two empty boxes keep the lone block as narrow as
    // those above it.
    const free = Array.from({ length: blocksInRow - row.length }, () => words(''))
    return { kind: 'columns', gap: 9, isWhole: true, boxes: [...row, ...free] }
  })
  // Long blocks go below all short ones, even where their category comes earlier. Within each of
  // the two groups the order of the categories holds.
  const rows = [...beside, ...blocksOf(true)]
  return rows.length > 0
    ? [heading(language.say('Linked resources'), found.length), { kind: 'stack', gap: 9, boxes: rows }]
    : []
}
