import { mainOrder, type OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import { view } from '#page/core'
import { cn } from '#page/kit'
import { paragraphPointerHandlers } from '../caret/pointer'
import { textElementId } from '../caret/text-dom'
import type { TextKeys } from '../keys/rich-input-keys'
import { ParagraphField } from './paragraph-field'
import { RemoteCarets } from './remote-carets'

export interface FieldContainerProps {
  paragraphId: Id
  orderPath?: OrderPath
  field?: string
  placeholder?: string
  /** What it is called for those who don't see it, where the placeholder says something else. */
  label?: string
  readOnly?: boolean
  /** What keys do in a text that stands for itself. Without any they do what they do on the sheet, to its paragraphs. */
  keys: TextKeys | undefined
  className?: string
}

/** A paragraph's field away from the sheet, in a note or on a card: its lines end where the box does. */
const FieldContainer = view<FieldContainerProps & { multiLine: boolean }>(
  'editor/field-container',
  (props, context) => {
    const {
      paragraphId,
      orderPath = mainOrder,
      field = 'content',
      placeholder,
      label = placeholder,
      readOnly = false,
      keys,
      multiLine,
    } = props
    const isEmpty = !context.subscribe('paragraph-text', paragraphId, field)?.text
    return (
      <div
        id={textElementId(paragraphId, field)}
        className={cn('paragraph paragraph-text rich-input', props.className)}
        {...(!readOnly && paragraphPointerHandlers(context, { paragraphId, orderPath }))}
        // The menu of the script's paragraphs is for them; a card has its own.
        {...(keys && { onContextMenu: undefined })}
      >
        <ParagraphField
          {...{ paragraphId, orderPath, field, readOnly, keys, label }}
          free={multiLine ? 'lines' : 'line'}
        />
        <RemoteCarets paragraphId={paragraphId} field={field} />
        {isEmpty && placeholder && <span className="line-hint no-sel">{placeholder}</span>}
      </div>
    )
  },
)

export const InlineFieldContainer = (props: FieldContainerProps) => <FieldContainer {...props} multiLine={false} />
export const BlockFieldContainer = (props: FieldContainerProps) => <FieldContainer {...props} multiLine />
