import { speechKinds } from '#domain/document/elements'
import type { ElementKind } from '#domain/document/types'

const markerKinds: Readonly<Record<string, ElementKind>> = {
  '#': 'heading-1',
  '##': 'heading-2',
  '###': 'heading-3',
  '####': 'heading-4',
  '*': 'list',
  '-': 'list',
  '>': 'quote',
  '[]': 'list-check',
  '[x]': 'list-check',
}

const checkbox = /^(?:[-*]\s+)?\[([ xX]?)\](?:\s+|$)/

/** "* * *" or "#" parts two scenes of a novel: nothing is listed there, and no heading lacks its text. */
const isSceneBreak = (line: string) => /^(?:\*(?:\s+\*){2,}|-(?:\s+-){2,}|#+)$/.test(line)

/** The sign in front of a line of prose: "#", "-", "1.", "[]" or "[x]". */
export function lineMarker(line: string): string {
  if (isSceneBreak(line)) return ''
  const [, tick] = checkbox.exec(line) ?? []
  if (tick !== undefined) return tick.trim() ? '[x]' : '[]'
  return /^\S+/.exec(line)?.[0] ?? ''
}

export function lineMarkerKind(line: string): ElementKind | undefined {
  const marker = lineMarker(line)
  return Object.hasOwn(markerKinds, marker)
    ? markerKinds[marker]
    : /^\d+[.)]$/.test(marker)
      ? 'list-numbered'
      : undefined
}

/** A line of prose without its marker. */
export const withoutMarker = (line: string): string =>
  checkbox.test(line) ? line.replace(checkbox, '') : line.replace(/^\S+\s*/, '')

const scenePrefixWords = new Set(['int', 'ext', 'int/ext', 'ext/int', 'i/e', 'est', 'innen', 'aussen', 'aussen/innen'])

/** Without the signs of bold, italic and underlined text around it: "**FADE IN:**" is what "FADE IN:" is. */
export function bare(line: string): string {
  let inner = line
  for (let marks = 0; marks < 3; marks++) {
    const [, , starred, underlined] = /^(?:(\*{1,3})([^*](?:.*[^\\*])?)\1|_(.*[^\\])_)$/.exec(inner) ?? []
    inner = starred ?? underlined ?? inner
  }
  return inner
}

/** Whether a line is a scene heading by its first word alone, a number in front or not. */
export function startsLikeScene(line: string): boolean {
  const [word = ''] = line
    .toLowerCase()
    .replace(/^[*_]*[\s\d]*\.?\s*/, '')
    .split(/[\s.]/, 1)
  return scenePrefixWords.has(word)
}

/** A heading as production offices print it, with its number on either side: "12A EXT. ROAD - NIGHT 12A". */
export function numberedHeading(line: string): { number: string; heading: string } | undefined {
  const [, number = '', numbered = ''] = /^(\d+[A-Z]*|[A-Z]+\d+)\.?\s+(\S.*)$/.exec(line) ?? []
  const text = numbered.replace(/\.$/, '')
  const heading = text.slice(0, -number.length)
  const isNumbered = number && text.endsWith(number) && /\s$/.test(heading)
  return isNumbered && startsLikeScene(heading) ? { number, heading: heading.trimEnd() } : undefined
}

/** What stands between ">" and "<", the signs of a centred line. */
export const centeredText = (line: string): string | undefined => /^>((?:.*[^\\])?)<$/.exec(line)?.[1]

/** ">" in front says it outright. */
export const isForcedTransition = (line: string): boolean => line.startsWith('>') && centeredText(line) === undefined
export const isFadeOut = (line: string): boolean => /^fade (?:to black|out)\.$/i.test(bare(line))
const isTransition = (line: string) => isFadeOut(line) || /\sto:$/i.test(bare(line)) || isForcedTransition(line)
/** It may go on in the next line; but with words behind its brackets it is speech. */
export const isParenthetical = (line: string): boolean =>
  bare(line).startsWith('(') && !/[\p{L}\p{N}]/u.test(line.slice(line.lastIndexOf(')') + 1 || line.length))
export const isInCapitals = (line: string): boolean => line === line.toUpperCase()
export const hasCapitals = (line: string): boolean => line !== line.toLowerCase()
export const isFadeIn = (line: string): boolean => /^fade in:$/i.test(bare(line))

/** "1987." ends a sentence and is nobody's name. */
const isNumber = (line: string) => /^\d[\d.,:]*\.$/.test(line)

/** The beginning or the end of an act: centred, underlined and in capitals. */
export const actTitle = (line: string): string | undefined =>
  isInCapitals(line) ? /^_(.+)_$/.exec(centeredText(line) ?? '')?.[1] : undefined

/**
 * What kind of paragraph a line is, by the line itself and by what stands right before and after it. `previous` is none
 * after a blank line, which ends a speech. "!" says that a line is nothing but text.
 */
export function detectLineKind(
  previous: ElementKind | undefined,
  line: string,
  blankFollows: boolean,
  defaultKind: ElementKind = 'action',
): ElementKind {
  if (defaultKind === 'general') return lineMarkerKind(line) ?? 'general'
  const inSpeech = previous === 'character' || speechKinds.has(previous ?? '')
  if (inSpeech && isParenthetical(line)) return 'parens'
  if (previous === 'character' || previous === 'parens') return 'dialogue'
  const text = inSpeech ? 'dialogue' : defaultKind
  if (line.startsWith('!')) return text
  if (line.startsWith('@')) return 'character'
  if (/^\.[^.]/.test(line)) return 'scene'
  if (actTitle(line) !== undefined) return 'end-act'
  if (isFadeIn(line)) return defaultKind
  if (isTransition(line)) return 'transition'
  if (startsLikeScene(line) || numberedHeading(line)) return 'scene'
  if (!isInCapitals(line) || isNumber(line)) return text
  if (!blankFollows) return 'character'
  // Scripts without capitals have no other way to tell a shot from what happens.
  return inSpeech || centeredText(line) !== undefined || !hasCapitals(line) ? text : 'shot'
}

/** A line without what stands in brackets at its end. */
function beforeBrackets(line: string): string {
  const start = line.indexOf('(')
  const isAllInBrackets =
    start >= 0 &&
    !line
      .slice(start)
      .replace(/\([^()]*\)/g, '')
      .trim()
  return isAllInBrackets ? line.slice(0, start) : line
}

/** A name in capitals; what stands in brackets behind it may be small: "HANS (on the radio) (softly)". */
export function looksLikeCue(line: string): boolean {
  const name = beforeBrackets(bare(line.replace(/(?<!\s)\s*\^$/, '')))
  return hasCapitals(name) && isInCapitals(name) && !/^[!(>]/.test(name)
}
