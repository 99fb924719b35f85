import type { Paragraph } from '#domain/document'
import { textToParagraphs } from '#domain/exchange'
import { RichTextView } from '#page/kit'

const heading = /^heading/

const Line = ({ kind, content, listLevel = 0 }: Paragraph) => {
  const words = <RichTextView text={content} />
  if (heading.test(kind)) return <h4 className="tw:font-semibold">{words}</h4>
  if (kind !== 'list' && kind !== 'list-numbered') return <p>{words}</p>
  return (
    <li
      className={kind === 'list' ? 'tw:list-disc' : 'tw:list-decimal'}
      style={{ marginInlineStart: `${1.25 * (listLevel + 1)}rem` }}
    >
      {words}
    </li>
  )
}

/** Models write with the signs of Markdown. Of what they write only the words are shown: no picture, no link that opens. */
export const Answer = ({ text }: { text: string }) => (
  <div className="tw:grid tw:gap-2 tw:text-sm tw:wrap-anywhere tw:whitespace-pre-wrap tw:select-text">
    {textToParagraphs(text, { defaultKind: 'general' })
      .filter(({ kind, content }) => kind !== 'image' && content?.text.trim())
      .map((paragraph, index) => (
        <Line key={index} {...paragraph} />
      ))}
  </div>
)
