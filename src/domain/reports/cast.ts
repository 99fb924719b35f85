/*
 * Counts, for each character, lines, words and scenes for a report on the cast. The tallies start
 * from the script's analysis, which already knows lines and scenes; one pass over the main text
 * then adds words and speaking scenes from speeches, and further scenes from names found in
 * action. Sets hold the scenes until the end, so that a scene counts once however often somebody
 * appears in it.
 */
import {
  cueParts,
  mainOrder,
  type Paragraph,
  paragraphPlainText,
  paragraphsOfOrder,
  storyElementName,
  textWords,
} from '#domain/document'
import type { Id } from '#domain/ids'
import type { CharacterAnalysis } from '#domain/layout'
import { elementOrder } from '#domain/outline'
import type { ScriptSource } from './script-source'

export interface CastRow {
  name: string
  lines: number
  words: number
  /** How many scenes they speak in, and in how many they are at all. */
  speakingScenes: number
  scenes: number
}

interface Tally {
  lines: number
  words: number
  speakingScenes: Set<Id>
  scenes: Set<Id>
}

/** Finds names in a text, as whole words; the longer one of two that begin alike. */
function namePattern(names: Iterable<string>): RegExp | undefined {
  // An alternation takes the first name that fits, so "Ann Marie" has to be tried before "Ann".
  // Signs such as the point in "Dr. Who" are escaped to stand for themselves.
  const escaped = [...new Set(names)]
    .filter((name) => name.trim())
    .sort((a, b) => b.length - a.length)
    .map((name) => name.replace(/[$()*+.?[\\\]^{|}]/g, '\\$&'))
  // Unlike \b, these bounds know letters beyond ASCII. Without names there is no pattern, as an
  // empty alternation would match everywhere.
  return escaped.length > 0
    ? new RegExp(`(?<![\\p{L}\\p{N}_])(?:${escaped.join('|')})(?![\\p{L}\\p{N}_])`, 'giu')
    : undefined
}

/** Who says what in a paragraph: of two who speak at once, each. */
const speeches = (paragraph: Paragraph, speaker: string | undefined): [name: string | undefined, text: string][] =>
  paragraph.kind === 'dual'
    ? [
        [cueParts(paragraph.character?.text ?? '').name, paragraphPlainText(paragraph)],
        [cueParts(paragraph.rightCharacter?.text ?? '').name, paragraphPlainText(paragraph, 'rightContent')],
      ]
    : paragraph.kind === 'dialogue'
      ? [[speaker, paragraphPlainText(paragraph)]]
      : []

const begun = ({ lines, sceneIds }: Pick<CharacterAnalysis, 'lines' | 'sceneIds'>): Tally => ({
  lines,
  words: 0,
  speakingScenes: new Set(),
  scenes: new Set(sceneIds),
})

/**
 * Five scenes with 2 lines come before three with 40; lines decide only between equals.
 */
export const byScenes = (a: CastRow, b: CastRow): number => b.scenes - a.scenes || b.lines - a.lines

/** Everybody who speaks or whom the action names, with whoever is in the most scenes first. */
export function castRows({ document, analysis }: ScriptSource): CastRow[] {
  const tallies = new Map(Object.entries(analysis.characters).map(([name, found]) => [name, begun(found)]))
  const elements = paragraphsOfOrder({ document }, elementOrder('characters')).map(storyElementName)
  const names = namePattern([...tallies.keys(), ...elements])
  for (const paragraph of paragraphsOfOrder({ document }, mainOrder)) {
    const { sceneId, speaker } = analysis.paragraphs.get(paragraph.id) ?? {}
    for (const [name, text] of speeches(paragraph, speaker)) {
      const tally = name ? tallies.get(name) : undefined
      // A speech whose name has no tally counts for nobody.
      if (!tally) continue
      tally.words += textWords(text).length
      if (sceneId) tally.speakingScenes.add(sceneId)
    }
    // Action before the first scene has no scene to add.
    if (paragraph.kind !== 'action' || !names || !sceneId) continue
    for (const [found] of paragraphPlainText(paragraph).matchAll(names)) {
      const name = found.toLowerCase()
      // Somebody who is only named in action gets a row with no lines; a listed character who is
      // never found gets none.
      if (!tallies.has(name)) tallies.set(name, begun({ lines: 0, sceneIds: [] }))
      tallies.get(name)!.scenes.add(sceneId)
    }
  }
  return Array.from(tallies, ([name, { lines, words, speakingScenes, scenes }]) => ({
    name: name.toUpperCase(),
    lines,
    words,
    speakingScenes: speakingScenes.size,
    scenes: scenes.size,
  })).sort(byScenes)
}
