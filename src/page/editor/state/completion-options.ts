import { type Paragraph, paragraphPlainText, sceneHeadingStage, scenePrefixes } from '#domain/document'
import type { Id } from '#domain/ids'
import type { DocumentAnalysis } from '#domain/layout'

/** Texts that may stand for what is being typed. */
export interface CompletionOptions {
  options: readonly string[]
  /** What is typed of it so far, and where in the text that begins. */
  query: string
  start: number
  /** Put behind the accepted text, since something always follows there. */
  ending?: string
  /** What Enter does: take the entry, or only one that the writer went to with the arrows. */
  enterTakes: 'shown' | 'chosen'
}

const usualTransitions = ['CUT TO:', 'DISSOLVE TO:', 'FADE OUT.', 'FADE IN:']

const unique = (texts: Iterable<string>) => [...new Set(texts)]

/** Names in the cues of this paragraph's scene, but not in its own. */
function speakersNearby(id: Id, { paragraphs, idsByKind }: DocumentAnalysis): string[] {
  const scene = paragraphs.get(id)?.sceneId
  const cues = idsByKind['character'] ?? []
  const isInScene = (cue: Id | undefined) => cue !== undefined && paragraphs.get(cue)?.sceneId === scene
  // They stand together, so that not all of a long script's cues have to be looked at for every letter.
  let start = cues.indexOf(id)
  let end = start + 1
  while (isInScene(cues[start - 1])) start--
  while (isInScene(cues[end])) end++
  return cues
    .slice(Math.max(0, start), end)
    .flatMap((cue) => (cue === id ? [] : (paragraphs.get(cue)?.cue?.name ?? '')))
}

/** Who may speak next, the likeliest first: the one who is being answered, then this scene's others, then everyone. */
function speakers({ id }: Paragraph, analysis: DocumentAnalysis): string[] {
  const [last, ...before] = unique(speakersNearby(id, analysis).reverse())
  // Whoever spoke last is answered rather than heard again.
  const likely = [before[0], last, ...before.slice(1).sort()].filter((name) => name !== undefined)
  const own = analysis.paragraphs.get(id)?.cue?.name
  const known = Object.entries(analysis.characters).filter(([name, { cues }]) => cues > (name === own ? 1 : 0))
  return unique([...likely, ...known.map(([name]) => name).sort()])
}

/** What is written whole already stands first, and alone it needs no offer. */
const startingWith = (texts: readonly string[], typed: string) => {
  const query = typed.trim().toUpperCase()
  const found = unique(texts.map((text) => text.toUpperCase())).filter(
    (text) => text.trim() !== '' && text.startsWith(query),
  )
  const written = found.filter((text) => text.trim() === query)
  return written.length === found.length ? [] : unique([...written, ...found])
}

function forCue(paragraph: Paragraph, text: string, analysis: DocumentAnalysis, hidden: ReadonlySet<string>) {
  const names = speakers(paragraph, analysis).filter((name) => !hidden.has(name))
  const options = text === '' && names.length < 2 ? [] : startingWith(names, text)
  return { options, query: text, start: 0, enterTakes: 'shown' } as const
}

function forHeading(
  id: Id,
  text: string,
  { idsByKind, paragraphs }: DocumentAnalysis,
  times: () => readonly string[],
): CompletionOptions | undefined {
  const { stage, typed, location } = sceneHeadingStage(text)
  const start = stage === 'prefix' ? 0 : text.length - typed.trimStart().length
  const query = text.slice(start)
  if (stage === 'prefix')
    return text === '' ? undefined : { options: startingWith(scenePrefixes, text), query, start, enterTakes: 'shown' }
  const headings = (idsByKind['scene'] ?? []).flatMap((scene) =>
    scene === id ? [] : (paragraphs.get(scene)?.heading ?? []),
  )
  if (stage === 'location') {
    const places = unique(headings.map((heading) => heading.location.trim())).sort()
    return { options: startingWith(places, typed), query, start, ending: ' - ', enterTakes: 'chosen' }
  }
  const used = headings
    .filter((heading) => heading.location.trim() === location)
    .map(({ timeOfDay }) => timeOfDay.trim())
  return {
    options: startingWith([...used, ...times()], typed),
    query,
    start,
    enterTakes: query ? 'shown' : 'chosen',
  }
}

/** What is offered for the end of a paragraph's text, by what the paragraph is. */
export function completionOptions(
  paragraph: Paragraph,
  analysis: DocumentAnalysis,
  { hiddenNames, timesOfDay }: { hiddenNames: ReadonlySet<string>; timesOfDay: () => readonly string[] },
): CompletionOptions | undefined {
  const text = paragraphPlainText(paragraph)
  if (paragraph.kind === 'character') return forCue(paragraph, text, analysis, hiddenNames)
  if (paragraph.kind === 'scene') return forHeading(paragraph.id, text, analysis, timesOfDay)
  if (paragraph.kind !== 'transition' || text === '') return undefined
  const used = (analysis.idsByKind['transition'] ?? []).filter((id) => id !== paragraph.id)
  const texts = used.map((id) => analysis.paragraphs.get(id)?.lines.join('').trim() ?? '')
  return { options: startingWith([...usualTransitions, ...texts], text), query: text, start: 0, enterTakes: 'shown' }
}
