import type { ElementKind } from '#domain/document'
import { event, type Subscribe } from '#page/core'
import { pageBreakKey, togglePageBreak } from '#page/editor'
import type { CommandEntry } from '../../commands'

const speechKinds: ReadonlySet<ElementKind | undefined> = new Set(['character', 'parens', 'dialogue'])

const focusedKind = (read: Subscribe) => {
  const id = read('focused-paragraph-id')
  return id === undefined ? undefined : read('paragraph-kind', id)
}

const formats = [
  ['Bold', 'b', 'b', false, 'phosphor/text-b'],
  ['Italic', 'i', 'i', false, 'phosphor/text-italic'],
  ['Underline', 'u', 'u', false, 'phosphor/text-underline'],
  ['Upper-case', 'upper-case', 'u', true, 'phosphor/text-aa'],
  ['Strike-through', 's', 'x', true, 'phosphor/text-strikethrough'],
] as const

const formatAliases: Readonly<Record<string, readonly string[]>> = {
  Bold: ['Toggle Bold'],
  Italic: ['Toggle Italic'],
  'Upper-case': ['Format all-caps'],
  'Strike-through': ['Strike-thru'],
}

export const editingCommands: readonly CommandEntry[] = [
  {
    id: 'undo',
    labels: ['Undo'],
    group: 'write',
    icon: 'phosphor/arrow-counter-clockwise',
    shortcut: { mod: true, key: 'z' },
    events: [event('undo')],
    for: 'all',
    whenAny: ['editable-document'],
    inFocus: ['replace-input'],
  },
  {
    id: 'redo',
    labels: ['Redo'],
    group: 'write',
    icon: 'phosphor/arrow-clockwise',
    shortcut: { mod: true, shift: true, key: 'z' },
    events: [event('redo')],
    for: 'all',
    whenAny: ['editable-document'],
    platforms: ['mac', 'ios'],
  },
  {
    id: 'redo',
    labels: ['Redo'],
    group: 'write',
    icon: 'phosphor/arrow-clockwise',
    shortcut: { mod: true, key: 'y' },
    events: [event('redo')],
    for: 'all',
    whenAny: ['editable-document'],
    platforms: ['windows', 'android', 'other'],
  },
  {
    shortcut: { mod: true, shift: true, key: 'z' },
    events: [event('redo')],
    for: 'all',
    whenAny: ['editable-document'],
    platforms: ['windows', 'android', 'other'],
    hidden: true,
  },
  ...formats.map(
    ([label, mark, key, shift, icon]): CommandEntry => ({
      icon,
      id: `format-${mark}`,
      labels: [label, ...(formatAliases[label] ?? [])],
      group: 'write',
      shortcut: { mod: true, key, shift },
      events: [event('toggle-inline-format', { formats: [mark] })],
      whenAll: ['editable-document', 'paragraph-focused'],
    }),
  ),
  {
    id: 'align-center',
    labels: ['Align: center', 'Center paragraph'],
    group: 'write',
    icon: 'phosphor/text-align-center',
    shortcut: { mod: true, shift: true, key: 'e' },
    events: [event('toggle-centered')],
    whenAll: ['document-view', 'editable-document', 'paragraph-focused'],
    editions: ['velmorapro'],
  },
  {
    id: 'page-break',
    labels: ['Begin on a new page', 'Page break'],
    group: 'write',
    icon: 'phosphor/arrow-line-down',
    shortcut: pageBreakKey,
    events: (read) => {
      const { paragraphId = '', place } = read('focus-state') ?? {}
      const paragraph = place === 'document' ? read('paragraph-by-id', paragraphId) : undefined
      return paragraph ? [togglePageBreak(paragraph)] : []
    },
    whenAll: ['document-view', 'editable-document', 'paragraph-focused'],
  },
  {
    id: 'make-dual',
    labels: ['Make dual', 'Dual dialogue'],
    group: 'write',
    shortcut: { mod: true, alt: true, keyCode: 85, keyLabel: 'u' },
    icon: 'phosphor/columns',
    events: [event('create-dual-dialogue', {})],
    whenAll: ['editable-document', 'paragraph-focused'],
    editions: ['velmorapro'],
    visible: (read) => speechKinds.has(focusedKind(read)),
  },
  {
    id: 'break-dual',
    labels: ['Break dual'],
    group: 'write',
    shortcut: { mod: true, alt: true, keyCode: 85, keyLabel: 'u' },
    icon: 'phosphor/columns',
    events: (read) => [event('break-dual', { paragraphId: read('focused-paragraph-id') ?? '' })],
    whenAll: ['editable-document', 'paragraph-focused'],
    editions: ['velmorapro'],
    visible: (read) => focusedKind(read) === 'dual',
  },
]
