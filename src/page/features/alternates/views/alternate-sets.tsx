import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { formatTime24, UiKitButton, UiSelect } from '#page/kit'

const kept = 'kept'

/** Whose wordings are shown: those that people keep, or what the assistant wrote in one sitting. */
export const AlternateSets = view<{ paragraphId: Id; isMarked: boolean }>(
  'alternates/alternate-sets',
  ({ paragraphId, isMarked }, { subscribe, dispatch, translate }) => {
    const { session, ids } = subscribe('shown-alternates', paragraphId)
    const sessions = subscribe('alternate-sessions', paragraphId)
    // One that has just begun has nothing to show yet.
    const isNew = session !== undefined && !sessions.some(({ key }) => key === session)
    const label = translate('alternates.ai-edit', 'AI edit')
    const options = [
      { value: kept, label: translate('alternates.alts', 'Alts') },
      ...sessions.map(({ key, since }) => ({ value: key, label: `${label}, ${formatTime24(since)}` })),
      ...(isNew ? [{ value: session, label }] : []),
    ]
    const canAsk = subscribe('ai-available?') && subscribe('can-edit-topic?')
    if (options.length === 1 && !canAsk) return null
    return (
      <div className="tw:flex tw:items-center tw:gap-1 tw:px-2 tw:pb-2 tw:font-ui">
        <UiSelect
          aria-label={translate('alternates.set', 'Shown alternates')}
          value={session ?? kept}
          options={options}
          onChange={(value) =>
            dispatch(event('show-alternate-set', { paragraphId, sessionKey: value === kept ? undefined : value }))
          }
        />
        <span className="tw:flex-1" />
        {session && (
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/plus-minus"
            pressed={isMarked}
            disabled={ids.length === 0}
            tooltip={
              isMarked
                ? translate('alternates.hide-changes', 'Hide Changes')
                : translate('alternates.mark-changes', 'Mark Changes')
            }
            event={event('toggle-ui-flag', { key: ['alternate-marks-hidden', paragraphId] })}
          />
        )}
        {canAsk && (
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/note-pencil"
            tooltip={translate('alternates.new-session', 'New AI edit session')}
            event={event('new-ai-edit-session', { paragraphId })}
          />
        )}
      </div>
    )
  },
)
