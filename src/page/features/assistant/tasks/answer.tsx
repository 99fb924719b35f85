import type { Paragraph } from '#domain/document'
import { textToParagraphs } from '#domain/exchange'
import { listNumbers } from '#domain/layout'
import { RichTextView } from '#page/kit'

const heading = /^heading/

const Line = ({ kind, content, listLevel = 0, number }: Paragraph & { number?: number }) => {
  const words = <RichTextView text={content} />
  if (heading.test(kind)) return <h4 className="tw:font-semibold">{words}</h4>
  if (kind !== 'list' && kind !== 'list-numbered') return <p>{words}</p>
  return (
    <li
      value={number}
      className={kind === 'list' ? 'tw:list-disc' : 'tw:list-decimal'}
      style={{ marginInlineStart: `${1.25 * (listLevel + 1)}rem` }}
    >
      {words}
    </li>
  )
}

/** What stands before the items of the lists in an answer: they are explained one by one, which ends no list. */
const numbersIn = (text: string): number[] =>
  Array.from(text.matchAll(/^[ \t]*(\d+)[.)]\s/gm), ([, digits]) => Number(digits)).filter(
    (number, index, all) => number === 1 || all.indexOf(number - 1) < index,
  )

/** Models write with the signs of Markdown. Of what they write only the words are shown: no picture, no link that opens. */
export const Answer = ({ text }: { text: string }) => {
  const paragraphs = textToParagraphs(text, { defaultKind: 'general' })
  const written = numbersIn(text)
  const counted = new Map(
    Array.from(listNumbers(paragraphs), ([id, number], index) => [id, Math.max(number, written[index] ?? 1)]),
  )
  return (
    <div className="tw:grid tw:gap-2 tw:text-sm tw:wrap-anywhere tw:whitespace-pre-wrap tw:select-text">
      {paragraphs
        .filter(({ kind, content }) => kind !== 'image' && content?.text.trim())
        .map((paragraph, index) => (
          <Line key={index} {...paragraph} number={counted.get(paragraph.id)} />
        ))}
    </div>
  )
}
