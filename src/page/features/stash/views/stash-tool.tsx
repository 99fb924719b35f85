import { event, type Subscribe, view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** What lies in the stash or in a note can't be put away once more. */
export const canStash = (subscribe: Subscribe): boolean =>
  subscribe('can-edit-topic?') && !['stash', 'notes'].includes(subscribe('focus-state')?.place ?? 'document')

/** In the formatting tools: puts away what is selected. */
export const StashTool = view('stash/stash-tool', (_props, { subscribe, translate }) => {
  const selected = subscribe('block-selected?') || (subscribe('focus-state')?.length ?? 0) > 0
  return (
    <UiKitButton
      variant="quiet"
      size={subscribe('narrow-screen?') ? 'touch' : 'sm'}
      icon="phosphor/stack"
      tooltip={{ label: translate('stash.stash', 'Stash'), side: 'top' }}
      disabled={!selected}
      event={event('stash-selection')}
      keepFocus
    />
  )
})
