/*
 * Draws the settings of what is selected in the call sheet and turns changes into events. Settings
 * finds the selected widget and, for a row or column, the one it belongs to. Section then decides
 * by the widget's name which groups of controls it gets. The controls keep no values of their own:
 * they read the shown layout and send an edit that begins with its kind and the widget's id. A
 * picture takes another way, because its file has to be uploaded before the layout can change.
 */
import type { ReactNode } from 'react'
import type { Id } from '#domain/ids'
import {
  baseSize,
  canReset,
  columnsOf,
  flagIn,
  hasTextStyle,
  isMovable,
  type LayoutEdit,
  mostColumns,
  nameOf,
  pictureOf,
  presetTables,
  rootId,
  styleOf,
  type TextStyle,
  textSizes,
} from '#domain/reports/call-sheet'
import { event, view } from '#page/core'
import {
  acceptedImageTypes,
  colorOptions,
  defaultPalette,
  UiButtonGroup,
  UiCheckbox,
  UiFileButton,
  UiKitButton,
  UiSelect,
  UiToggleGroup,
} from '#page/kit'
import { widgetName } from './tiles'

/**
 * The paragraph is drawn even without a text about the setting; it is then empty.
 */
const Line = ({ title, about, children }: { title: string; about?: string; children: ReactNode }) => (
  <div className="tw:flex tw:items-center tw:justify-between tw:gap-4">
    <div>
      {title}
      <p className="tw:text-xs tw:text-faint-foreground">{about}</p>
    </div>
    {children}
  </div>
)

/**
 * Each control changes one property and leaves the others out of the edit. Weight has two states
 * here: whatever isn't normal shows as pressed, and pressing the button writes semibold.
 */
const TextSettings = view<{ id: Id }>('production/call-sheet-text-settings', ({ id }, context) => {
  const { subscribe, dispatch, translate } = context
  // The names read here differ from those written below: weight is written as font-weight, italic
  // and underline as i and u, and size as font-size.
  const { align, weight, italic, underline, color, size } = styleOf(subscribe('shown-call-sheet-layout'), id)
  const set = (style: TextStyle) => dispatch(event('edit-call-sheet', { edit: ['style', id, style] }))
  // A size is stored as a multiple of baseSize but chosen in whole points. If baseSize were 12, a
  // stored 1.5 would show as 18pt, and choosing 24 would store 2. The current size joins the usual
  // ones, so that the select has an option for it even when it is an odd one, and the Set drops it
  // when it is there already. The comparison is needed because sorting without one goes by text
  // and puts 10 before 9.
  const sizes = [...new Set([...textSizes, Math.round(size * baseSize)])].toSorted((a, b) => a - b)
  return (
    <div className="tw:flex tw:flex-wrap tw:items-center tw:gap-1.5">
      <UiToggleGroup
        size="sm"
        aria-label={translate('call-sheet.alignment', 'Alignment')}
        value={align}
        onChange={(value) => set({ align: value })}
        items={[
          { value: 'left', icon: 'phosphor/text-align-left', tooltip: translate('call-sheet.left', 'Left') },
          { value: 'center', icon: 'phosphor/text-align-center', tooltip: translate('call-sheet.center', 'Center') },
          { value: 'right', icon: 'phosphor/text-align-right', tooltip: translate('call-sheet.right', 'Right') },
        ]}
      />
      <UiButtonGroup
        size="sm"
        aria-label={translate('call-sheet.weight', 'Weight')}
        value={weight === 'normal' ? [] : ['bold']}
        onChange={(on) => set({ 'font-weight': on.length > 0 ? 'semibold' : 'normal' })}
        items={[{ value: 'bold', icon: 'phosphor/text-b', tooltip: translate('call-sheet.semibold', 'Semibold') }]}
      />
      <UiButtonGroup
        size="sm"
        aria-label={translate('call-sheet.style', 'Style')}
        value={[...(italic ? ['i'] : []), ...(underline ? ['u'] : [])]}
        onChange={(on) => set({ i: on.includes('i'), u: on.includes('u') })}
        items={[
          { value: 'i', icon: 'phosphor/text-italic', tooltip: translate('call-sheet.italic', 'Italic') },
          { value: 'u', icon: 'phosphor/text-underline', tooltip: translate('call-sheet.underline', 'Underline') },
        ]}
      />
      <UiSelect
        size="sm"
        className="tw:w-23"
        aria-label={translate('call-sheet.color', 'Color')}
        value={color ?? ''}
        options={[{ value: '', label: translate('color.black', 'Black') }, ...colorOptions(defaultPalette, translate)]}
        onChange={(value) => set({ color: value || undefined })}
      />
      <UiSelect
        size="sm"
        className="tw:w-18 tw:min-w-0"
        aria-label={translate('call-sheet.size', 'Size')}
        value={String(Math.round(size * baseSize))}
        options={sizes.map((points) => ({ value: String(points), label: `${points}pt` }))}
        onChange={(value) => set({ 'font-size': Number(value) / baseSize })}
      />
    </div>
  )
})

