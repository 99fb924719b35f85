/*
 * Builds the whole menu as plain nodes, which a host then turns into a real one. The system's
 * entries come first in a menu and those of the page in front follow; choosing one of the latter
 * passes its key to `choose`. Nothing is kept between calls, so a change of the page's menus takes
 * a new build.
 */
import { type Edition, editionNames } from '#domain/document'
import type { MenuEntry, menuNames, PageMenus } from '#protocol'
import type { MenuNode, ShellHost } from './host/types'

type MenuName = (typeof menuNames)[number]

const separator: MenuNode = { type: 'separator' }

/** Entries that the system knows by their roles; nothing stands for a line between two groups. */
const roles = (...names: (string | undefined)[]): MenuNode[] =>
  names.map((role) => (role === undefined ? separator : { role }))

const titles: Readonly<Record<MenuName, string>> = {
  file: 'File',
  edit: 'Edit',
  view: 'View',
  format: 'Format',
  document: 'Document',
  production: 'Production',
  help: 'Help',
}

export interface MenuContext {
  host: Pick<ShellHost, 'platform'>
  edition: Edition
  /** Of the page in front. */
  menus: PageMenus
  choose: (key: string) => void
  newWindow: () => void
  checkUpdates?: () => void
}

/**
 * The system's own entries, and among them what the page in front offers. Pages listen to their keys themselves; here
 * the keys only become visible.
 */
export function buildMenu({ host, edition, menus, choose, newWindow, checkUpdates }: MenuContext): MenuNode[] {
  const isMac = host.platform === 'darwin'
  // Empty without `checkUpdates`. The same list goes into the application menu on a Mac and into
  // File elsewhere.
  const updates: MenuNode[] = checkUpdates ? [{ label: 'Check for Updates…', click: checkUpdates }] : []

  // An entry without a key gets no click, as one that only opens a submenu. Submenus are converted
  // the same way, to any depth.
  const entry = ({ label, key, accelerator, greyed, submenu }: MenuEntry): MenuNode => ({
    label,
    enabled: !greyed,
    ...(accelerator && { accelerator, keysAreShown: true }),
    ...(key !== undefined && { click: () => choose(key) }),
    ...(submenu && { submenu: submenu.map(entry) }),
  })
  const ofPage = (name: MenuName) => (menus[name] ?? []).map((one) => (one ? entry(one) : separator))
  // Returns a list of one menu or none, so that spreading it drops an empty menu. The line between
  // the groups appears only if both have entries: off the Mac, without updates, File has three of
  // its own, and two from the page make six with the line.
  const menu = (name: MenuName, own: readonly MenuNode[] = []): MenuNode[] => {
    const added = ofPage(name)
    const submenu = own.length > 0 && added.length > 0 ? [...own, separator, ...added] : [...own, ...added]
    return submenu.length > 0 ? [{ label: titles[name], submenu }] : []
  }

  const application: MenuNode = {
    label: editionNames[edition],
    submenu: [
      ...roles('about'),
      ...updates,
      ...roles(undefined, 'services', undefined, 'hide', 'hideOthers', 'unhide', undefined, 'quit'),
    ],
  }
  // A Mac has updates and quitting in its application menu, so File carries them only on other
  // systems.
  const file: MenuNode[] = [
    { label: 'New Window', accelerator: 'CmdOrCtrl+Shift+N', click: newWindow },
    ...roles('close'),
    ...(isMac ? [] : [...updates, ...roles('quit')]),
  ]
  return [
    ...(isMac ? [application] : []),
    ...menu('file', file),
    ...menu('edit', roles('cut', 'copy', 'paste', 'selectAll')),
    ...menu('view'),
    ...menu('format'),
    ...menu('document'),
    ...menu('production'),
    {
      label: 'Window',
      submenu: [...roles('minimize'), ...(isMac ? roles('zoom', undefined, 'front') : [])],
    },
    ...menu('help'),
  ]
}
