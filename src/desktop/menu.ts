import { type Edition, editionNames } from '#domain/document'
import type { MenuSection } from '#protocol'
import type { MenuNode, ShellHost } from './host/types'

const separator: MenuNode = { type: 'separator' }
const roles = (...names: (string | undefined)[]): MenuNode[] =>
  names.map((role) => (role === undefined ? separator : { role }))

export interface MenuContext {
  host: Pick<ShellHost, 'platform'>
  edition: Edition
  /** What the page in front offers, in its words. */
  sections: readonly MenuSection[]
  choose: (key: string) => void
  newWindow: () => void
  checkUpdates?: (() => void) | undefined
}

/**
 * The system's own entries, and between them everything that a writer can do by a key in what stands before her. Pages
 * keep the one table of commands; here it only becomes visible.
 */
export function buildMenu({ host, edition, sections, choose, newWindow, checkUpdates }: MenuContext): MenuNode[] {
  const isMac = host.platform === 'darwin'
  const updates: MenuNode[] = checkUpdates ? [{ label: 'Check for Updates…', click: checkUpdates }] : []
  const application: MenuNode = {
    label: editionNames[edition],
    submenu: [
      ...roles('about'),
      ...updates,
      ...roles(undefined, 'services', undefined, 'hide', 'hideOthers', 'unhide', undefined, 'quit'),
    ],
  }
  const pages: MenuNode[] = sections.map(({ title, commands }) => ({
    label: title,
    submenu: commands.map(({ label, key, accelerator, greyed }) => ({
      label,
      ...(accelerator && { accelerator, keysAreShown: true }),
      enabled: !greyed,
      click: () => choose(key),
    })),
  }))
  return [
    ...(isMac ? [application] : []),
    {
      label: 'File',
      submenu: [
        { label: 'New Window', accelerator: 'CmdOrCtrl+Alt+N', click: newWindow },
        separator,
        ...roles('close'),
        ...(isMac ? [] : [...updates, ...roles('quit')]),
      ],
    },
    { label: 'Edit', submenu: roles('undo', 'redo', undefined, 'cut', 'copy', 'paste', 'selectAll') },
    ...pages,
    {
      label: 'Window',
      submenu: [...roles('minimize'), ...(isMac ? roles('zoom', undefined, 'front') : [])],
    },
  ]
}
