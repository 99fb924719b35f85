/*
 * Draws a rich text by cutting it into runs and turning the attributes of each into classes and an
 * inline style. Fixed marks map to classes, while colours need a style because their values are
 * looked up by name.
 */
import type { CSSProperties, ReactNode } from 'react'
import { richTextRuns } from '#domain/document'
import type { Attributes, RichText } from '#domain/document/types'
import { cn } from '../class-names'
import { colorValue } from '../color/colors'

/**
 * Keys are attribute names. A link is merely underlined here and cannot be followed.
 */
const markClasses: Readonly<Record<string, string>> = {
  b: 'tw:font-bold',
  i: 'tw:italic',
  u: 'tw:underline',
  s: 'tw:line-through',
  'upper-case': 'tw:uppercase',
  link: 'tw:underline',
}

const marksToClass = (attrs: Attributes) =>
  cn(Object.entries(markClasses).map(([mark, name]) => (attrs[mark] ? name : undefined)))

function marksToStyle(attrs: Attributes): CSSProperties | undefined {
  const { highlight, 'text-color': color } = attrs
  // Without either colour the result is undefined rather than an empty object, which lets an
  // unmarked run do without a span.
  if (!highlight && !color) return undefined
  return {
    ...(color && { color: colorValue(color, 70) }),
    ...(highlight && {
      background: `color-mix(in srgb, ${colorValue(highlight, 20)} var(--highlight-strength), transparent)`,
    }),
  }
}

interface RichTextViewProps {
  text: RichText | undefined
  /** Stands there while there is no text. */
  placeholder?: ReactNode
  className?: string
}

/** A rich text with its marks, to read. */
export const RichTextView = ({ text, placeholder, className }: RichTextViewProps) => {
  // An empty string counts as no text too.
  if (!text?.text) return placeholder ? <span className="tw:text-faint-foreground">{placeholder}</span> : null
  return (
    <span className={className}>
      {richTextRuns(text).map((run, index) => {
        const name = marksToClass(run.attrs)
        const style = marksToStyle(run.attrs)
        // Runs with neither class nor style stay bare strings.
        return name || style ? (
          <span key={index} className={name || undefined} style={style}>
            {run.text}
          </span>
        ) : (
          run.text
        )
      })}
    </span>
  )
}
