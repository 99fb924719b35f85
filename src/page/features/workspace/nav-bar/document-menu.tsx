import { event, type Registries, view } from '#page/core'
import { UiDropdown } from '#page/kit'
import { menuItems } from '../menu-items'

/** What the document screen itself brings; features add theirs. */
export const documentMenu: Registries['documentMenu'] = {
  export: {
    order: 20,
    for: 'all',
    item: ({ translate, subscribe }) => ({
      label: translate('nav-bar.export-file', 'Export file...'),
      icon: 'phosphor/export',
      shortcut: subscribe('command-shortcut', 'export'),
      event: event('open-export-dialog', {}),
    }),
  },
  collaborators: {
    order: 21,
    for: 'all',
    item: ({ translate }) => ({
      label: translate('nav-bar.collaborators', 'Manage collaborators...'),
      icon: 'phosphor/users',
      event: event('open-share-dialog', {}),
    }),
  },
}

/** What can be done with the whole document. */
export const DocumentMenu = view('workspace/document-menu', (_props, context) => {
  const { translate } = context
  return (
    <UiDropdown
      id="nav-bar-more-button"
      flagKey="nav-bar-document-menu"
      icon="phosphor/export"
      align="end"
      finalFocus={false}
      closeEvent={event('return-to-text')}
      tooltip={translate('nav-bar.export', 'Export...')}
      items={menuItems(context, 'documentMenu')}
    />
  )
})
