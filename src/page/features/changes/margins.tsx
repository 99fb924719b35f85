/*
 * Draws the signs in the left margin: a bar beside new or moved paragraphs, and stars with
 * writers' initials beside changed lines. Both start from the paragraph's mark and draw nothing
 * without one. For the stars, the text is first broken into lines with their heights, then the
 * marked text decides which lines get a star, and last the writers of each line are found. Lines,
 * stars and writers share one index, so the three lists must stay in step.
 */
import { emptyRichText, hasColumns, mapTexts, type Paragraph, textsOf } from '#domain/document'
import type { Id } from '#domain/ids'
import { revisionMarks } from '#domain/layout'
import { type ViewContext, view } from '#page/core'
import { fieldLines, type ParagraphPartProps, pageGapLines } from '#page/editor'
import { accountInitials, cn } from '#page/kit'
import { ownedChanges } from './marks'
import type { ParagraphMark } from './types'
import './changes.css'

/** Beside the text of a paragraph that is new, or came from elsewhere. */
export const ChangeBar = view<ParagraphPartProps>('changes/change-bar', ({ paragraphId }, { subscribe }) => {
  const mark = subscribe('paragraph-mark', paragraphId)
  if (!mark?.ins && !mark?.moved) return null
  return (
    <i
      className={cn(
        'change-bar',
        mark.ins ? 'change-bar-new' : 'change-bar-moved',
        subscribe('change-color', mark),
        subscribe('current-change?', paragraphId) && 'current-change',
      )}
    />
  )
})

/** The lines of a paragraph's text, with the room that page breaks take between them. */
function linePlaces({ subscribe }: ViewContext, paragraph: Paragraph): { lines: readonly string[]; tops: number[] } {
  // Columns take their lines from the paragraph analysis, one row each and with no room for page
  // breaks. Before an analysis exists there are no lines.
  if (hasColumns(paragraph)) {
    const { lines = [] } = subscribe('paragraph-analysis', paragraph.id) ?? {}
    return { lines, tops: lines.map((_, index) => index) }
  }
  const { lines, rows, pageBreaks } = fieldLines(subscribe, paragraph, 'content', paragraph.content ?? emptyRichText)
  const condensed = subscribe('condensed-pages?')
  // A break at offset 0 lies before the first line and puts no room between lines, so it is left
  // out.
  const inner = pageBreaks.filter(({ splitOffset }) => splitOffset > 0)
  let start = 0
  const tops = lines.map((line, index) => {
    const gaps = inner.filter(({ splitOffset }) => splitOffset < start)
    start += line.length
    return (rows?.[index] ?? index) + gaps.reduce((sum, pageBreak) => sum + pageGapLines(pageBreak, condensed), 0)
  })
  return { lines, tops }
}

/**
 * An unknown owner gives an empty string, so a line can have a star with no name.
 */
const initialsOf = ({ subscribe }: ViewContext, owner: Id | undefined) =>
  owner === undefined ? '' : accountInitials(subscribe('account-by-id', owner) ?? {})

/** Whose changes stand in each line, by their initials. */
function lineWriters(context: ViewContext, mark: ParagraphMark, lines: readonly string[], marked: Paragraph): string[] {
  const changes = textsOf(marked).flatMap((text) => ownedChanges(text, mark))
  const areColumns = hasColumns(marked)
  let end = 0
  return lines.map((line) => {
    const start = end
    end += line.length
    // Offsets are half-open: with lines of 20 and 15 characters, a change from 18 to 22 touches
    // both, while one that ends at 20 stays in the first. In columns offsets say nothing about
    // rows, so each change counts for each line.
    const here = changes
      .filter((change) => areColumns || (change.start < end && change.end > start))
      .map(({ owner }) => owner)
    // A line without a change of its own falls back to the owner of the whole paragraph. The set
    // names a writer once, however many changes stand there.
    const owners = new Set(here.length > 0 ? here : [mark.owner])
    return [...owners].map((owner) => initialsOf(context, owner)).join(' ')
  })
}

/** A star beside every line that changed; a tilde where a paragraph moved; whose it is, where that changes. */
export const RevisionStars = view<ParagraphPartProps>('changes/revision-stars', ({ paragraphId }, context) => {
  const { subscribe } = context
  const mark = subscribe('paragraph-mark', paragraphId)
  if (!mark || !subscribe('stars-shown?')) return null
  const paragraph = subscribe('paragraph-by-id', paragraphId)
  if (!paragraph) return null
  const { lines, tops } = linePlaces(context, paragraph)
  const marked = mapTexts(paragraph, (text, field) => subscribe('marked-text', paragraphId, field) ?? text)
  const stars = revisionMarks({ ...marked, ...mark } as never, lines, { star: '*' })
  // Set before `first` is worked out, so that the tilde counts as a mark and can carry a name. It
  // appears only if no line has a star.
  if (mark.moved && !mark.ins && stars.every((star) => !star)) stars[0] = '~'
  const writers = lineWriters(context, mark, lines, marked)
  const first = stars.findIndex(Boolean)
  const isNews = (line: number) => {
    if (line > first) return writers[line] !== writers[stars.slice(0, line).findLastIndex(Boolean)]
    return subscribe('names-writer?', paragraphId) || writers[line] !== initialsOf(context, mark.owner)
  }
  return stars.map(
    (star, line) =>
      star && (
        <span key={line} className="revision-star" style={{ top: `calc(${tops[line]} * var(--line))` }}>
          {star}
          {isNews(line) && <b>{writers[line]}</b>}
        </span>
      ),
  )
})