/**
 * Title, headers, columns and rows of a table that is written by hand. Rows are only added here,
 * one at a time.
 */
const CustomTableSettings = view<{ id: Id }>('production/custom-table-settings', ({ id }, context) => {
  const { subscribe, dispatch, translate } = context
  const layout = subscribe('shown-call-sheet-layout')
  // The buttons send the new total and not a difference: from 3 columns, plus sends 4 and minus
  // sends 2. The count stays between 1 and mostColumns because the buttons are disabled at these
  // ends.
  const count = columnsOf(layout, id).length
  const edit = (change: LayoutEdit) => dispatch(event('edit-call-sheet', { edit: change }))
  // An unticked box sends undefined and not false, so these flags are written either as true or
  // without a value.
  const flag = (key: 'hide-title' | 'hide-headers', label: string, about: string) => (
    <UiCheckbox
      label={label}
      description={about}
      checked={flagIn(layout, id, key)}
      onChange={(checked) => edit(['set', id, { [key]: checked || undefined }])}
    />
  )
  return (
    <>
      <Line
        title={translate('call-sheet.columns', 'Columns')}
        about={translate(
          'call-sheet.columns-about',
          'Add or remove columns. Each column has its own header and cells per row.',
        )}
      >
        <div className="tw:flex tw:shrink-0 tw:items-center tw:gap-1">
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/minus"
            tooltip={translate('call-sheet.fewer-columns', 'Remove the last column')}
            disabled={count <= 1}
            onClick={() => edit(['columns', id, count - 1])}
          />
          <output className="tw:min-w-4 tw:text-center tw:font-medium">{count}</output>
          <UiKitButton
            variant="quiet"
            size="sm"
            icon="phosphor/plus"
            tooltip={translate('call-sheet.more-columns', 'Add a column')}
            disabled={count >= mostColumns}
            onClick={() => edit(['columns', id, count + 1])}
          />
        </div>
      </Line>
      {flag(
        'hide-title',
        translate('call-sheet.hide-title', 'Hide Title'),
        translate('call-sheet.hide-title-about', 'Hide the title for this table.'),
      )}
      {flag(
        'hide-headers',
        translate('call-sheet.hide-headers', 'Hide headers'),
        translate('call-sheet.hide-headers-about', 'Hide the headers for this table.'),
      )}
      <Line
        title={translate('call-sheet.rows', 'Rows')}
        about={translate('call-sheet.rows-about', 'Append a new empty row to this table.')}
      >
        <UiKitButton
          variant="outline"
          size="sm"
          label={translate('call-sheet.add-row', 'Add Row')}
          onClick={() => edit(['add-row', id])}
        />
      </Line>
    </>
  )
})

/**
 * Switches a preset table between the rows that come from the day and rows of its own.
 */
const TableSettings = view<{ id: Id }>('production/preset-table-settings', ({ id }, context) => {
  const { subscribe, dispatch, translate } = context
  const layout = subscribe('shown-call-sheet-layout')
  const { day } = subscribe('call-sheet-filling')
  // Section draws this for a Table only. The widget has to exist and its data-key has to name a
  // preset, since toggle calls the rows of that preset without a check.
  const preset = presetTables[layout[id]!.props['data-key']!]
  const isOwn = flagIn(layout, id, 'custom-rows')
  // Switching on hands over the ids of the rows that the day has at this moment, in their order,
  // so the table's own rows begin with those of the day. Switching off needs no rows. Without a
  // day there would be nothing to begin with, which is why the checkbox is disabled then.
  const toggle = (on: boolean) => {
    const rows = day ? preset.rows(day).map((row) => row.id) : []
    dispatch(event('edit-call-sheet', { edit: on ? ['own-rows', id, rows] : ['day-rows', id] }))
  }
  return (
    <UiCheckbox
      label={translate('call-sheet.custom-rows', 'Custom rows')}
      description={translate('call-sheet.custom-rows-about', 'Write over any cell and put the rows in your own order.')}
      checked={isOwn}
      disabled={!day}
      onChange={toggle}
    />
  )
})

