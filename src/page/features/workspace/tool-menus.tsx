import { event, type Registries, type Subscribe, view } from '#page/core'
import { UiDropdown } from '#page/kit'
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

/** What a production office does with the script. */
export const ProductionMenu = view('workspace/production-menu', (_props, context) => (
  <UiDropdown
    id="nav-bar-production-menu"
    icon="phosphor/tag"
    align="end"
    tooltip={context.translate('production.mode', 'Production mode')}
    items={menuItems(context, 'productionMenu')}
  />
))

export const MoreMenu = view('workspace/more-menu', (_props, context) => (
  <UiDropdown
    id="nav-bar-more-button-2"
    align="end"
    tooltip={context.translate('toolbar.more', 'More tools')}
    items={menuItems(context, 'moreMenu')}
  />
))
