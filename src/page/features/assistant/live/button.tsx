import { useEffect } from 'react'
import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'
import { keptSession } from './kept-session'
import { OnlyBeat } from './only-beat'

/**
 * Whether the assistant goes through what one writes; a page that was loaded again goes on with it. What it has changed can
 * be looked at from here until that was done, also when its window was closed.
 */
export const LiveEditsButton = view(
  'assistant/live-edits-button',
  (_props, { subscribe, dispatch, translate, system }) => {
    const session = subscribe('live-ai-edit-session')
    const draftId = subscribe('current-draft-id')
    useEffect(() => {
      const kept = keptSession(system)
      if (!kept || kept.draftId !== draftId) return
      const { checks, beatId } = kept
      dispatch(event('start-ai-edits', { checks, beatId, isResumed: true }))
    }, [draftId])
    const accountId = subscribe('current-account')?.id
    const areUnseen = Object.values(subscribe('live-edits-made') ?? {}).some((edit) => edit?.accountId === accountId)
    const finish = translate('assistant.finish-live', 'Finish Live Edits')
    return session || areUnseen ? (
      <UiKitButton
        size="sm"
        variant="outline"
        icon="phosphor/magic-wand"
        label={
          session
            ? translate('assistant.editing-active', 'Editing Active')
            : translate('assistant.review-live', 'Review AI edits')
        }
        tooltip={
          session?.beatId
            ? {
                label: (
                  <>
                    {finish}
                    <OnlyBeat beatId={session.beatId} />
                  </>
                ),
              }
            : finish
        }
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
