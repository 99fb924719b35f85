import type { Id } from '#domain/ids'
import { entityById, stripsOf } from '#domain/schedule'
import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'
import { Section } from './parts'

/** The strips that are chosen and moved together with this one. */
export const StripGroup = view<{ stripId: Id }>('production/strip-group', ({ stripId }, { subscribe, translate }) => {
  const groupId = subscribe('strip-group', stripId)
  const boardId = subscribe('current-board-id')
  const document = subscribe('document')
  const board = document && entityById(document, 'schedule/board', boardId)
  if (groupId === undefined || boardId === undefined || !board) return null
  const others = stripsOf(document, board).filter((strip) => strip.groupId === groupId && strip.id !== stripId)
  return (
    <Section
      name={translate('schedule.group', 'Group')}
      value={others.length + 1}
      flag="schedule-group"
      usuallyOpen
      beside={
        subscribe('can-edit-topic?') && (
          <UiKitButton
            variant="quiet"
            size="xs"
            label={translate('schedule.ungroup', 'Ungroup')}
            event={event('ungroup-strips', { boardId, groupId })}
          />
        )
      }
    >
      <ul className="tw:flex tw:flex-wrap tw:gap-x-3">
        {others.map(({ id }) => (
          <li key={id}>
            <UiKitButton
              variant="link"
              label={translate('schedule.strip', 'Strip %1', [subscribe('strip-texts', id)?.number ?? ''])}
              event={event('focus-schedule-entity', { entityId: id })}
            />
          </li>
        ))}
      </ul>
    </Section>
  )
})
