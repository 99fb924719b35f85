/*
 * Sets the headers and footers of the draft and the pages that go without them. The table holds
 * the selected place as local state and shows one editor between its two rows, bound to the path
 * of that cell. Values come from 'draft-settings' and return as 'change-draft-settings', from the
 * editor as well as from the switches and the number of intro pages, which all write below 'page'.
 */
import { useState } from 'react'
import { headerCells } from '#domain/layout'
import { event, type Translate, view } from '#page/core'
import { headerParts } from '#page/editor'
import { cn, SettingsRow, SwitchRow, UiTextField } from '#page/kit'
import type { Cell, Cells } from '#protocol'
import { CellEditor, cellLook } from './cell-editor'
import { TemplateText } from './template-text'

const positions = ['header', 'footer'] as const
/**
 * The order of the boxes in a row. The names are also keys of the stored cells: the left header is
 * edited under ['page', 'header', 'left'].
 */
const alignments = ['left', 'center', 'right'] as const

interface Place {
  position: (typeof positions)[number]
  align: (typeof alignments)[number]
}

/** The first one that has a header in most scripts. */
const secondPage = { page: 1, number: { number: 2 } }

/**
 * The alignment is translated on its own and then fills %1, so 'left' gives 'Add left text here'.
 */
const placeholder = (align: Place['align'], translate: Translate) =>
  translate('settings.add-text', 'Add %1 text here', [translate(`align.${align}`, align)])

interface CellBoxProps extends Place {
  cell: Cell | undefined
  selected: boolean
  onSelect: () => void
}

/**
 * Written out in full because Tailwind finds class names by scanning the source; one put together
 * from `align` would get no styles.
 */
const alignClass = { left: 'tw:text-left', center: 'tw:text-center', right: 'tw:text-right' }

const CellBox = view<CellBoxProps>('settings/cell-box', (props, { translate }) => {
  const { cell, position, align, selected, onSelect } = props
  const empty = placeholder(align, translate)
  const row = position === 'header' ? translate('settings.header', 'Header') : translate('settings.footer', 'Footer')
  // An empty cell is named by its row and hint, as in 'Header: Add left text here', since the hint
  // alone doesn't tell the rows apart. A filled cell is named by its content. A cell with an empty
  // text is treated like a missing one.
  return (
    <button
      type="button"
      aria-pressed={selected}
      aria-label={cell?.text ? undefined : `${row}: ${empty}`}
      className={cn(
        'tw:written tw:min-h-9 tw:touch:min-h-11 tw:min-w-0 tw:flex-1 tw:rounded-md tw:border tw:border-dashed tw:border-dark-ui-off tw:px-2 tw:py-1.5 tw:break-words tw:transition-colors tw:hover:border-input tw:aria-pressed:border-ring',
        alignClass[align],
        cellLook(cell),
      )}
      onClick={onSelect}
    >
      {cell?.text ? (
        <TemplateText text={cell.text} />
      ) : (
        <span className="tw:font-ui tw:text-faint-foreground">{empty}</span>
      )}
    </button>
  )
})

