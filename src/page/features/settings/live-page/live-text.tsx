/*
 * Draws paragraphs with the lines that the layout works out for paper. `LiveText` asks for the
 * format of each paragraph and draws it as one block, or hands it to `Columns` if it is dual or in
 * two columns. Measures reach the styles as custom properties such as `--margin`.
 */
import type { DocumentFormat, Paragraph, RichText } from '#domain/document'
import { emptyRichText } from '#domain/document'
import { columnLines, elementFormatOf, lines, paperWords } from '#domain/layout'
import { view } from '#page/core'
import { StaticText, textStyle } from '#page/editor'
import { cn } from '#page/kit'

interface LiveTextProps {
  paragraphs: readonly Paragraph[]
  /** As on paper, however wide the window is. */
  format: DocumentFormat
  /** The element in question; all others are pale. */
  kind?: string
}

const Column = ({ cue, text, wrapped }: { cue?: RichText; text?: RichText; wrapped: readonly string[] }) => (
  <div className="text-column">
    {cue && (
      <div className="dual-cue upper-case-true">
        <StaticText content={cue} />
      </div>
    )}
    <StaticText content={text ?? emptyRichText} lines={wrapped} />
  </div>
)

const Columns = ({ paragraph }: { paragraph: Paragraph }) => {
  const { kind, content, character, rightContent, rightCharacter } = paragraph
  const { left, right } = columnLines(paragraph)
  // Only a dual has cues. A missing name still becomes an empty cue, so both sides keep that box;
  // plain columns pass none and `Column` leaves it out.
  const isDual = kind === 'dual'
  return (
    <div className="text-columns">
      <Column {...(isDual && { cue: character ?? emptyRichText })} text={content} wrapped={left.text} />
      <Column {...(isDual && { cue: rightCharacter ?? emptyRichText })} text={rightContent} wrapped={right.text} />
    </div>
  )
}

/** Some of the script as the format lays it out now. It can't be written in. */
export const LiveText = view<LiveTextProps>('settings/live-text', (props, { subscribe }) => {
  const { paragraphs, format, kind } = props
  const analysis = subscribe('analysis')
  return (
    <div className="live-text" style={{ ['--margin' as string]: format.page.marginLeft }}>
      {paragraphs.map((paragraph, index) => {
        // A `spaceBefore` of 1.5 becomes a margin of one and a half `--line`. The first paragraph
        // gets 0 whatever its format says.
        const own = elementFormatOf(paragraph, format)
        // Needs both the element's `autoContd` and the analysis. Without an analysis, or for an id
        // it doesn't hold, the mark is left out.
        const takesUpAgain = own.autoContd && analysis?.paragraphs.get(paragraph.id)?.continuing
        return (
          <div
            key={paragraph.id}
            className={cn(
              takesUpAgain && 'taken-up-again',
              kind !== undefined && kind !== paragraph.kind && 'tw:text-faint-foreground',
            )}
            style={{
              marginTop: index === 0 ? 0 : `calc(${own.spaceBefore ?? 0} * var(--line))`,
              ['--contd' as string]: `" ${paperWords.contd}"`,
            }}
          >
            {paragraph.kind === 'dual' || own.twoColumn ? (
              <Columns paragraph={paragraph} />
            ) : (
              <div style={textStyle(own)}>
                <StaticText content={paragraph.content ?? emptyRichText} lines={lines(paragraph, format)} />
              </div>
            )}
          </div>
        )
      })}
    </div>
  )
})
