/*
 * Shows a popover over one paragraph to set its margins, alignment and the space above it. The UI
 * value 'paragraph-margins' holds the id of that paragraph and is the only switch: MarginsPopover
 * renders while it names an existing paragraph, and closing sets it to undefined. Controls
 * displays the format in force, but compares and resets against what the paragraph sets itself.
 * Its changes all go through one function that sends 'set-fields' with old and new values.
 */
import type { ElementFormat } from '#domain/document'
import type { Id } from '#domain/ids'
import { keyText } from '#domain/paths'
import { event, view } from '#page/core'
import { MarginRuler, textEdges, UiAnchoredPopover, UiKitButton, UiSelect, UiToggleGroup } from '#page/kit'

/**
 * The count, turned into a string, is the option's value: 1.5 is shown as "1½" and matched as
 * "1.5".
 */
const spaces = [
  ['0', 0],
  ['1', 1],
  ['1½', 1.5],
  ['2', 2],
] as const

const Controls = view<{ paragraphId: Id }>('paragraph-margins/controls', ({ paragraphId }, context) => {
  const { subscribe, dispatch, translate } = context
  // The paragraph's own settings alone, possibly none; `format` below is what the controls
  // display.
  const own = subscribe('paragraph-own-format', paragraphId)
  const { width: pageWidth, marginLeft } = subscribe('document-format').page
  const format = subscribe('paragraph-format', paragraphId)
  // Without settings the text takes the whole page width, stands left and has no space above.
  const { indent = 0, width = pageWidth, align = 'left', spaceBefore = 0, newPage = false } = format

  // Touches just the fields named in `changes`. If the paragraph sets only an indent of 5,
  // change({ align: 'center' }) sends an undefined old align and 'center' as the new one, and the
  // indent isn't mentioned. Fields are taken from the keys, so one passed as undefined still
  // counts; the reset of width and indent depends on that.
  const change = (changes: Partial<ElementFormat>) => {
    const fields = Object.keys(changes) as (keyof ElementFormat)[]
    const inFormat = (values: ElementFormat | undefined) =>
      Object.fromEntries(fields.map((field) => [keyText(['format', field]), values?.[field]]))
    dispatch(event('set-fields', { id: paragraphId, old: inFormat(own), new: inFormat(changes) }))
  }
  // Only exactly 1 takes the singular: 0, 1.5 and 2 are "lines".
  const lines = (label: string, count: number) =>
    `${label} ${count === 1 ? translate('editor.line', 'line') : translate('editor.lines', 'lines')}`
  const spacing = translate('paragraph-margins.spacing', 'Spacing above')

  // Reset is offered when the paragraph itself sets a width or an indent, and 0 counts as set. The
  // alignment ignores an empty value and the one already shown, so no change is sent for those.
  // Choosing a number of lines also sets newPage to false, since a page break would otherwise keep
  // winning in the select; choosing the page break leaves spaceBefore as it was.
  return (
    <div className="tw:flex tw:w-160 tw:max-w-full tw:flex-col tw:gap-3">
      <MarginRuler
        left={marginLeft + indent}
        width={width}
        className="tw:inset-ring tw:inset-ring-border"
        {...textEdges({ indent, width }, change)}
        reset={
          (own?.width !== undefined || own?.indent !== undefined) &&
          (() => change({ width: undefined, indent: undefined } as unknown as Partial<ElementFormat>))
        }
      />
      <div className="tw:flex tw:flex-wrap tw:items-center tw:gap-3">
        <UiToggleGroup
          aria-label={translate('editor.alignment', 'Alignment')}
          value={align}
          onChange={(value) => value && value !== align && change({ align: value as ElementFormat['align'] })}
          items={[
            { value: 'left', label: translate('editor.left', 'Left') },
            { value: 'center', label: translate('editor.center', 'Center') },
            { value: 'right', label: translate('editor.right', 'Right') },
          ]}
        />
        <span>{spacing}</span>
        <UiSelect
          aria-label={spacing}
          value={newPage ? 'page' : String(spaceBefore)}
          options={[
            ...spaces.map(([label, count]) => ({ value: String(count), label: lines(label, count) })),
            { value: 'page', label: translate('paragraph-margins.page-break', 'page break') },
          ]}
          onChange={(value) =>
            change(value === 'page' ? { newPage: true } : { newPage: false, spaceBefore: Number(value) })
          }
        />
        <UiKitButton
          variant="quiet"
          icon="phosphor/x"
          className="tw:ml-auto"
          tooltip={translate('dialog.close', 'Close')}
          event={event('set-ui-value', { key: 'paragraph-margins', value: undefined })}
        />
      </div>
    </div>
  )
})

/** Over the paragraph that it is about. */
export const MarginsPopover = view('paragraph-margins/margins-popover', (_props, context) => {
  const { subscribe, translate } = context
  const paragraphId = subscribe('ui-value', 'paragraph-margins') as Id | undefined
  // The id can outlive its paragraph; without a kind there is nothing to stand over, so nothing is
  // rendered.
  if (!paragraphId || !subscribe('paragraph-kind', paragraphId)) return null
  // The anchor is a function, so the row is looked up when asked for and not while rendering. The
  // quoted attribute selector takes the id literally, where a # selector would need some
  // characters escaped.
  return (
    <UiAnchoredPopover
      open
      anchor={() => document.querySelector(`[id="p${paragraphId}"] .paragraph-row`)}
      side="top"
      align="center"
      aria-label={translate('editor.margins', 'Margins')}
      closeEvent={event('set-ui-value', { key: 'paragraph-margins', value: undefined })}
      className="tw:p-3"
    >
      <Controls paragraphId={paragraphId} />
    </UiAnchoredPopover>
  )
})
