/*
 * Lays out the opened panel: heading with mute menu and settings, tabs for all or the present
 * document, actions on many at once, and the rows. The subscription has already ordered and
 * narrowed the ids, so the panel only sorts them into read and unread and cuts them at the limit.
 * Tabs and the button for more send events that change the list's UI state, and the panel follows
 * from there.
 */
import { event, view } from '#page/core'
import { InTime, UiKitButton, UiTabs } from '#page/kit'
import { usualLimit } from '../state'
import { Item } from './item'
import { MuteMenu } from './mute-menu'

export const Panel = view('notifications/panel', (_props, { subscribe, dispatch, translate }) => {
  const { ids } = subscribe('notification-list')
  // Until the UI state holds a limit the usual one applies. With 130 ids and a limit of 100, 100
  // rows are drawn and the button for more appears below them.
  const { limit = usualLimit, scope } = subscribe('notification-list-ui') ?? {}
  // Undefined where no document is open. The second tab is then left out and the first one
  // selected, whatever scope is stored, which agrees with the list showing everything in that
  // case.
  const place = subscribe('notification-document')
  const records = subscribe('notification-records') ?? {}
  // Bookmarked ones are kept out, so archiving what is read never takes a bookmark with it.
  const read = ids.filter((id) => records[id]?.seen && !records[id]?.bookmarked)
  // Like read, this goes over all ids of the list and not just the drawn rows: with 130 ids,
  // marking all reaches the 30 beyond the limit too. It does keep to the chosen tab, since ids is
  // already narrowed to it.
  const unread = ids.filter((id) => !records[id]?.seen)
  return (
    <div className="tw:flex tw:max-h-[min(512px,80vh)] tw:w-80 tw:flex-col">
      <div className="tw:flex tw:h-11 tw:shrink-0 tw:items-center tw:pr-2 tw:pl-3">
        <h2 className="tw:flex-1 tw:font-semibold">{translate('notifications.title', 'Notifications')}</h2>
        <MuteMenu />
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/gear-six"
          tooltip={translate('notifications.settings', 'Notification settings')}
          event={event('open-notification-settings', { scope: place })}
        />
      </div>
      <UiTabs
        aria-label={translate('notifications.title', 'Notifications')}
        className="tw:h-9 tw:shrink-0 tw:border-b tw:border-border"
        value={scope && place ? 'here' : 'all'}
        onChange={(value) =>
          dispatch(event('set-notification-scope', value === 'here' ? { scope: 'this-document' } : {}))
        }
        items={[
          { value: 'all', label: translate('notifications.all', 'All') },
          place && {
            value: 'here',
            label:
              place.kind === 'projects'
                ? translate('notifications.this-project', 'This Project')
                : translate('notifications.this-script', 'This Script'),
          },
        ]}
      />
      {ids.length === 0 ? (
        <p className="tw:px-3 tw:py-6 tw:text-muted-foreground">
          {translate('notifications.none', 'No new notifications.')}
        </p>
      ) : (
        <>
          <div className="tw:flex tw:h-9 tw:shrink-0 tw:items-center tw:justify-between tw:px-3">
            <UiKitButton
              variant="link"
              className="tw:font-normal tw:text-foreground"
              disabled={read.length === 0}
              label={translate('notifications.archive-read', 'Archive read')}
              event={event('mark-notifications', { ids: read, changes: { archived: true } })}
            />
            <UiKitButton
              variant="link"
              className="tw:font-normal tw:text-foreground"
              disabled={unread.length === 0}
              label={translate('notifications.mark-all', 'Mark all read')}
              event={event('mark-notifications', { ids: unread, changes: { seen: true } })}
            />
          </div>
          <ul className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto">
            {ids.length > 0 && (
              <InTime items={ids.slice(0, limit)}>
                {(drawn) => drawn.map((id) => <Item key={id} notificationId={id} />)}
              </InTime>
            )}
            {ids.length > limit && (
              <li className="tw:p-3">
                <UiKitButton
                  variant="link"
                  label={translate('notifications.more', 'Show more...')}
                  event={event('show-more-notifications')}
                />
              </li>
            )}
          </ul>
        </>
      )}
    </div>
  )
})
