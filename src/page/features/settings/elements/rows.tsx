/*
 * Builds the rows for the chosen element: its name, look, keys and follower, and the way to delete
 * a custom one. Looks are read from `paperFormat` and changed through `changeElement`; keys and
 * follower are sent as events of their own, and the name is written to the document by
 * 'set-fields'. `lookRows` and `keyRows` are plain functions called while `ElementRows` renders,
 * so what they subscribe to belongs to that view. `Label` and `Delete` are views themselves.
 */
import { useState } from 'react'
import { paletteNames } from '#domain/document'
import { keyText } from '#domain/paths'
import { event, type ViewContext, view } from '#page/core'
import { elementIcon, elementName } from '#page/editor'
import { colorLabel, KeptField, SettingsRow, UiKitButton, UiSelect, UiShortcutKeys } from '#page/kit'
import { paperFormat } from '../live-page/sheet'
import { changeElement } from './change-element-format'

const choiceWidth = 'tw:w-72 tw:max-w-[50vw]'

/**
 * The kind is the key of the field, so text typed for one element can't stay in the field when
 * another is chosen. 'add-custom-element' puts the focus here by the id 'element-label', which
 * must stay the same in both places.
 */
const Label = view('settings/label', (_props, { subscribe, dispatch, translate }) => {
  const kind = subscribe('settings-element')
  const element = subscribe('element-entry', kind)
  // Only a custom element can be renamed; any other shows its translated name in a disabled field.
  // A custom one without a label shows the placeholder, not a name made up by `elementName`.
  const isOwn = subscribe('custom-elements')?.[kind] !== undefined
  const label = isOwn ? (element.label ?? '') : elementName(element, translate)
  return (
    <SettingsRow label={translate('settings.element-label', 'Label')} htmlFor="element-label">
      <KeptField
        key={kind}
        whenLeft
        id="element-label"
        className={choiceWidth}
        disabled={!isOwn}
        value={label}
        placeholder={translate('settings.element-label-hint', 'add an element name')}
        maxLength={60}
        onSave={(next = '') => {
          // The path goes down to `label`, so the edit leaves other fields of the custom element
          // alone. `old` holds the name that was shown before.
          const key = keyText(['customElements', kind, 'label'])
          dispatch(event('set-fields', { old: { [key]: label }, new: { [key]: next } }))
        }}
      />
    </SettingsRow>
  )
})

/**
 * The first of each pair is what `Number` reads on a change, the second is what the reader sees.
 * They are strings because the same list also offers 'page'.
 */
const spaces = [
  ['0', '0'],
  ['1', '1'],
  ['1.5', '1½'],
  ['2', '2'],
] as const

/**
 * These stay numbers on their way to `changeElement`; only their labels are text.
 */
const lineHeights = [1, 1.25, 1.5, 1.75, 2]

/**
 * Spacing and page break share one select but are two fields of the format, so a choice writes
 * both: 'page' gives `newPage` true and `spaceBefore` 0, '1.5' gives false and 1.5. If `newPage`
 * were left out, an earlier page break would go on hiding the new spacing, as `value` looks at it
 * first.
 */
const lookRows = (context: ViewContext) => {
  const { subscribe, translate } = context
  const kind = subscribe('settings-element')
  // An element without a format shows no spacing, a line height of 1 and, for its missing color,
  // the blank choice Black.
  const { spaceBefore = 0, newPage, lineHeight = 1, textColor } = paperFormat(context).elements[kind] ?? {}
  // Only '1' takes the singular: 1 line, but 0 lines and 1½ lines.
  const lines = (label: string) =>
    `${label} ${label === '1' ? translate('editor.line', 'line') : translate('editor.lines', 'lines')}`
  return (
    <>
      <SettingsRow label={translate('editor.spacing-before', 'Spacing before')} htmlFor="element-space">
        <UiSelect
          id="element-space"
          className={choiceWidth}
          value={newPage ? 'page' : String(spaceBefore)}
          options={[
            ...spaces.map(([value, label]) => ({ value, label: lines(label) })),
            { value: 'page', label: translate('paragraph-margins.page-break', 'page break') },
          ]}
          onChange={(value) =>
            changeElement(context, kind, {
              newPage: value === 'page',
              spaceBefore: value === 'page' ? 0 : Number(value),
            })
          }
        />
      </SettingsRow>
      <SettingsRow label={translate('settings.line-height', 'Line height')} htmlFor="element-line-height">
        <UiSelect
          id="element-line-height"
          className={choiceWidth}
          value={lineHeight}
          options={lineHeights.map((value) => ({ value, label: String(value) }))}
          onChange={(value) => changeElement(context, kind, { lineHeight: value })}
        />
      </SettingsRow>
      <SettingsRow label={translate('format.text-color', 'Text color')} htmlFor="element-color">
        <UiSelect
          id="element-color"
          className={choiceWidth}
          value={textColor}
          blank={{ label: translate('color.black', 'Black') }}
          options={paletteNames.map((color) => ({
            value: color as string,
            color,
            label: translate(`color.${color}`, colorLabel(color)),
          }))}
          onChange={(value) => changeElement(context, kind, { textColor: value })}
        />
      </SettingsRow>
    </>
  )
}

