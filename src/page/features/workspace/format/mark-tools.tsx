/*
 * Draws one toggle for each mark in a table, pressed while the text at the caret has that mark and
 * disabled where no marks are known. Prose editions get no upper case.
 */
import type { Attributes } from '#domain/document'
import { event, view } from '#page/core'
import type { IconId } from '#page/kit'
import { Tool } from './tool'

/**
 * The first item is used in three more strings: `b` also gives the translation key `format.b` and
 * the command `format-b`, so renaming one reaches beyond this table.
 */
const marks = [
  ['b', 'phosphor/text-b', 'Bold'],
  ['i', 'phosphor/text-italic', 'Italic'],
  ['u', 'phosphor/text-underline', 'Underline'],
  ['s', 'phosphor/text-strikethrough', 'Strikethrough'],
  ['upper-case', 'phosphor/text-aa', 'Upper case'],
] as const satisfies readonly (readonly [keyof Attributes, IconId, string])[]

/** Bold and the like, of what is selected or typed next. */
export const MarkTools = view('workspace/mark-tools', (_props, { subscribe, translate }) => {
  const atCaret = subscribe('marks-at-caret')
  const prose = subscribe('prose-edition?')
  return marks.map(
    ([mark, icon, label]) =>
      !(prose && mark === 'upper-case') && (
        <Tool
          key={mark}
          icon={icon}
          label={translate(`format.${mark}`, label)}
          command={`format-${mark}`}
          selected={atCaret?.[mark] !== undefined}
          disabled={!atCaret}
          event={event('toggle-inline-format', { formats: [mark] })}
        />
      ),
  )
})
