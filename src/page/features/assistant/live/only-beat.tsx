import type { Id } from '#domain/ids'
import { view } from '#page/core'

/** Names the one beat that the assistant keeps to. */
export const OnlyBeat = view<{ beatId: Id }>('assistant/only-beat', ({ beatId }, { subscribe, translate }) => (
  <p className="tw:col-span-full tw:wrap-anywhere">
    {translate('assistant.only-editing', 'Only editing')}{' '}
    <b className="tw:written tw:font-semibold">
      {subscribe('paragraph-text', beatId, 'title')?.text.trim() || translate('editor.untitled', 'Untitled')}
    </b>
  </p>
))
