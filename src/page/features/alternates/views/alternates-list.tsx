import type { KeyboardEvent } from 'react'
import type { Id } from '#domain/ids'
import { event, type System, view } from '#page/core'
import { ParagraphView } from '#page/editor'
import { UiKitButton } from '#page/kit'
import { alternatesOrder } from '../events'

/**
 * An alternate is one paragraph and stays one: keys that would part it, or join it with the next, do nothing.
 */
function keepWhole({ db }: System, event: KeyboardEvent): void {
  const focus = db.ui.focusState
  const text = focus && db.document?.paragraphs[focus.paragraphId]?.content?.text
  const atEdge = (offset: number) => focus?.length === 0 && focus.offset === offset
  const parts =
    event.key === 'Enter' ||
    (event.key === 'Backspace' && atEdge(0)) ||
    (event.key === 'Delete' && atEdge(text?.length ?? 0))
  if (parts) event.preventDefault()
  if (parts || event.key === 'Tab') event.stopPropagation()
}

interface AlternateProps {
  paragraphId: Id
  alternateId: Id
  canEdit: boolean
}

const Alternate = view<AlternateProps>('alternates/alternate', (props, { translate, system }) => {
  const { paragraphId, alternateId, canEdit } = props
  return (
    <article className="tw:relative tw:pb-5" onKeyDownCapture={(event) => keepWhole(system, event)}>
      {canEdit && (
        <div className="tw:flex tw:justify-end tw:gap-1 tw:px-2 tw:font-ui">
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/arrows-left-right"
            tooltip={translate('alternates.switch', 'Switch into document')}
            event={event('alternate-switch', { paragraphId, alternateId })}
          />
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/trash"
            tooltip={translate('alternates.remove', 'Remove')}
            event={event('remove-alternate', { paragraphId, alternateId })}
          />
        </div>
      )}
      <ParagraphView paragraphId={alternateId} orderPath={alternatesOrder(paragraphId)} readOnly={!canEdit} />
    </article>
  )
})

/** The other wordings of a paragraph, to be written on and to be put into the script. */
export const AlternatesList = view<{ paragraphId: Id }>('alternates/alternates-list', (props, context) => {
  const { paragraphId } = props
  const { subscribe, translate, dispatch } = context
  const alternates = subscribe('paragraph-alternates', paragraphId) ?? []
  const canEdit = subscribe('can-edit-topic?')
  const add = (
    <UiKitButton
      variant={alternates.length ? 'quiet' : 'outline'}
      icon="phosphor/plus"
      label={translate('alternates.add', 'Add Alt')}
      // With a wording given it is the last one.
      onClick={() =>
        dispatch(
          event('alternate-create', { paragraphId, content: subscribe('paragraph-text', paragraphId), focusNew: true }),
        )
      }
    />
  )
  return (
    <div id="alts-container" className="tw:py-3">
      {alternates.length === 0 && (
        <p className="tw:px-2 tw:pb-3 tw:font-ui tw:text-sm tw:text-muted-foreground">
          {translate('alternates.none', 'This paragraph has no alts.')}
        </p>
      )}
      {alternates.map((alternateId) => (
        <Alternate key={alternateId} {...{ paragraphId, alternateId, canEdit }} />
      ))}
      {canEdit && <div className="tw:px-2 tw:font-ui">{add}</div>}
    </div>
  )
})
