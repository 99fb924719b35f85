import { useEffect } from 'react'
import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'
import { keptSession } from './kept-session'

/**
 * Whether the assistant goes through what one writes; a page that was loaded again goes on with it. What it has changed can
 * be looked at from here until that was done, also when its window was closed.
 */
export const LiveEditsButton = view(
  'assistant/live-edits-button',
  (_props, { subscribe, dispatch, translate, system }) => {
    const isOn = subscribe('live-ai-edit-session') !== undefined
    const draftId = subscribe('current-draft-id')
    useEffect(() => {
      const kept = keptSession(system)
      if (kept && kept.draftId === draftId) dispatch(event('start-ai-edits', { checks: kept.checks, isResumed: true }))
    }, [draftId])
    const accountId = subscribe('current-account')?.id
    const areUnseen = Object.values(subscribe('live-edits-made') ?? {}).some((edit) => edit?.accountId === accountId)
    return isOn || areUnseen ? (
      <UiKitButton
        size="sm"
        variant="outline"
        icon="phosphor/magic-wand"
        label={
          isOn
            ? translate('assistant.editing-active', 'Editing Active')
            : translate('assistant.review-live', 'Review AI Edits')
        }
        tooltip={translate('assistant.finish-live', 'Finish Live Edits')}
        onClick={({ shiftKey }) => dispatch(event('finish-live-ai-edits', { finish: shiftKey }))}
      />
    ) : (
      <UiKitButton
        size="sm"
        variant="quiet"
        icon="phosphor/magic-wand"
        tooltip={translate('assistant.start-live', 'Start Live Editor')}
        event={event('choose-ai-edit', { mode: 'live' })}
      />
    )
  },
)
