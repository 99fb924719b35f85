/*
 * Builds the native menus from the page's state and carries out what is chosen in them. menusNow
 * makes items that hold their events; withKeys strips those and gives each leaf a key made of its
 * place and label, which is all that the program gets. When a key comes back, the menus are built
 * afresh and searched for it, so the choice is judged by the state at that moment. The menus last
 * sent stay in ui.nativeMenus to spare needless updates.
 */
import { highlightColors } from '#domain/document'
import { equal } from '#domain/equal'
import { type AppEvent, defineEvents, documentTopicKinds, type EventContext, event, set } from '#page/core'
import { elementName } from '#page/editor'
import type { ShortcutSpec } from '#page/kit'
import type { MenuEntry, menuNames, PageMenus } from '#protocol'
import { type CommandEntry, commandEvents, commandsForContext } from '../commands'
import type { SettingsPlace } from '../settings'

type MenuName = (typeof menuNames)[number]

/** An entry with what it does; a command's events are found once it is chosen. */
interface Item extends Omit<MenuEntry, 'submenu'> {
  events?: readonly AppEvent[] | (() => readonly AppEvent[])
  submenu?: readonly Item[]
}
/**
 * An undefined item marks the break between two groups of entries.
 */
type Menus = { [Name in MenuName]?: readonly (Item | undefined)[] }

/** Where the commands of the palette stand that have a key. */
const menuOfGroup: Readonly<Record<NonNullable<CommandEntry['group']>, MenuName>> = {
  go: 'view',
  view: 'view',
  write: 'edit',
  talk: 'document',
  document: 'document',
  find: 'edit',
  board: 'view',
  versions: 'document',
  help: 'help',
}

/**
 * '+' needs a word because the parts of an accelerator are themselves joined by '+'.
 */
const keyNames: Readonly<Record<string, string>> = {
  ArrowUp: 'Up',
  ArrowDown: 'Down',
  ArrowLeft: 'Left',
  ArrowRight: 'Right',
  Escape: 'Esc',
  ' ': 'Space',
  '+': 'Plus',
}

/** As native menus write a combination of keys. */
function acceleratorOf({ key, keyLabel, mod, meta, ctrl, shift, alt }: ShortcutSpec): string | undefined {
  const name = keyLabel ?? key
  if (!name) return undefined
  // Single characters go upper case and longer names stay as they are: 'k' with mod and shift
  // becomes 'CmdOrCtrl+Shift+K', and '+' with mod becomes 'CmdOrCtrl+Plus'.
  const letter = keyNames[name] ?? (name.length === 1 ? name.toUpperCase() : name)
  return [mod && 'CmdOrCtrl', meta && 'Super', ctrl && 'Ctrl', shift && 'Shift', alt && 'Alt', letter]
    .filter(Boolean)
    .join('+')
}

const capitalised = (text: string) => text.charAt(0).toUpperCase() + text.slice(1)

const settingsPage = (label: string, page: SettingsPlace): Item => ({
  label,
  events: [event('open-settings', { page })],
})

function formatMenu({ db, read, translate }: EventContext): (Item | undefined)[] {
  const { focusState } = db.ui
  const paragraph = focusState && db.document?.paragraphs[focusState.paragraphId]
  // Without a focused paragraph or the right to edit, the entries stay in the menu but are greyed.
  const greyed = !focusState || !read('can-edit-topic?')
  const isProse = db.appId === 'quorvel'
  // The format names both the translation and the inline format to toggle, so 'b' looks up
  // 'menu.b'.
  const mark = (label: string, format: 'b' | 'u' | 'i' | 's' | 'upper-case', accelerator: string): Item => ({
    label: translate(`menu.${format}`, label),
    accelerator: `CmdOrCtrl+${accelerator}`,
    greyed,
    events: [event('toggle-inline-format', { formats: [format] })],
  })
  const elements = read('elements-here').map(
    (element): Item => ({
      label: elementName(element, translate),
      ...(element.digit !== undefined && { accelerator: `CmdOrCtrl+${element.digit}` }),
      greyed,
      events: [event('change-selected-elements', { kind: element.kind })],
    }),
  )
  // One entry serves both directions: its label and its event turn with the kind of the focused
  // paragraph.
  const isDual = paragraph?.kind === 'dual'
  // Greyed as well on any kind other than these three. With no paragraph there are no events, but
  // then the kind falls back to '' and the entry is greyed anyway.
  const dual: Item = {
    label: isDual ? translate('menu.break-dual', 'Break dual dialog') : translate('menu.make-dual', 'Make dual dialog'),
    accelerator: 'CmdOrCtrl+Alt+U',
    greyed: greyed || !['dual', 'character', 'dialogue'].includes(paragraph?.kind ?? ''),
    events: paragraph && [event(isDual ? 'break-dual' : 'create-dual-dialogue', { paragraphId: paragraph.id })],
  }
  return [
    ...(isProse
      ? []
      : [
          settingsPage(translate('menu.format', 'Document format...'), 'page'),
          settingsPage(translate('menu.customize-elements', 'Customize elements...'), 'kind-format'),
        ]),
    {
      label: isProse ? translate('menu.paragraph', 'Paragraph Type') : translate('menu.element', 'Element'),
      submenu: elements,
    },
    ...(isProse ? [] : [dual]),
    undefined,
    mark('Bold', 'b', 'B'),
    mark('Underline', 'u', 'U'),
    mark('Italic', 'i', 'I'),
    mark('Strike-through', 's', 'Shift+X'),
    mark('Upper-case', 'upper-case', 'Shift+U'),
    {
      label: translate('menu.highlight', 'Highlight'),
      greyed,
      submenu: [...highlightColors, 'cyan', 'grape'].map((color) => ({
        label: translate(`color.${color}`, capitalised(color)),
        greyed,
        events: [event('toggle-inline-format', { highlight: color })],
      })),
    },
  ]
}

