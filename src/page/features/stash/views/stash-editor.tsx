/*
 * Shows the open stash item in a panel frame, with its title field and return button in the head
 * and its paragraphs below as editable script text. The item's id comes from the shared stash
 * state, and the paragraphs from the order stored under that id. Closing goes through
 * 'stash-item-open' with close set, whether somebody presses the button or the item has vanished.
 * Below the last paragraph a button fills the remaining height, so that a click in the empty space
 * puts the focus into this item's text.
 */
import { useEffect } from 'react'
import { childOrder } from '#domain/document'
import { event, view } from '#page/core'
import { ParagraphView } from '#page/editor'
import { UiKitButton } from '#page/kit'
import { PanelFrame, panelTextWidth, ScriptText } from '../../workspace'
import { StashTitleField } from './stash-title'

/** The open item's text, to be worked on like the script itself, and its way back. */
export const StashEditor = view('stash/stash-editor', (_props, context) => {
  const { subscribe, dispatch, translate, system } = context
  const { openItem: stashId, canReturn } = subscribe('stash-view-state') ?? {}
  // An id alone isn't enough: the state can still name an item whose paragraph is gone.
  const exists = stashId !== undefined && subscribe('paragraph-kind', stashId) !== undefined
  // Undo, or somebody else, can take the item away.
  useEffect(() => {
    // Runs after drawing and only when existence changes, so the state is tidied by an event and
    // not in the middle of a render.
    if (!exists) dispatch(event('stash-item-open', { close: true }))
  }, [exists])
  if (!exists) return null
  const close = () => {
    // Read before the closing is dispatched, so that it tells where the focus was while the item
    // was still open. Only somebody who was writing in the stash is sent back to the script.
    const isWrittenIn = system.db.ui.focusState?.place === 'stash'
    dispatch(event('stash-item-open', { close: true }))
    if (isWrittenIn) dispatch(event('return-to-writing-place'))
  }
  const orderPath = childOrder(stashId)
  const canEdit = subscribe('can-edit-topic?')
  return (
    <PanelFrame
      label={translate('stash.item', 'Stash')}
      onClose={close}
      head={
        <>
          <StashTitleField key={stashId} stashId={stashId} className="tw:h-7 tw:px-1" />
          {canEdit && (
            <UiKitButton
              variant="quiet"
              size="sm"
              icon="phosphor/arrow-u-up-left"
              disabled={!canReturn}
              tooltip={
                canReturn
                  ? translate('stash.return', 'Return stash to script')
                  : translate('stash.no-return', "Can't return stash to script. Previous point not found.")
              }
              event={event('stash-return', { stashId })}
            />
          )}
        </>
      }
    >
      <ScriptText width={panelTextWidth(context)} className="tw:flex tw:min-h-full tw:flex-col tw:pt-4 tw:phone:px-5">
        {(subscribe('order-ids', orderPath) ?? []).map((paragraphId) => (
          <ParagraphView key={paragraphId} paragraphId={paragraphId} orderPath={orderPath} readOnly={!canEdit} />
        ))}
        <button
          type="button"
          tabIndex={-1}
          aria-label={translate('stash.to-end', 'To the end of the text')}
          className="tw:min-h-24 tw:flex-1 tw:cursor-text tw:outline-none"
          onClick={() => dispatch(event('focus-paragraph', { orderPath }))}
        />
      </ScriptText>
    </PanelFrame>
  )
})
