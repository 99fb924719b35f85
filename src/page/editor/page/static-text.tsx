/*
 * Draws a rich text as plain React elements by cutting it wherever something begins, ends or
 * stands between letters. Line breaks, page gaps, deletions and signs are first gathered in one
 * map by text offset. The offsets of that map and the edges of the decorations then become one
 * sorted list of places. A single walk through the runs uses up that list, so runs and places must
 * both be in text order. Each piece gets its decorations first and the elements of its marks
 * around them.
 */
import { createElement, Fragment, type HTMLAttributes, type ReactNode } from 'react'
import type { Attributes, Edition, RichText } from '#domain/document'
import { richTextRuns } from '#domain/document'
import type { PageBreak } from '#domain/layout'
import { useViewContext } from '#page/core'
import { type TextDecoration, wrongWord } from '../fields/decorations-plugin'
import { type Deletion, deletedLines } from '../fields/deletions'
import { blanksAtEnds, forcedBreaks } from '../fields/forced-breaks'
import { innerBreaks } from '../fields/layout-plugin'
import { type MarkElement, markElements, markKeys, objectElement, objectKeyOf } from '../fields/marks'
import { unusualLetters } from '../fields/unusual-letters'

const elementFor = ({ tag, className, style, attributes }: MarkElement, children: ReactNode) =>
  createElement(tag, { className, style, ...attributes }, children)

/** One run of text in the elements of its marks: the same ones that a field has. */
function run(text: string, attrs: Attributes, decorations: readonly TextDecoration[], edition: Edition): ReactNode {
  // A run that carries an object is drawn as that object alone. Its text isn't shown, but the walk
  // in StaticText still counts its length, so later offsets hold.
  const key = objectKeyOf(attrs)
  if (key) {
    const object = objectElement(key, attrs[key])
    return elementFor(object, object.inner && createElement(object.inner))
  }
  const tag = decorations.find((decoration) => decoration.tag)?.tag ?? 'span'
  const className = decorations.map((decoration) => decoration.className).join(' ')
  // Going from the right makes the first of markKeys the outermost element and the last the
  // innermost, around the decorated text.
  return markKeys.reduceRight<ReactNode>(
    (children, key) => (attrs[key] ? elementFor(markElements[key](attrs[key], edition), children) : children),
    className
      ? createElement(tag, { className, ...(decorations.some(({ ofWord }) => ofWord) && wrongWord) }, text)
      : text,
  )
}

/**
 * The end is exclusive: a decoration from 2 to 5 covers offsets 2, 3 and 4. Asking at the start of
 * a piece is enough, since pieces are cut at each edge.
 */
const decorationsAt = (decorations: readonly TextDecoration[], offset: number) =>
  decorations.filter(({ start, end }) => start <= offset && offset < end)

const Deleted = ({ deletion }: { deletion: Deletion }) => (
  <del className={`${deletion.className} no-sel`}>
    {deletedLines(deletion).map((line, index) => (
      <Fragment key={index}>
        {index > 0 && <br />}
        {line}
      </Fragment>
    ))}
  </del>
)

interface StaticTextProps {
  content: RichText
  lines?: readonly string[]
  areMeasured?: boolean
  areAligned?: boolean
  pageBreaks?: readonly PageBreak[]
  breaks?: readonly number[]
  deletions?: readonly Deletion[]
  decorations?: readonly TextDecoration[]
  /** They stand between two letters, and take no part in the text. */
  signs?: readonly { offset: number; sign: ReactNode }[]
  pageGap?: (pageBreak: PageBreak) => ReactNode
  /** What the text is, for those who don't see where it stands. */
  spoken?: HTMLAttributes<HTMLElement>
}

/** A field's text without an editor. It looks the same to the pixel, so that nobody sees one take the other's place. */
export function StaticText(props: StaticTextProps) {
  const { appId } = useViewContext()
  const { content, lines = [], areMeasured, areAligned, pageBreaks = [], pageGap, deletions = [], signs = [] } = props
  const { breaks = forcedBreaks(lines, areMeasured || areAligned) } = props
  if (content.text === '' && deletions.length === 0 && signs.length === 0)
    return (
      <div className="field-text" dir="auto">
        <br />
      </div>
    )
  const between = new Map<number, ReactNode>(breaks.map((offset) => [offset, <br key={offset} />]))
  // A page gap takes the place of a line break at the same offset.
  for (const pageBreak of innerBreaks(pageBreaks)) between.set(pageBreak.splitOffset + 1, pageGap?.(pageBreak))
  const drawn = deletions.map((deletion) => ({ offset: deletion.offset, sign: <Deleted deletion={deletion} /> }))
  // Each round puts its sign before what the offset already holds, so signs come first, then
  // deletions, then the break or page gap.
  for (const { offset, sign } of [...drawn, ...signs])
    between.set(
      offset,
      <Fragment key={offset}>
        {sign}
        {between.get(offset)}
      </Fragment>,
    )

  const decorations = [
    ...(props.decorations ?? []),
    ...unusualLetters(lines),
    ...(areAligned ? blanksAtEnds(lines) : []),
  ]
  const edges = decorations.flatMap(({ start, end }) => [start, end])
  // The set matters: an offset listed twice would have its content drawn twice. The sort needs its
  // comparison, as the default one would put 10 before 9.
  const places = [...new Set([...between.keys(), ...edges])].sort((a, b) => a - b)
  const pieces: ReactNode[] = []
  let offset = 0
  for (const { text, attrs } of richTextRuns(content)) {
    let rest = text
    while (rest !== '') {
      const place = places[0]
      // With hello and a break at 2, he is drawn, then offset 2 meets the place and the break
      // follows, then llo. A place that is only an edge adds nothing visible.
      if (place === offset) {
        pieces.push(between.get(place))
        places.shift()
        continue
      }
      const piece = rest.slice(0, place === undefined ? undefined : place - offset)
      pieces.push(
        <Fragment key={`text ${offset}`}>{run(piece, attrs, decorationsAt(decorations, offset), appId)}</Fragment>,
      )
      rest = rest.slice(piece.length)
      offset += piece.length
    }
  }
  // The walk stops once the letters run out, so what stands behind the last one is added here.
  return (
    <div className="field-text" dir="auto" {...props.spoken}>
      {pieces}
      {between.get(offset)}
      {content.text.endsWith('\n') && <br />}
    </div>
  )
}
