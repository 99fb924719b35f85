/*
 * Shows the toolbar for the alignment and letter styles of the element in question. The two tables
 * hold the buttons, and `tool` makes one of each row: whether it is pressed comes from
 * `paperFormat`, and a click hands its change to `changeElement`.
 */
import type { ElementFormat } from '#domain/document'
import { view } from '#page/core'
import { type IconId, ToolSeparator, UiKitButton } from '#page/kit'
import { paperFormat } from '../live-page/sheet'
import { changeElement } from './change-element-format'

const alignments = [
  ['left', 'phosphor/text-align-left', 'Left'],
  ['center', 'phosphor/text-align-center', 'Center'],
  ['right', 'phosphor/text-align-right', 'Right'],
] as const

/**
 * Each row has the format's field, the end of the translation key, the icon and the English label.
 * `satisfies` checks fields and icons, while `as const` keeps the literal names that
 * `format[field]` needs.
 */
const styles = [
  ['caps', 'upper-case', 'phosphor/text-aa', 'Upper case'],
  ['bold', 'b', 'phosphor/text-b', 'Bold'],
  ['italic', 'i', 'phosphor/text-italic', 'Italic'],
  ['underline', 'u', 'phosphor/text-underline', 'Underline'],
  ['strikethrough', 's', 'phosphor/text-strikethrough', 'Strikethrough'],
] as const satisfies readonly (readonly [keyof ElementFormat, string, IconId, string])[]

/** How the letters of an element look. */
export const ElementTools = view('settings/element-tools', (_props, context) => {
  const { subscribe, translate } = context
  const kind = subscribe('settings-element')
  // A missing alignment counts as left. Alignments are set outright, styles are turned over: a
  // missing or false `bold` becomes true, a true one false.
  const format = paperFormat(context).elements[kind] ?? {}
  const tool = (icon: IconId, label: string, pressed: boolean, changes: Partial<ElementFormat>) => (
    <UiKitButton
      key={icon}
      variant="quiet"
      size="sm"
      className="tw:touch:size-11"
      icon={icon}
      tooltip={label}
      pressed={pressed}
      onClick={() => changeElement(context, kind, changes)}
    />
  )
  return (
    <div
      role="toolbar"
      aria-label={translate('format.toolbar', 'Formatting toolbar')}
      className="tw:-mr-1.5 tw:flex tw:flex-wrap tw:items-center tw:gap-0.5"
    >
      {alignments.map(([align, icon, label]) =>
        tool(icon, translate(`align.${label}`, label), (format.align ?? 'left') === align, { align }),
      )}
      <ToolSeparator />
      {styles.map(([field, mark, icon, label]) =>
        tool(icon, translate(`format.${mark}`, label), format[field] === true, { [field]: !format[field] }),
      )}
    </div>
  )
})
