import { sceneHeadingParts } from '#domain/document/scene-heading'
import { namesOfTime } from '#domain/document/times-of-day'
import { type Id, newId, type Time } from '#domain/ids'

/** Colours the scenes of an interior or exterior at a time of day; an empty text stands for any. */
export interface SluglineRule {
  id: Id
  intExt?: string
  timeOfDay?: string
  color: string
}

/** What a project starts with, and the colours that are offered for its rules. */
export const defaultSluglineColors: readonly (readonly [intExt: string, timeOfDay: string, color: string])[] = [
  ['int', 'day', '#fffbaf'],
  ['int', 'night', '#afc5ff'],
  ['int', 'morning', '#fde68a'],
  ['int', 'evening', '#c4b5fd'],
  ['int', 'sunrise', '#ffb1a0'],
  ['int', 'sunset', '#f2922b'],
  ['ext', 'day', '#f5ec3b'],
  ['ext', 'night', '#5273ce'],
  ['ext', 'morning', '#fcd34d'],
  ['ext', 'evening', '#a78bfa'],
  ['ext', 'sunrise', '#ff9680'],
  ['ext', 'sunset', '#e07820'],
]

/** The rules that a project begins with, and those that it goes back to. */
export function newSluglineRules(): { sluglineColorRules: Record<Id, SluglineRule>; sluglineColorOrder: Id[] } {
  const rules = defaultSluglineColors.map(([intExt, timeOfDay, color]) => ({ id: newId(), intExt, timeOfDay, color }))
  return {
    sluglineColorRules: Object.fromEntries(rules.map((rule) => [rule.id, rule])),
    sluglineColorOrder: rules.map(({ id }) => id),
  }
}

/** Rules and headings in one spelling: INT. is int, and INT./EXT. is i/e. */
const normalText = (text = '') =>
  text
    .toLowerCase()
    .replace(/\.(?=[^\s/])/g, ' ')
    .replaceAll('.', '')
    .replace(/\s+/g, ' ')
    .replace(/ ?\/ ?/g, '/')
    .replace(/^(?:int\/ext|ext\/int)(?!\S)/, 'i/e')
    .trim()

/** What else a heading says of its time: "NIGHT (1977)", "DAY [SUMMER]". */
const withoutNotes = (text: string) => normalText(text.replace(/\([^()]*\)|\[[^[\]]*\]/g, ''))

const pairKey = (intExt: string | undefined, timeOfDay: string | undefined) =>
  `${normalText(intExt)}|${normalText(timeOfDay)}`

/** "#rrggbb" in lower case. */
const normalColor = (color: string) =>
  color
    .trim()
    .toLowerCase()
    .replace(/^#([\da-f])([\da-f])([\da-f])$/, '#$1$1$2$2$3$3')

type Rules = Readonly<Record<Id, SluglineRule>>

const inOrder = (rules: Rules, order: readonly Id[]): SluglineRule[] =>
  [...new Set([...order, ...Object.keys(rules)])].flatMap((id) => rules[id] ?? [])

/** The rules that never decide, because an earlier one is for the same scenes. */
export function duplicateSluglineRules(rules: Rules, order: readonly Id[]): Set<Id> {
  const seen = new Set<string>()
  const duplicates = new Set<Id>()
  for (const { id, intExt, timeOfDay } of inOrder(rules, order)) {
    const key = pairKey(intExt, timeOfDay)
    if (seen.has(key)) duplicates.add(id)
    seen.add(key)
  }
  return duplicates
}

/** A project's rules, ready to be asked for the colour of many scenes. */
export interface SluglineColors {
  byPair: ReadonlyMap<string, string>
  /** Times of day that rules name, the longest first: LATE NIGHT before NIGHT. */
  timesOfDay: readonly string[]
  intExts: readonly string[]
}

/** Without any rules the defaults hold; a project that removed all of its rules has no colours. */
export function sluglineColorMap(rules: Rules | undefined, order: readonly Id[] = []): SluglineColors {
  const duplicates = rules ? duplicateSluglineRules(rules, order) : new Set()
  const used = rules
    ? inOrder(rules, order)
        .filter(({ id }) => !duplicates.has(id))
        .map(({ intExt, timeOfDay, color }) => [intExt, timeOfDay, color] as const)
    : defaultSluglineColors
  const texts = (values: readonly (string | undefined)[]) =>
    [...new Set(values.map(normalText))].filter((text) => text).sort((a, b) => b.length - a.length)
  return {
    byPair: new Map(used.map(([intExt, timeOfDay, color]) => [pairKey(intExt, timeOfDay), normalColor(color)])),
    timesOfDay: texts(used.map(([, timeOfDay]) => timeOfDay)),
    intExts: texts(used.map(([intExt]) => intExt)),
  }
}

interface SceneTime {
  intExt?: string
  timeOfDay?: string
}

/**
 * The colour of a scene, if its project has one for it. What is set on a strip wins over what is set on the scene, and
 * that over what the heading says.
 */
export function sceneSluglineColor(
  { byPair, timesOfDay, intExts }: SluglineColors,
  scene: SceneTime & { heading: string },
  overrides: SceneTime = {},
): string | undefined {
  const heading = normalText(scene.heading)
  const parts = sceneHeadingParts(scene.heading)
  const endings = [heading, withoutNotes(heading)]
  const namedTime = timesOfDay.find((time) =>
    endings.some((text) => text.endsWith(time) && /(?:\s-|[–—])\s*$/.test(text.slice(0, -time.length))),
  )
  const namedIntExt = intExts.find((intExt) => heading.startsWith(`${intExt} `))
  const intExt = normalText(overrides.intExt || scene.intExt || parts.prefix || namedIntExt)
  const timeOfDay = normalText(overrides.timeOfDay || scene.timeOfDay || namedTime || parts.timeOfDay)
  const plainTime = withoutNotes(timeOfDay)
  const times = [timeOfDay, plainTime, ...namesOfTime(plainTime)]
  const pairs = [...times.flatMap((time) => [`${intExt}|${time}`, `|${time}`]), `${intExt}|`, '|']
  return pairs.map((pair) => byPair.get(pair)).find((color) => color !== undefined)
}

/** A project's breakdown tags: those that were put in an order, then the others by age. */
export function orderedBreakdownTags<T extends { id: Id; createdAt: Time }>(
  tags: Readonly<Record<Id, T>>,
  order: readonly Id[],
): T[] {
  const placed = new Set(order)
  const others = Object.values(tags).filter(({ id }) => !placed.has(id))
  others.sort((a, b) => a.createdAt - b.createdAt || (a.id < b.id ? -1 : 1))
  return [...[...placed].flatMap((id) => tags[id] ?? []), ...others]
}
