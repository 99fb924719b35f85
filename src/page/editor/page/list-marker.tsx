import type { ReactNode } from 'react'
import type { OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { UiCheckbox } from '#page/kit'

interface ListMarkerProps {
  paragraphId: Id
  orderPath: OrderPath
  readOnly?: boolean
  /** Its text is set in from the right. */
  isMirrored?: boolean
}

const CheckMark = view<ListMarkerProps>(
  'editor/check-mark',
  ({ paragraphId, orderPath, readOnly }, { subscribe, translate }) => {
    const { checked } = subscribe('paragraph-by-id', paragraphId) ?? {}
    return (
      <UiCheckbox
        aria-label={translate('editor.done', 'Done')}
        checked={checked === true}
        readOnly={readOnly === true}
        event={event('set-fields', {
          id: paragraphId,
          parentOrder: orderPath,
          old: { checked },
          new: { checked: !checked || undefined },
        })}
      />
    )
  },
)

/** From where an item's text begins to the far end of what stands in front of it, and how wide that is. */
const [reach, width] = [3, 2.2]

interface ListSignProps extends Pick<ListMarkerProps, 'isMirrored'> {
  kind: string | undefined
  /** Where the item's text begins. */
  indent?: number
  number?: number
  isTicked: boolean
  box: ReactNode
}

/** What stands in front of a list's item: a dot, its number, or a box to tick. */
export const ListSign = ({ kind, indent = 0, number = 1, isTicked, isMirrored, box }: ListSignProps) => (
  <span
    className={isTicked ? 'list-marker no-sel ticked' : 'list-marker no-sel'}
    dir={isMirrored ? 'rtl' : undefined}
    style={{
      left: isMirrored
        ? `calc(var(--page-text) - ${indent - reach + width} * var(--cell))`
        : `calc(${indent - reach} * var(--cell))`,
    }}
  >
    {kind === 'list-check' ? box : kind === 'list-numbered' ? `${number}.` : '•'}
  </span>
)

export const ListMarker = view<ListMarkerProps>('editor/list-marker', (props, { subscribe }) => {
  const { paragraphId, orderPath } = props
  const kind = subscribe('paragraph-kind', paragraphId)
  return (
    <ListSign
      kind={kind}
      indent={subscribe('paragraph-format', paragraphId).indent}
      number={kind === 'list-numbered' ? subscribe('list-number', paragraphId, orderPath) : undefined}
      isMirrored={props.isMirrored}
      isTicked={kind === 'list-check' && subscribe('paragraph-by-id', paragraphId)?.checked === true}
      box={<CheckMark {...props} />}
    />
  )
})