/**
 * A first picture and a replacement send the same event; only the label depends on whether there
 * is one.
 */
const ImageSettings = view<{ id: Id }>('production/call-sheet-image-settings', ({ id }, context) => {
  const { subscribe, dispatch, translate } = context
  const hasPicture = pictureOf(subscribe('shown-call-sheet-layout'), id) !== undefined
  return (
    <UiFileButton
      variant="outline"
      size="sm"
      accept={acceptedImageTypes}
      label={
        hasPicture
          ? translate('call-sheet.other-image', 'Choose another image')
          : translate('call-sheet.upload-image', 'Upload image')
      }
      onFile={(file) => dispatch(event('upload-call-sheet-image', { id, file }))}
    />
  )
})

/**
 * The heading and the footer are the same for all widgets, and the groups between them depend on
 * the name. Delete is left out for a widget that can't be moved, while reset stays visible and is
 * only disabled.
 */
const Section = view<{ id: Id }>('production/call-sheet-settings', ({ id }, { subscribe, dispatch, translate }) => {
  const layout = subscribe('shown-call-sheet-layout')
  const name = nameOf(layout, id)
  // Settings has checked the name of the selected widget, but not that of the one above it, so an
  // id without a widget has to end here.
  if (name === undefined) return null
  return (
    <section className="tw:mx-4 tw:grid tw:gap-3 tw:border-t tw:border-border tw:py-3">
      <h3 className="tw:font-semibold">{widgetName(translate, name)}</h3>
      {hasTextStyle(name) && <TextSettings id={id} />}
      {name === 'CustomTable' && <CustomTableSettings id={id} />}
      {name === 'Table' && <TableSettings id={id} />}
      {name === 'Image' && <ImageSettings id={id} />}
      <footer className="tw:-mx-2 tw:flex tw:justify-between">
        <UiKitButton
          variant="quiet"
          size="sm"
          label={translate('call-sheet.reset', 'Reset to defaults')}
          disabled={!canReset(layout, id)}
          onClick={() => dispatch(event('edit-call-sheet', { edit: ['reset', id] }))}
        />
        {isMovable(layout, id) && (
          <UiKitButton
            variant="quiet"
            size="sm"
            className="tw:text-destructive"
            label={translate('call-sheet.delete', 'Delete')}
            onClick={() => dispatch(event('edit-call-sheet', { edit: ['delete', id] }))}
          />
        )}
      </footer>
    </section>
  )
})

/** Of what is selected; of a row or a column also of what it belongs to. */
export const Settings = view('production/call-sheet-selected', (_props, { subscribe }) => {
  const layout = subscribe('shown-call-sheet-layout')
  const id = subscribe('call-sheet-work')?.selectedId
  const name = id === undefined ? undefined : nameOf(layout, id)
  // A selection can outlive its widget, for example after a deletion. The lookup of the parent
  // below relies on this check.
  if (id === undefined || name === undefined || id === rootId) return null
  const parent = layout[id]!.parent ?? undefined
  // A column belongs to its direct parent, a row to the parent of its parent. For a row in a group
  // in a table, the parent is the group and above is the table. Other widgets have nothing above
  // that would be shown.
  const above =
    name === 'Column'
      ? parent
      : name === 'TableRow' || name === 'CustomTableRow'
        ? layout[parent ?? '']?.parent
        : undefined
  // The keys make React build a new section when another widget is selected, so that no state of a
  // control passes from one widget to the next. A page gets no section.
  return (
    <>
      {name !== 'SheetPage' && <Section key={id} id={id} />}
      {typeof above === 'string' && <Section key={above} id={above} />}
    </>
  )
})
