import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { LedgerLink, UiKitButton } from '#page/kit'
import { BeatDots } from '../board/beat-facts'
import { GroupTitle } from '../panel/parts'

/** The beats that refer to an element, one click away. */
export const ElementBeats = view<{ elementId: Id }>('outline/element-beats', ({ elementId }, context) => {
  const { subscribe, dispatch, translate } = context
  const beats = subscribe('beat-ids').filter((id) => subscribe('beat-references', id)?.[elementId])
  if (beats.length === 0) return null
  return (
    <section aria-label={translate('view.beats', 'Beats')}>
      <GroupTitle title={translate('view.beats', 'Beats')}>
        <UiKitButton
          variant="quiet"
          size="xs"
          icon="phosphor/kanban"
          iconSize={16}
          pressed={subscribe('board-filter')?.elementId === elementId}
          tooltip={translate('elements.on-board', 'Highlight on the board')}
          event={event('show-element-on-board', { elementId })}
        />
      </GroupTitle>
      {beats.map((id) => (
        <LedgerLink
          key={id}
          first={<BeatDots beatId={id} />}
          written={subscribe('paragraph-text', id, 'title')?.text.trim() || translate('editor.untitled', 'Untitled')}
          onClick={() => dispatch(event('go-to-beat', { beatId: id }))}
        />
      ))}
    </section>
  )
})
