import { type AppEvent, view } from '#page/core'
import { UiDropdown, useClock } from '#page/kit'
import type { MuteLength } from '../types'

const minute = 60_000

const lengths = [
  ['indefinite', 'Indefinite'],
  ['until-app-closed', 'Until app is closed'],
  ['one-hour', '1 Hour'],
] as const satisfies readonly (readonly [MuteLength, string])[]

/** Whether nothing is to be heard at present. */
export const useMuted = (until: number | undefined) => useClock(minute) < (until ?? 0)

export const MuteMenu = view('editor.components.notifications/mute', (_props, { subscribe, translate }) => {
  const muted = useMuted(subscribe('notifications-muted-until'))
  const chosen = muted ? subscribe('user-setting', ['notifications', 'muteLength']) : undefined
  const mute = (length?: MuteLength): AppEvent => ['mute-notifications', length ? { length } : {}]
  return (
    <UiDropdown
      align="end"
      icon={muted ? 'phosphor/bell-slash' : 'phosphor/bell'}
      tooltip={translate('notifications.mute', 'Mute notifications')}
      items={[
        {
          label: translate('notifications.mute', 'Mute notifications'),
          checked: muted,
          event: mute(muted ? undefined : 'indefinite'),
        },
        { header: true, label: translate('notifications.length', 'Length') },
        ...lengths.map(([length, label]) => ({
          key: length,
          label: translate(`notifications.mute-${length}`, label),
          checked: chosen === length,
          radio: true,
          event: mute(chosen === length ? undefined : length),
        })),
      ]}
    />
  )
})
