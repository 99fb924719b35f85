/*
 * Turns wishes about the script's elements into effects: document edits for adding and deleting
 * one, saved settings for its keys and its follower. The handlers change nothing themselves; they
 * return what is to happen. Adding and deleting go through `docOps` and leave the move to an
 * element's settings page to `dispatchAfter`. The choices of a key or a next element don't touch
 * the document and end in `saveSetting`.
 */
import type { ElementKind } from '#domain/document'
import type { ParagraphOp } from '#domain/operations'
import { keyText } from '#domain/paths'
import {
  type AppEvent,
  defineEvents,
  event,
  type NoParams,
  type Subscribe,
  saveSetting,
  scriptSetting,
  setting,
} from '#page/core'

export type ShortcutMap = 'numberShortcuts' | 'letterShortcuts'

declare module '#page/core' {
  interface Events {
    'add-custom-element': NoParams
    /** Its paragraphs become another element. */
    'delete-custom-element': { kind: ElementKind }
    /** A key chooses one element; without a key the element has none. */
    'choose-element-key': { kind: ElementKind; map: ShortcutMap; key?: string }
    'choose-next-element': { kind: ElementKind; next: ElementKind }
  }
}

const isCustom = (read: Subscribe, kind: ElementKind) => read('custom-elements')?.[kind] !== undefined

export const events = defineEvents({
  'add-custom-element': ({ newId }) => {
    // One id serves as the element's key in the document and as the `subSection` to show, so the
    // page opens on the new element.
    const kind = newId()
    return {
      docOps: [['set-fields', { old: {}, new: { [keyText(['customElements', kind])]: { label: '' } } }]],
      dispatchAfter: [
        event('show-settings-page', { page: 'kind-format', subSection: kind }),
        event('focus-element', { id: 'element-label' }),
      ],
    }
  },
  'delete-custom-element': ({ db, read }, { kind }) => {
    const { document } = db
    if (!document?.customElements?.[kind]) return undefined
    const others = Object.keys(document.customElements).filter((other) => other !== kind)
    // The last remaining custom element takes over the paragraphs: of a, b and c, deleting c gives
    // b and deleting b gives c. With none left they become transitions.
    const becomes = others.at(-1) ?? 'transition'
    const formatKey = keyText(['format', 'elements', kind])
    return {
      docOps: [
        ...Object.values(document.paragraphs).flatMap((paragraph): ParagraphOp[] =>
          paragraph.kind === kind ? [['set-fields', { id: paragraph.id, old: { kind }, new: { kind: becomes } }]] : [],
        ),
        ['set-fields', { old: {}, new: { [keyText(['customElements', kind])]: undefined, [formatKey]: undefined } }],
      ],
      dispatchAfter: [
        event('show-settings-page', {
          page: 'kind-format',
          subSection: others.at(-1) ?? read('document-elements')[0]!.kind,
        }),
      ],
    }
  },
  'choose-element-key': ({ read }, { kind, map, key }) => {
    const scriptId = read('current-script-id')
    if (scriptId === undefined) return undefined
    const { digits, letters } = read('element-shortcuts')
    const current = map === 'numberShortcuts' ? digits : letters
    // An element keeps one key per map. If 3 leads to it and 5 is chosen, 3 is freed; without a
    // `key`, all its keys are freed.
    const freed = Object.keys(current).filter((known) => current[known] === kind && known !== key)
    const own = read('script-setting', scriptSetting(map))
    const value = { ...own, ...Object.fromEntries(freed.map((known) => [known, ''])), ...(key && { [key]: kind }) }
    return { dispatch: [saveSetting(setting('scripts', scriptId, map), value)] }
  },
  'choose-next-element': ({ read }, { kind, next }) => {
    const scriptId = read('current-script-id')
    const ofScript = setting('scripts', scriptId ?? '', 'scriptFlow', kind)
    // A custom element on either side belongs to this document, so the choice is kept with the
    // script.
    if (scriptId !== undefined && (isCustom(read, kind) || isCustom(read, next)))
      return { dispatch: [saveSetting(ofScript, next)] }
    // In 'next-element' the script's choice wins over the writer's, so it has to go or the new one
    // would have no effect.
    const overridden = read('script-setting', scriptSetting('scriptFlow', kind)) !== undefined
    const removed: AppEvent[] = overridden ? [saveSetting(ofScript)] : []
    return { dispatch: [...removed, saveSetting(setting('scriptFlow', kind), next)] }
  },
})
