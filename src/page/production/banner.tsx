import { event, view } from '#page/core'
import { UiAlert, UiKitButton } from '#page/kit'
import { bannerKey } from './door'

/** For whoever has a script and no schedule yet: what else there is. */
export const ProductionBanner = view('production/banner', (_props, { translate }) => (
  <UiAlert
    className="tw:mt-6"
    icon="phosphor/film-slate"
    title={translate('production.launch', 'Launch: Take your script into production')}
    label={translate('production.launch-text', 'Break it down, plan the shooting days, and send out call sheets.')}
    action={
      <div className="tw:flex tw:items-center tw:gap-1">
        <UiKitButton
          variant="outline"
          size="sm"
          label={translate('production.learn-more', 'Learn more')}
          event={event('open-url', { url: '/help/production' })}
        />
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/x"
          tooltip={translate('production.hide-banner', 'Hide production banner')}
          event={event('set-done-flag', { key: bannerKey })}
        />
      </div>
    }
  />
))