const documentMenu = ({ db, translate }: EventContext): (Item | undefined)[] =>
  db.appId === 'quorvel'
    ? [
        settingsPage(translate('menu.layout', 'Layout...'), 'document/layout'),
        { label: translate('menu.collaborators', 'Manage collaborators...'), events: [event('open-share-dialog', {})] },
      ]
    : [
        settingsPage(translate('menu.info', 'Document info...'), 'info'),
        { label: translate('menu.collaborators', 'Manage collaborators...'), events: [event('open-share-dialog', {})] },
        undefined,
        settingsPage(translate('menu.basic-format', 'Basic format...'), 'page'),
        settingsPage(translate('menu.customize', 'Customize elements...'), 'kind-format'),
        undefined,
        settingsPage(translate('menu.title-page', 'Title page...'), 'title-page'),
        settingsPage(translate('menu.page-layout', 'Page Layout...'), 'page'),
        settingsPage(translate('menu.headers', 'Page headers & footers...'), 'headers-footers'),
        undefined,
        {
          label: translate('menu.layout-tweaks', 'Suggest layout tweaks...'),
          events: [event('toggle-auto-adjust-layout')],
        },
        {
          label: translate('menu.check-spelling', 'Check spelling...'),
          events: [event('spellcheck-mode', { force: true })],
        },
      ]

/**
 * Tracking can be started only in an editable topic of the kind 'drafts'; elsewhere the entry
 * shows greyed.
 */
const productionMenu = ({ db, read, translate }: EventContext): Item[] =>
  db.appId === 'quorvel'
    ? []
    : [
        {
          label: translate('menu.track', '[Beta] Start tracking changes...'),
          greyed: db.topic[0] !== 'drafts' || !read('can-edit-topic?'),
          events: [event('start-change-marks')],
        },
      ]

/** What stands in the menus of the window while this page is in front. */
function menusNow(context: EventContext): Menus {
  const { db, registry, read } = context
  // Without an open document the menus start out empty and hold only what the commands below add.
  const menus: { [Name in MenuName]?: (Item | undefined)[] } =
    documentTopicKinds.has(db.topic[0]) && db.document
      ? {
          format: formatMenu(context),
          document: [...documentMenu(context), undefined],
          production: productionMenu(context),
        }
      : {}
  // Runs after the fixed entries are in place, so a command with the label of an entry already in
  // its menu is left out, and the fixed one wins.
  for (const command of commandsForContext(context, Object.values(registry('commands')).flat())) {
    const { labels: [label] = [], shortcut, hidden, greyed, group = 'document' } = command
    const accelerator = shortcut && acceleratorOf(shortcut)
    // Only commands with a key get in; one without a label couldn't be keyed or shown.
    if (!label || !accelerator || hidden) continue
    const menu = (menus[menuOfGroup[group]] ??= [])
    // The events are wrapped in a function, so commandEvents runs for the chosen command alone and
    // not for each one at every refresh.
    if (!menu.some((item) => item?.label === label))
      menu.push({ label, accelerator, greyed: greyed === true, events: () => commandEvents(command, read) })
  }
  return menus
}

/** Each entry is known by its place and its words. */
const withKeys = (items: readonly (Item | undefined)[], place: string): (MenuEntry | undefined)[] =>
  items.map((item) => {
    if (!item) return undefined
    const { events: _events, submenu, ...entry } = item
    // The entry for an element labelled 'Character' gets 'format/Element/Character'. Labels are
    // translated, so the key changes with the language.
    const key = `${place}/${item.label}`
    // An entry with a submenu gets no key of its own, and breaks are kept only at the top level.
    return submenu
      ? { ...entry, submenu: withKeys(submenu, key).filter((one) => one !== undefined) }
      : { ...entry, key }
  })

/**
 * Must build its paths just as withKeys does, or a chosen key finds nothing. If two entries share
 * a path, the first one is taken.
 */
const find = (items: readonly (Item | undefined)[], place: string, key: string): Item | undefined => {
  for (const item of items) {
    if (!item) continue
    const own = `${place}/${item.label}`
    const found = own === key ? item : item.submenu && find(item.submenu, own, key)
    if (found) return found
  }
  return undefined
}

export const events = defineEvents({
  'refresh-menu': (context) => {
    // The result is plain data without functions, which lets it be compared with the menus sent
    // before and passed over the bridge.
    const menus: PageMenus = Object.fromEntries(
      Object.entries(menusNow(context)).map(([name, items]) => [name, withKeys(items, name)]),
    )
    // Refreshes come with each change of topic, loading state or focused paragraph, and most
    // needn't alter the menus; equal ones are not sent again.
    return equal(menus, context.db.ui.nativeMenus)
      ? undefined
      : { dbUpdates: [set(['ui', 'nativeMenus'], menus)], nativeBridge: [['show-menu', { menus }]] }
  },
  // The page may have changed since the menu was opened: what can't be done any more isn't.
  'menu-command-chosen': (context, { key }) => {
    const found = Object.entries(menusNow(context)).map(([name, items]) => find(items, name, key))
    const item = found.find((one) => one !== undefined)
    // An entry that has gone or turned greyed since the menu was shown ends here without any
    // event.
    if (!item || item.greyed) return undefined
    return { dispatch: typeof item.events === 'function' ? item.events() : item.events }
  },
})
