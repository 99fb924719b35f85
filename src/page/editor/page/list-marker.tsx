import type { OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { UiCheckbox } from '#page/kit'

interface ListMarkerProps {
  paragraphId: Id
  orderPath: OrderPath
  readOnly?: boolean | undefined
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

/** What stands in front of a list's item: a dot, its number, or a box to tick. */
export const ListMarker = view<ListMarkerProps>('editor/list-marker', (props, { subscribe }) => {
  const { paragraphId } = props
  const kind = subscribe('paragraph-kind', paragraphId)
  const { indent = 0 } = subscribe('paragraph-format', paragraphId)
  const isTicked = kind === 'list-check' && subscribe('paragraph-by-id', paragraphId)?.checked === true
  return (
    <span
      className={isTicked ? 'list-marker no-sel ticked' : 'list-marker no-sel'}
      style={{ left: `calc(${indent - 3} * var(--cell))` }}
    >
      {kind === 'list-check' ? (
        <CheckMark {...props} />
      ) : kind === 'list-numbered' ? (
        `${subscribe('paragraph-analysis', paragraphId)?.listNumber ?? 1}.`
      ) : (
        '•'
      )}
    </span>
  )
})
