import { effectiveFormat, emptyRichText, type Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import { isTypeface, layOutParagraph, runsFromTheRight } from '#domain/layout'
import { view } from '#page/core'
import { StaticText } from './static-text'
import { firstLine, kindClass, mirroredStyle, textStyle } from './text-style'

const Deleted = view<{ paragraph: Paragraph; className: string }>(
  'editor/deleted',
  ({ paragraph, className }, { subscribe }) => {
    const format = subscribe('document-format')
    const own = effectiveFormat(paragraph, format.elements[paragraph.kind])
    const { lines, spaceBefore } = layOutParagraph(paragraph, format)
    const { content = emptyRichText } = paragraph
    return (
      <div
        className={`deleted-paragraph ${kindClass(paragraph.kind)}`}
        style={{ paddingTop: `calc(${spaceBefore} * var(--line))` }}
      >
        <div className="paragraph-row" style={firstLine(own)}>
          <div className="paragraph-text" style={runsFromTheRight(content.text) ? mirroredStyle(own) : textStyle(own)}>
            <StaticText
              content={content}
              lines={lines}
              areMeasured={isTypeface(format.typeface)}
              decorations={[{ start: 0, end: content.text.length, tag: 'del', className }]}
            />
          </div>
        </div>
      </div>
    )
  },
)

/** What stood behind a paragraph and was deleted, as long as somebody wants to see it. */
export const DeletedParagraphs = view<{ behind: Id }>('editor/deleted-paragraphs', ({ behind }, { subscribe }) =>
  subscribe('deleted-behind', behind).map((paragraph) => (
    <Deleted key={paragraph.id} paragraph={paragraph} className={subscribe('deletion-class', behind)} />
  )),
)
