import type { ReactNode } from 'react'
import type { OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { UiCheckbox } from '#page/kit'

interface ListMarkerProps {
  paragraphId: Id
  orderPath: OrderPath
  readOnly?: boolean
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

interface ListSignProps {
  kind: string | undefined
  /** Where the item's text begins. */
  indent?: number
  number?: number
  isTicked: boolean
  box: ReactNode
}

/** What stands in front of a list's item: a dot, its number, or a box to tick. */
export const ListSign = ({ kind, indent = 0, number = 1, isTicked, box }: ListSignProps) => (
  <span
    className={isTicked ? 'list-marker no-sel ticked' : 'list-marker no-sel'}
    style={{ left: `calc(${indent - 3} * var(--cell))` }}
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
      isTicked={kind === 'list-check' && subscribe('paragraph-by-id', paragraphId)?.checked === true}
      box={<CheckMark {...props} />}
    />
  )
})
