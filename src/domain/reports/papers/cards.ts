import { paletteColor } from '#domain/document'
import type { Id } from '#domain/ids'
import { clockText, durationText, eighthsText, shownName } from '#domain/schedule'
import type { Box } from '../pages'
import type { PaperSource } from '../paper-source'
import { ink, sign, signs, words, written } from './ink'
import type { StripFacts } from './strip-facts'

export interface Fact {
  label: string
  /** Without one the fact isn't mentioned. */
  value: string | number | undefined
}

const factsInRow = 4

const isSaid = ({ value }: Fact): boolean => value !== undefined && value !== ''

/** A list in lists of this length. */
export const parted = <T>(items: readonly T[], size: number): T[][] =>
  Array.from({ length: Math.ceil(items.length / size) }, (_, row) => items.slice(row * size, (row + 1) * size))

/** Labels above what they name, beside each other. */
export function factsBox(facts: readonly Fact[], inRow = factsInRow): Box[] {
  return parted(facts.filter(isSaid), inRow).map((row) => ({
    kind: 'columns',
    gap: 9,
    isWhole: true,
    boxes: Array.from({ length: inRow }, (_, place): Box => {
      const fact = row[place]
      if (!fact) return words('')
      return {
        kind: 'stack',
        boxes: [words(fact.label, { color: ink.muted }), words(String(fact.value), { bold: true })],
      }
    }),
  }))
}

interface CardHead {
  label?: string
  number: string
  /** Of how many. */
  count?: number
  time?: number | undefined
}

/** A number that is found again, what there is to say of it, and when. */
export const card = ({ label, number, count, time }: CardHead, boxes: readonly Box[]): Box => ({
  kind: 'columns',
  isWhole: true,
  frame: ink.line,
  padding: 7.5,
  gap: 9,
  widths: [42, { share: 1 }, ...(time === undefined ? [] : [45])],
  boxes: [
    {
      kind: 'stack',
      boxes: [
        ...(label ? [words(label, { color: ink.muted, align: 'center' })] : []),
        words(number, { bold: true, align: 'center', size: 13.5, leading: 18 }),
        ...(count === undefined ? [] : [words(`of ${count}`, { color: ink.muted, align: 'center' })]),
      ],
    },
    { kind: 'stack', gap: 4.5, boxes },
    ...(time === undefined
      ? []
      : [words([{ text: '@ ', color: ink.muted }, { text: clockText(time) }], { bold: true, align: 'right' })]),
  ],
})

interface StripCardOptions {
  start?: number | undefined
  /** All that the strip alone has to say. */
  isWhole?: boolean
  showsAddress?: boolean
}

/** A strip as its people need it. */
export function stripCard(
  facts: StripFacts,
  { start, isWhole = false, showsAddress = isWhole }: StripCardOptions,
): Box {
  const { number, script, sceneHeading, shootDuration, estimate, eighths, scriptDay, synopsis, address } = facts
  const { travel, setup, shots, screenTime, omitted } = facts
  const duration = shootDuration ?? estimate
  return card({ number, time: start }, [
    ...(script ? [words(script, { color: ink.muted })] : []),
    written(sceneHeading || 'Untitled scene', { bold: true, strike: omitted }),
    ...factsBox([
      { label: shootDuration === undefined ? 'Estimated Time' : 'Shoot Duration', value: durationText(duration) },
      { label: 'Pages', value: eighthsText(eighths) },
      { label: 'Script day', value: scriptDay },
    ]),
    ...(isWhole
      ? factsBox([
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

const linkedInRow = 3

/** Everybody and everything that has to be there, by category; nothing where nobody has. */
export function linkedResources({ index, categories }: PaperSource, ids: readonly Id[]): Box[] {
  const byId = new Map(categories.map((category, place) => [category.id, { ...category, place }]))
  const found = ids
    .flatMap((id) => index.scenes.resources.byId.get(id) ?? [])
    .filter(({ deleted }) => !deleted)
    .map((resource) => ({ resource, category: byId.get(resource.category) }))
    .sort(
      (a, b) =>
        (a.category?.place ?? Infinity) - (b.category?.place ?? Infinity) ||
        (a.resource.categoryNumber ?? 0) - (b.resource.categoryNumber ?? 0),
    )
  const rows = parted(found, linkedInRow).map(
    (row): Box => ({
      kind: 'columns',
      gap: 9,
      isWhole: true,
      boxes: Array.from({ length: linkedInRow }, (_, place): Box => {
        const entry = row[place]
        if (!entry) return words('')
        const { resource, category } = entry
        const name = shownName(resource).trim() || 'Unnamed resource'
        return {
          kind: 'columns',
          widths: [6, { share: 1 }],
          gap: 4.5,
          boxes: [
            { ...sign(signs.dot, 6, (category && paletteColor(category.color)) ?? ink.line), padding: [2.6, 0] },
            {
              kind: 'stack',
              boxes: [written(name), words(category?.label ?? '', { color: ink.muted })],
            },
          ],
        }
      }),
    }),
  )
  return rows.length > 0 ? [heading('Linked resources', found.length), { kind: 'stack', gap: 4.5, boxes: rows }] : []
}