/**
 * Strings, as the keys in the saved map are; 0 isn't offered.
 */
const digits = [...'123456789']
const letters = [...'abcdefghijklmnopqrstuvwxyz']

/**
 * Both key selects send the same event and differ in `map`. Choosing None sends no key, which
 * frees the one the element had. The next element has no blank choice, and an empty answer is
 * dropped before the event is made.
 */
const keyRows = ({ subscribe, dispatch, translate }: ViewContext) => {
  // An element without a digit must hand on undefined: `String` would make the text 'undefined' of
  // it, which isn't the blank choice.
  const { kind, digit, letter } = subscribe('element-entry', subscribe('settings-element'))
  const none = { label: translate('settings.no-key', 'None') }
  return (
    <>
      <SettingsRow label={translate('settings.element-key', 'Shortcut')} htmlFor="element-key">
        <UiSelect
          id="element-key"
          className={choiceWidth}
          value={digit === undefined ? undefined : String(digit)}
          blank={none}
          options={digits.map((key) => ({ value: key, label: <UiShortcutKeys shortcut={{ mod: true, key }} /> }))}
          onChange={(key) => dispatch(event('choose-element-key', { kind, map: 'numberShortcuts', key }))}
        />
      </SettingsRow>
      <SettingsRow
        label={translate('settings.element-letter', 'Element mode shortcut')}
        description={translate('settings.element-letter-hint', 'Takes the element in the menu of an empty line')}
        htmlFor="element-letter"
      >
        <UiSelect
          id="element-letter"
          className={choiceWidth}
          value={letter}
          blank={none}
          options={letters.map((key) => ({ value: key, label: key.toUpperCase() }))}
          onChange={(key) => dispatch(event('choose-element-key', { kind, map: 'letterShortcuts', key }))}
        />
      </SettingsRow>
      <SettingsRow label={translate('settings.next-element', 'Next element')} htmlFor="element-next">
        <UiSelect
          id="element-next"
          className={choiceWidth}
          value={subscribe('next-element', kind)}
          options={subscribe('document-elements').map((element) => ({
            value: element.kind,
            icon: elementIcon(element.kind),
            label: elementName(element, translate),
          }))}
          onChange={(next) => next && dispatch(event('choose-next-element', { kind, next }))}
        />
      </SettingsRow>
    </>
  )
}

/**
 * Deleting takes two clicks: the first only sets `asked`, the second sends the event. Nothing sets
 * `asked` back afterwards, because the page moves on to another element and is mounted anew.
 */
const Delete = view('settings/delete', (_props, { subscribe, translate }) => {
  const kind = subscribe('settings-element')
  const [asked, setAsked] = useState(false)
  const label = translate('settings.delete-element', 'Delete')
  if (!asked)
    return (
      <div className="tw:flex tw:justify-end tw:pt-2">
        <UiKitButton variant="outline" label={label} onClick={() => setAsked(true)} />
      </div>
    )
  return (
    <div className="tw:flex tw:items-center tw:justify-end tw:gap-2 tw:pt-2">
      <span className="tw:mr-2">{translate('settings.delete-element-question', 'Delete this element?')}</span>
      <UiKitButton variant="outline" label={translate('dialog.cancel', 'Cancel')} onClick={() => setAsked(false)} />
      <UiKitButton variant="destructive" label={label} event={event('delete-custom-element', { kind })} />
    </div>
  )
})

/** All that is set for an element by choosing. */
export const ElementRows = view('settings/element-rows', (_props, context) => (
  <>
    <Label />
    {lookRows(context)}
    {keyRows(context)}
    {context.subscribe('custom-elements')?.[context.subscribe('settings-element')] && <Delete />}
  </>
))
