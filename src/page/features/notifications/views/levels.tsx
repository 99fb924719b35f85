/*
 * Holds the checkboxes for single kinds of notification and the function that stores a chosen
 * level. Both read the present levels of a scope and send them back whole with one part replaced,
 * so level and disabledKinds don't overwrite each other. An undefined scope means the account's
 * own settings.
 */
import { event, type ViewContext, view } from '#page/core'
import { UiCheckbox } from '#page/kit'
import type { NotificationLevels } from '#protocol'
import { notificationKinds, notificationSections } from '../kinds'
import type { NotificationScope } from '../types'

/** What "Custom" stands for: each kind by itself, and each section of them as a whole. */
export const KindMatrix = view<{ scope: NotificationScope }>(
  'notifications/kind-matrix',
  ({ scope }, { subscribe, dispatch, translate }) => {
    const levels = subscribe('notification-levels', scope)
    // What is stored are the kinds turned off, so with nothing stored every box is ticked.
    const disabled = levels.disabledKinds ?? new Set<string>()
    // Makes a new set and leaves the subscribed one untouched. With a and b disabled, turning b on
    // leaves a; turning c off gives a, b and c.
    const turn = (kinds: readonly string[], on: boolean) => {
      const disabledKinds = new Set(
        on ? [...disabled].filter((kind) => !kinds.includes(kind)) : [...disabled, ...kinds],
      )
      dispatch(event('set-notification-levels', { scope, levels: { ...levels, disabledKinds } }))
    }
    return (
      <div className="tw:flex tw:flex-col tw:gap-4 tw:py-2 tw:pl-6">
        {notificationSections.map(({ key, label }) => {
          const kinds = Object.entries(notificationKinds).filter(([, { section }]) => section === key)
          const names = kinds.map(([kind]) => kind)
          // Three states follow from this count. In a section of three kinds, 2 on shows as mixed
          // and a press turns all on; 3 on shows as checked and a press turns all off; 0 on shows
          // as unchecked and a press turns all on.
          const on = names.filter((kind) => !disabled.has(kind)).length
          return (
            <fieldset key={key} className="tw:flex tw:flex-col tw:gap-2">
              <UiCheckbox
                label={<span className="tw:font-medium">{translate(`notifications.section-${key}`, label)}</span>}
                checked={on === names.length}
                mixed={on > 0 && on < names.length}
                onChange={() => turn(names, on < names.length)}
              />
              <div className="tw:flex tw:flex-col tw:gap-2 tw:pl-6">
                {kinds.map(([kind, { label: title }]) => (
                  <UiCheckbox
                    key={kind}
                    label={translate(`notifications.kind-${kind}`, title)}
                    checked={!disabled.has(kind)}
                    onChange={(checked) => turn([kind], checked)}
                  />
                ))}
              </div>
            </fieldset>
          )
        })}
      </div>
    )
  },
)

export type Level = NonNullable<NotificationLevels['level']>

/**
 * The levels already there are sent along, so the kinds picked under custom are still known after
 * a change to another level and back.
 */
export const chooseLevel = ({ subscribe, dispatch }: ViewContext, scope: NotificationScope, level: Level) =>
  dispatch(event('set-notification-levels', { scope, levels: { ...subscribe('notification-levels', scope), level } }))
