import type { ReactNode } from 'react'

/** '2 Categories', '1 Category', 'No Backlinks'. */
export const countedNoun = (noun: string, count = 0, zeroText: string | number = 0): string => {
  const plural = noun.endsWith('y') ? `${noun.slice(0, -1)}ies` : `${noun}s`
  return `${count || zeroText} ${count === 1 ? noun : plural}`
}

/** Several messages under each other. */
export const MessageList = ({ messages, id }: { messages: readonly ReactNode[]; id?: string }) => (
  <ul id={id} className="tw:ml-4 tw:flex tw:list-disc tw:flex-col tw:gap-1">
    {messages.map((message, index) => (
      <li key={index}>{message}</li>
    ))}
  </ul>
)

/** A length such as '2 3/8': whole pages and eighths, each in a column of its own. */
export const PageLengthCell = ({ length }: { length: string | undefined }) => {
  if (!length) return null
  const [pages, eighths] = length.split(' ')
  return (
    <span className="tw:inline-flex tw:text-xs tw:whitespace-nowrap tw:text-faint-foreground tw:tabular-nums">
      <span className="tw:min-w-3.5 tw:text-right">{pages}</span>
      <span className="tw:ml-1 tw:min-w-5">{eighths}</span>
    </span>
  )
}
