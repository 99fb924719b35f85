/*
 * Draws the footnotes that stand on one page, or the part of each that falls there. placeNotes
 * gives the height of the whole block and a top for each note, matched by index; Note then cuts
 * its own lines out of the full content.
 */
import { subRichText } from '#domain/document'
import { footnoteFormat, footnoteRule, type PageNote, placeNotes, runsFromTheRight } from '#domain/layout'
import { view } from '#page/core'
import { cn } from '#page/kit'
import { StaticText } from './static-text'
import { mirroredStyle, textStyle } from './text-style'

const linesHigh = (count: number) => `calc(${count} * var(--line))`

const Note = view<{ note: PageNote; top: number }>('editor/note', ({ note: { id, content, lines, from, to }, top }) => {
  // Turns a line index into an offset in the text, which works because the lines together hold the
  // whole text. Lines of 10, 8 and 12 characters with from 1 and to 3 give start 10 and length 20;
  // the line at to is left out.
  const lengthTo = (end: number) => lines.slice(0, end).reduce((length, line) => length + line.length, 0)
  const start = lengthTo(from)
  const isMirrored = runsFromTheRight(content.text)
  return (
    <div className={cn('page-note', isMirrored && 'from-the-right')} style={{ top: linesHigh(top) }}>
      {from === 0 && <span className="footnote" data-target={id} />}
      <div style={isMirrored ? mirroredStyle(footnoteFormat) : textStyle(footnoteFormat)}>
        <StaticText
          content={subRichText(content, start, lengthTo(to) - start)}
          lines={lines.slice(from, to)}
          areMeasured
        />
      </div>
    </div>
  )
})

/** The footnotes at the foot of a page, below a short line. Their place is in the text's own box. */
export const PageNotes = view<{ page: number }>('editor/page-notes', ({ page }, { subscribe }) => {
  const notes = subscribe('page-notes', page)
  if (!notes) return null
  const { height, tops } = placeNotes(notes)
  return (
    <div className="page-notes" style={{ height: linesHigh(height) }}>
      <span
        className="page-notes-rule"
        style={{ top: linesHigh(footnoteRule.top), width: `calc(${footnoteRule.width} * var(--cell))` }}
      />
      {notes.map((note, index) => (
        <Note key={note.id} note={note} top={tops[index]!} />
      ))}
    </div>
  )
})