const CellTable = view('settings/cell-table', (_props, { subscribe, translate }) => {
  const { page } = subscribe('draft-settings')
  // Undefined until a cell is clicked; a hint then stands in the editor's place.
  const [place, setPlace] = useState<Place>()
  // The header passes through headerCells before it is shown and edited; the footer is taken as
  // stored, or as no cells when there is none.
  const cells: Record<Place['position'], Cells> = { header: headerCells(page?.header), footer: page?.footer ?? {} }
  // Draws the three boxes and, below them, a warning as soon as headerParts reports a cut part on
  // the sample page. Without one the paragraph is empty and its 'empty:hidden' class takes it out
  // of the layout.
  const row = (position: Place['position']) => (
    <div>
      <div className="tw:flex tw:gap-2">
        {alignments.map((align) => (
          <CellBox
            key={align}
            {...{ position, align }}
            cell={cells[position][align]}
            selected={place?.position === position && place.align === align}
            onSelect={() => setPlace({ position, align })}
          />
        ))}
      </div>
      <p role="status" className="tw:pt-1 tw:text-warn tw:empty:hidden">
        {headerParts(subscribe, { row: position, ...secondPage }).some(({ isCut }) => isCut) &&
          translate('settings.header-cut', 'This is more than fits in a line: what is too long ends with “…”.')}
      </p>
    </div>
  )
  // The editor's key changes with the place, so React mounts a new one for another cell; otherwise
  // its typing state would carry over. A cell that isn't stored yet is edited as an empty text,
  // and the minimum height keeps the footer row from moving much when the editor appears.
  return (
    <div className="tw:flex tw:flex-col tw:gap-4 tw:pt-4">
      {row('header')}
      <div className="tw:min-h-22">
        {place ? (
          <CellEditor
            key={`${place.position} ${place.align}`}
            path={['page', place.position, place.align]}
            cell={cells[place.position][place.align] ?? { text: '' }}
            placeholder={placeholder(place.align, translate)}
          />
        ) : (
          <p className="tw:pt-7 tw:text-center tw:text-faint-foreground">
            {translate('settings.choose-cell', 'Click on cell to edit')}
          </p>
        )}
      </div>
      {row('footer')}
    </div>
  )
})

/** How many pages at the start have neither header nor footer; what isn't a number of pages is not kept. */
const IntroPages = view('settings/intro-pages', (_props, { subscribe, dispatch, translate }) => {
  // A missing document or page lock counts as not locked. While locked, the field is disabled and
  // shown empty, though the stored number stays as it is.
  const locked = (subscribe('document')?.pageLock?.lockCount ?? 0) > 0
  const stored = subscribe('draft-settings').page?.introPages ?? 0
  // The stored number is taken on the first render; from then on the field shows what has been
  // typed.
  const [text, setText] = useState(String(stored))
  return (
    <SettingsRow
      htmlFor="section-intro-pages"
      label={translate('settings.intro-pages', 'Intro pages')}
      description={
        locked
          ? translate('settings.intro-pages-locked', 'Not supported when pages are locked')
          : translate('settings.intro-pages-hint', "No headers/footers, don't add to page count")
      }
    >
      <UiTextField
        id="section-intro-pages"
        type="number"
        min={0}
        disabled={locked}
        className="tw:w-20"
        value={locked ? '' : text}
        onChange={(value) => {
          // 3 and 0 are saved. 2.5, -1 or an emptied field give undefined: the field goes blank,
          // nothing is sent and the last saved number stays.
          const pages = typeof value === 'number' && Number.isInteger(value) && value >= 0 ? value : undefined
          setText(pages === undefined ? '' : String(pages))
          if (pages !== undefined)
            dispatch(event('change-draft-settings', { changes: [[['page', 'introPages'], pages]] }))
        }}
      />
    </SettingsRow>
  )
})

/** What stands above and below the text of every page that is printed. */
export const HeadersFootersPage = view('settings/headers-footers-page', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const { page } = subscribe('draft-settings')
  // Writes a single key below 'page', so its neighbours are left alone. The key is a plain string,
  // which the compiler doesn't check against the settings.
  const change = (key: string, value: unknown) =>
    dispatch(event('change-draft-settings', { changes: [[['page', key], value]] }))
  // firstPageSkip is stored the other way round: switched on it is 0, switched off 1. It is
  // compared with exactly 0, so a value that isn't set shows as off.
  return (
    <>
      <SwitchRow
        label={translate('settings.first-page', 'Show headers/footers on first page')}
        checked={page?.firstPageSkip === 0}
        onChange={(shown) => change('firstPageSkip', shown ? 0 : 1)}
      />
      <IntroPages />
      <SwitchRow
        label={translate('settings.continued', 'Show page breaks within scene as (CONTINUED)')}
        checked={page?.continuedMarks === true}
        onChange={(shown) => change('continuedMarks', shown)}
      />
      <CellTable />
    </>
  )
})
