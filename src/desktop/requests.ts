/*
 * Checks what a page sends before a handler sees it. checkRequest expects a pair of name and
 * params, finds the shape of that name in one table and holds the params against it. The satisfies
 * clause ties the table to DesktopRequests, so a request without a shape does not compile.
 */
import type { DesktopRequest, DesktopRequests, MenuEntry } from '#protocol'
import {
  anything,
  check,
  flag,
  freshId,
  id,
  list,
  mapOf,
  object,
  oneOf,
  optional,
  record,
  type Shape,
  ShapeError,
  text,
  textUpTo,
  tuple,
} from '#protocol/shape'

/**
 * Limits the length only; where an address may lead is for the handler to decide.
 */
const webAddress = textUpTo(4000)
const nothing = object
/**
 * The account may be missing, but the list of drafts has to come, even if empty.
 */
const backupReader = { accountId: optional(id), draftIds: list(id) }

/**
 * The two shapes need each other. The function puts off the lookup until a check runs, when
 * menuEntryFields has its value.
 */
const menuEntry: Shape<MenuEntry> = {
  // An entry may hold further ones.
  fault: (value) => menuEntryFields.fault(value),
}
const menuEntryFields: Shape<object> = record({
  label: text,
  key: optional(text),
  accelerator: optional(textUpTo(60)),
  greyed: optional(flag),
  submenu: optional(list(menuEntry)),
})

/** What a page may ask, and what has to come with it. */
const shapes = {
  'switch-topic': record({
    topic: list(id),
    init: optional(flag),
    newWindow: optional(flag),
    urlSuffix: optional(textUpTo(1000)),
  }),
  'backup-document': record({
    ...backupReader,
    draftId: freshId,
    title: text,
    markdown: text,
    document: text,
    closeAfter: optional(flag),
  }),
  'choose-backup-folder': nothing,
  'list-snapshots': record(backupReader),
  'read-snapshot': record({ ...backupReader, draftId: freshId, fileName: textUpTo(40) }),
  'save-file': record({
    name: textUpTo(300),
    extension: textUpTo(20),
    kind: optional(id),
    content: optional(text),
    isBinary: optional(flag),
    url: optional(webAddress),
  }),
  'print-pdf': record({ name: textUpTo(300), content: text }),
  'show-menu': record({ menus: mapOf(list(optional(menuEntry))) }),
  'quit-now': nothing,
  'set-theme': record({ preference: oneOf('system', 'day', 'night') }),
  'fetch-client-config': record({ url: webAddress }),
  'open-external-url': record({ url: webAddress }),
  'show-video': record({ id: textUpTo(100), title: textUpTo(300) }),
  'check-updates': nothing,
  'install-update': nothing,
  'restart-app': nothing,
} satisfies { [K in keyof DesktopRequests]: Shape<unknown> }

const anyRequest = tuple(text, anything)

/** Throws for whatever no page of this version sends. */
export function checkRequest(value: unknown): DesktopRequest {
  const [name, params] = check(anyRequest, value)
  // Asks for an own key, since 'constructor' would otherwise be found on the prototype.
  if (!Object.hasOwn(shapes, name)) throw new ShapeError(`no request is called "${name}"`)
  check(shapes[name as keyof DesktopRequests] as Shape<unknown>, params)
  return [name, params] as unknown as DesktopRequest
}
