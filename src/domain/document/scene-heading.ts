import { isTimeOfDay } from './times-of-day'

/**
 * What a scene heading says, in lower case. The pieces keep the blanks that stood next to a hyphen, so that their
 * lengths tell where they are in the text; trim them to compare or to show them.
 */
export interface SceneHeadingParts {
  prefix: string
  intExt: 'int' | 'ext' | 'i/e' | ''
  location: string
  subLocation: string
  timeOfDay: string
  /** What follows the time: "continuous" in "INT. HALL - DAY - CONTINUOUS". */
  timeQualifier: string
}

const prefixPattern = /^((?:int\.? ?\/ ?ext|ext\.? ?\/ ?int)\.)?(int\.)?(ext\.)?(i\.? ?\/ ?e\.?)?[^\p{L}\d_].*$/u

function splitPrefix(heading: string): Pick<SceneHeadingParts, 'prefix' | 'intExt'> {
  const [, both, int, ext, short] = prefixPattern.exec(heading) ?? []
  if (both) return { prefix: both, intExt: 'i/e' }
  if (int) return { prefix: int, intExt: 'int' }
  if (ext) return { prefix: ext, intExt: 'ext' }
  return short ? { prefix: short, intExt: 'i/e' } : { prefix: '', intExt: '' }
}

/** Whether a text is all that stands before the place in a heading: "INT/EXT.", "I/E". */
export const isScenePrefix = (text: string): boolean =>
  text !== '' && splitPrefix(`${text.toLowerCase()} `).prefix === text.toLowerCase()

/** Cuts at hyphens, but a part may have one inside a word: X-RAY ROOM. */
const partPattern = /[^-]*[\p{L}\d_]-[\p{L}\d_]+[^-]+|[^-]+/gu

const singleSpaces = (text: string) => text.replace(/\s+/g, ' ')

/** The place and time of a heading without its prefix. */
function splitRest(rest: string): Omit<SceneHeadingParts, 'prefix' | 'intExt'> {
  const parts = rest.match(partPattern) ?? []
  const [first = ''] = parts
  const location = /^(int\.|ext\.|i\/e\.)$/.test(first.trim()) ? '' : first
  const none = { location, subLocation: '', timeOfDay: '', timeQualifier: '' }
  const last = parts.at(-1) ?? ''
  const beforeLast = parts.length > 2 ? parts.at(-2)! : ''
  const between = (end: number) => singleSpaces(parts.slice(1, end).join(' - '))

  if (!isTimeOfDay(last) && !isTimeOfDay(beforeLast)) {
    const pieces = location.split('-')
    const time = pieces.pop()!
    // A heading typed without blanks: HOUSE-DAY.
    if (isTimeOfDay(time)) return { ...none, location: pieces.join('-'), timeOfDay: time }
  }
  if (isTimeOfDay(beforeLast)) return { ...none, subLocation: between(-2), timeOfDay: beforeLast, timeQualifier: last }
  if (parts.length < 2 && !isTimeOfDay(last)) return none
  return { ...none, subLocation: between(-1), timeOfDay: last }
}

export function parseSceneHeading(text: string): SceneHeadingParts {
  const heading = text.toLowerCase()
  const { prefix, intExt } = splitPrefix(heading)
  const rest = prefix ? heading.slice(prefix.length).trimStart() : heading
  return { prefix, intExt, ...splitRest(singleSpaces(rest.replace(/[–—]+/g, '-'))) }
}

/** The parts of a heading; HOUSE / KITCHEN names a place within a place, as HOUSE - KITCHEN does. */
export function sceneHeadingParts(text: string): SceneHeadingParts {
  const parts = parseSceneHeading(text)
  const { location } = parts
  if (parts.subLocation.trim() || !location.includes(' / ')) return parts
  const slash = location.indexOf('/')
  return { ...parts, location: location.slice(0, slash), subLocation: location.slice(slash + 1) }
}

export const scenePrefixes = ['INT. ', 'EXT. ', 'INT./EXT. ', 'I/E. '] as const

/** Which piece of a heading is being typed, what of it is there, and where in the text it begins. */
export interface SceneHeadingStage {
  stage: 'prefix' | 'location' | 'time-of-day'
  typed: string
  offset: number
  /** Where the scene plays, so that the times already used there can be offered. */
  location?: string
}

export function sceneHeadingStage(text: string): SceneHeadingStage {
  const typed = text.toLowerCase()
  const possible = scenePrefixes.filter((prefix) => prefix.toLowerCase().startsWith(typed))
  const complete = possible.length === 1 && possible[0]!.trim().toLowerCase() === typed.trim()
  if (possible.length && !complete) return { stage: 'prefix', typed: text, offset: 0 }
  const { prefix, location, subLocation, timeOfDay } = sceneHeadingParts(text)
  if (!timeOfDay && !text.trim().endsWith('-')) return { stage: 'location', typed: location, offset: prefix.length }
  return {
    stage: 'time-of-day',
    typed: timeOfDay,
    offset: text.length - timeOfDay.length,
    ...(!subLocation && { location: location.trim() }),
  }
}

export interface CueParts {
  name: string
  /** From the first bracket on: "(o.s.)". */
  extension: string
}

/** Who speaks, in lower case, as names are compared. */
export function cueParts(text: string): CueParts {
  const cue = text.toLowerCase()
  const bracket = cue.indexOf('(')
  return bracket < 0
    ? { name: cue.trim(), extension: '' }
    : { name: cue.slice(0, bracket).trim(), extension: cue.slice(bracket) }
}
