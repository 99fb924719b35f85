/*
 * Offers muting as one switch and as a choice of lengths, both sending mute-notifications. An
 * event without a length ends the mute, so pressing whatever is already ticked turns it off again.
 */
import { type AppEvent, event, setting, view } from '#page/core'
import { UiDropdown } from '#page/kit'
import type { MuteLength } from '../types'
import { useMuted } from './use-muted'

/**
 * Shown in this order. The satisfies check refuses a length that MuteLength doesn't have, but
 * doesn't tell if one is left out of the list.
 */
const lengths = [
  ['indefinite', 'Indefinite'],
  ['until-app-closed', 'Until app is closed'],
  ['one-hour', '1 Hour'],
] as const satisfies readonly (readonly [MuteLength, string])[]

export const MuteMenu = view('notifications/mute-menu', (_props, { subscribe, translate }) => {
  const muted = useMuted(subscribe('notifications-muted-until'))
  // The stored length may outlast the mute, as with one-hour after its hour is over; asking muted
  // first keeps it from being ticked then.
  const chosen = muted ? subscribe('user-setting', setting('notifications', 'muteLength')) : undefined
  const mute = (length?: MuteLength): AppEvent => event('mute-notifications', length ? { length } : {})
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
