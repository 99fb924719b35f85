import type { ReactNode } from 'react'
import { formatPageLength } from '#domain/layout'
import { cn } from '../class-names'

/** Several messages under each other. */
export const MessageList = ({ messages, id }: { messages: readonly ReactNode[]; id?: string }) => (
  <ul id={id} className="tw:ml-4 tw:flex tw:list-disc tw:flex-col tw:gap-1">
    {messages.map((message, index) => (
      <li key={index}>{message}</li>
    ))}
  </ul>
)

interface PageLengthCellProps {
  /** Lines, or the text of a length. */
  length: number | string | undefined
  /** Fractions in plain characters: 3/8 instead of ⅜. */
  ascii?: boolean
}

/** A length in pages: whole ones and eighths, each in a column of its own. */
export const PageLengthCell = ({ length, ascii = false }: PageLengthCellProps) => {
  const text = typeof length === 'number' ? formatPageLength(length, { ascii }) : length
  if (!text) return null
  const [pages, eighths] = text.split(' ')
  return (
    <span className="tw:inline-flex tw:text-xs tw:whitespace-nowrap tw:text-faint-foreground tw:tabular-nums">
      {/* Something invisible gives an empty column its baseline. */}
      <span className="tw:min-w-3.5 tw:text-right">{pages || '\u200b'}</span>
      <span className={cn('tw:ml-0.5', text.includes('/') ? 'tw:min-w-5' : 'tw:min-w-3.25')}>{eighths}</span>
    </span>
  )
}
