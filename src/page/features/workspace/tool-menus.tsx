import { event, type Registries, type Subscribe, setting, view } from '#page/core'
import { UiDropdown, UiKitButton } from '#page/kit'
import { menuItems } from './menu-items'

/** Beside the script as it is now; an older version and the board have no use for them. */
export const isWriting = (subscribe: Subscribe): boolean =>
  subscribe('topic')[0] === 'drafts' &&
  subscribe('draft-ready?') &&
  subscribe('can-edit-topic?') &&
  subscribe('ui-flag-open?', 'board-open') !== true

export const productionMenu: Registries['productionMenu'] = {
  settings: {
    order: 10,
    item: ({ translate }) => ({
      label: translate('production.settings', 'Production Settings'),
      icon: 'phosphor/gear-six',
      event: event('open-settings', { page: 'production' }),
    }),
  },
}

/** What a production office does with the script; the mode chosen last has a button of its own. */
export const ProductionMenu = view('workspace/production-menu', (_props, context) => {
  const { subscribe, system, translate } = context
  const last = subscribe('user-setting', setting('scripts', subscribe('current-script-id') ?? '', 'productionMode'))
  const mode = last === undefined ? undefined : system.registry('productionMenu')[last]?.item(context)
  const label = translate('production.mode', 'Production mode')
  const isOn = subscribe('right-sidebar')?.mode === last
  return (
    <>
      {mode && (
        <UiKitButton variant="quiet" size="sm" icon={mode.icon} tooltip={label} pressed={isOn} event={mode.event} />
      )}
      <UiDropdown
        id="nav-bar-production-menu"
        {...(mode
          ? {
              icon: 'phosphor/caret-down',
              iconSize: 12,
              className: 'tw:-ml-1 tw:w-5',
              tooltip: translate('production.settings', 'Production Settings'),
            }
          : { icon: 'phosphor/tag', tooltip: label })}
        align="end"
        items={menuItems(context, 'productionMenu')}
      />
    </>
  )
})

export const MoreMenu = view('workspace/more-menu', (_props, context) => (
  <UiDropdown
    id="nav-bar-more-button-2"
    align="end"
    tooltip={context.translate('toolbar.more', 'More tools')}
    items={menuItems(context, 'moreMenu')}
  />
))
