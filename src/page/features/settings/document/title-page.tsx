/*
 * Shows the title page as it will look and lets it be written there. Single lines are typed in
 * place, while the three blocks of several lines are buttons that open a CellEditor below the
 * page. What is typed goes to two places: title, subtitle and author to the script's record, and
 * the words before the author, the looks and the blocks to the draft settings. The only state kept
 * here is which block is being edited.
 */
import { type ReactNode, useState } from 'react'
import { ownWords } from '#domain/document'
import { event, view } from '#page/core'
import { cn, leaveField, shortPause, UiButtonGroup, useTyping } from '#page/kit'
import type { Cell, Script } from '#protocol'
import { CellEditor, cellLook } from './cell-editor'
import { TemplateText } from './template-text'
import { TitleImage } from './title-image-box'

/** Blocks of several lines, with what stands there while they are empty. */
const blocks = {
  extraInfo: ['Based on...', 'tw:text-center'],
  contactLeft: ['Left contact details', 'tw:text-left'],
  contact: ['Contact details', 'tw:text-right'],
} as const

/**
 * Also the names of the fields under `titlePage` in the draft settings, so renaming a key of
 * `blocks` changes where its text is read and written.
 */
type Block = keyof typeof blocks

/**
 * Handed to the CellEditor for the blocks. They are written just as they stand in a text, with
 * braces and inner spaces.
 */
const variables: ReadonlySet<string> = new Set([
  '{{ pg }}',
  '{{ script.title }}',
  '{{ script.subtitle }}',
  '{{ collated-revision-with-date }}',
  '{{ collated-revision }}',
])

interface LineProps {
  label: string
  value: string | undefined
  placeholder: string
  /**
   * Called only when `text` differs from `read`. `read` is passed along so that a caller can send
   * it with the change, as the line before the author does.
   */
  onChange: (text: string, read: string) => void
  className?: string
  /** At the end of the line, such as its look. */
  children?: ReactNode
}

/** A centred text that is written where it stands, and wraps as on paper. */
const Line = ({ label, value = '', placeholder, onChange, className, children }: LineProps) => {
  // Text that equals `read` is held back, so going through a line without changing it sends
  // nothing.
  const typing = useTyping(value, (text, read) => text !== read && onChange(text, read), shortPause)
  // A textarea, because an input can't wrap a long title. It still holds a single line of text:
  // line breaks, for instance from pasting, become spaces.
  return (
    <div className="tw:group tw:relative tw:w-full">
      <textarea
        aria-label={label}
        value={typing.value}
        placeholder={placeholder}
        rows={1}
        className={cn(
          'tw:written tw:block tw:min-h-7 tw:touch:min-h-11 tw:w-full tw:resize-none tw:rounded-md tw:bg-transparent tw:py-1 tw:touch:py-3 tw:text-center tw:leading-5 tw:outline-none tw:transition-colors tw:field-sizing-content tw:hover:bg-light-ui-off tw:focus:bg-light-ui-off',
          // The text keeps clear of what stands at its end.
          children !== undefined && 'tw:md:px-18',
          className,
        )}
        onChange={({ target }) => typing.onChange(target.value.replaceAll('\n', ' '))}
        onBlur={typing.onBlur}
        onKeyDown={leaveField}
      />
      {children && (
        <span className="tw:absolute tw:top-0 tw:right-0 tw:max-md:static tw:max-md:flex tw:max-md:justify-center">
          {children}
        </span>
      )}
    </div>
  )
}

interface LookProps {
  /**
   * The first half of a field name: "title" and "Bold" together give `titleBold`.
   */
  field: 'title' | 'subtitle'
  /**
   * Names the group for screen readers, since the title and the subtitle have the same buttons.
   */
  label: string
}

const Look = view<LookProps>('settings/look', ({ field, label }, { subscribe, dispatch, translate }) => {
  const { titlePage = {} } = subscribe('draft-settings')
  // The words are used three times: as the end of the field name, as the value of the button and
  // in the translation key `format.Bold`. They can't be changed for the sake of the wording alone.
  const marks = [
    ['Bold', 'phosphor/text-b'],
    ['Underline', 'phosphor/text-underline'],
  ] as const
  // Each press writes both marks in one event. If only Bold is on for the title, `titleBold`
  // becomes true and `titleUnderline` becomes false, so a mark that was switched off is stored as
  // false.
  return (
    <UiButtonGroup
      size="sm"
      aria-label={`${translate('settings.text-formatting', 'Text formatting')}: ${label}`}
      value={marks.flatMap(([mark]) => (titlePage[`${field}${mark}`] ? [mark] : []))}
      onChange={(on) =>
        dispatch(
          event('change-draft-settings', {
            changes: marks.map(([mark]) => [['titlePage', `${field}${mark}`], on.includes(mark)] as const),
          }),
        )
      }
      items={marks.map(([value, icon]) => ({ value, icon, tooltip: translate(`format.${value}`, value) }))}
    />
  )
})

interface BlockBoxProps {
  block: Block
  /**
   * Undefined until something has been stored for the block. That looks the same as a cell with
   * empty text.
   */
  cell: Cell | undefined
  selected: boolean
  onSelect: () => void
}

/**
 * Only shows the block and reports a press; the writing happens in the CellEditor. That way
 * variables can appear here as samples while the editor works on the stored text.
 */
const BlockBox = view<BlockBoxProps>('settings/block-box', (props, { translate }) => {
  const { block, cell, selected, onSelect } = props
  // The placeholder is also the English fallback for the translation `title-page.` and the block's
  // name.
  const [placeholder, align] = blocks[block]
  return (
    <button
      type="button"
      aria-pressed={selected}
      className={cn(
        'tw:written tw:min-h-9 tw:touch:min-h-11 tw:min-w-0 tw:flex-1 tw:rounded-md tw:border tw:border-dashed tw:border-dark-ui-off tw:px-2 tw:py-1.5 tw:break-words tw:whitespace-pre-wrap tw:transition-colors tw:hover:border-input tw:aria-pressed:border-ring',
        align,
        cellLook(cell),
      )}
      onClick={onSelect}
    >
      {cell?.text ? (
        <TemplateText text={cell.text} />
      ) : (
        <span className="tw:font-ui tw:text-faint-foreground">{translate(`title-page.${block}`, placeholder)}</span>
      )}
    </button>
  )
})

/** The first page as it will be printed, to be written in place. */
export const TitlePage = view('settings/title-page', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  // Undefined until a block is pressed, so no editor shows at first. Pressing the same block again
  // leaves it open.
  const [block, setBlock] = useState<Block>()
  const { titlePage = {} } = subscribe('draft-settings')
  const script = subscribe('current-script')
  // Has to stay below `useState`, as React needs its hooks called in the same order on every
  // render.
  if (!script) return null
  // For the fields of the script itself. The callers trim the text first; an emptied subtitle or
  // author is stored as undefined, but an emptied title as an empty string.
  const changeScript = (changes: Partial<Script>) =>
    dispatch(event('update-script-record', { scriptId: script.id, changes }))
  // Ties a block to its cell and to the selection, so the three boxes differ only by name and at
  // most one is marked.
  const box = (name: Block) => (
    <BlockBox block={name} cell={titlePage[name]} selected={name === block} onSelect={() => setBlock(name)} />
  )
  // Gives the class or a falsy value, which `cn` leaves out.
  const underline = (on: boolean | undefined) => on && 'tw:underline'
  const bold = (on: boolean | undefined) => on && 'tw:font-bold'
  // The words before the author fall back to the document's own "Written by" only while nothing is
  // stored, so a line that was emptied on purpose stays empty. The editor is keyed by its block:
  // changing blocks starts a fresh one, and nothing half typed is carried over to another field.
  return (
    <div className="tw:flex tw:flex-col tw:gap-4">
      <div
        id="title-page-page"
        className="tw:flex tw:flex-col tw:items-center tw:gap-2 tw:rounded-sheet tw:bg-page tw:px-6 tw:pt-8 tw:pb-6 tw:shadow-page"
      >
        <TitleImage />
        <span className="tw:h-4" />
        <Line
          label={translate('title-page.title', 'Title')}
          placeholder={translate('title-page.untitled', 'Untitled')}
          value={script.title}
          className={cn('tw:uppercase', bold(titlePage.titleBold), underline(titlePage.titleUnderline))}
          onChange={(title) => changeScript({ title: title.trim() })}
        >
          <Look field="title" label={translate('title-page.title', 'Title')} />
        </Line>
        <Line
          label={translate('title-page.subtitle', 'Subtitle')}
          placeholder={translate('title-page.subtitle', 'Subtitle')}
          value={script.subtitle}
          className={cn(bold(titlePage.subtitleBold), underline(titlePage.subtitleUnderline))}
          onChange={(subtitle) => changeScript({ subtitle: subtitle.trim() || undefined })}
        >
          <Look field="subtitle" label={translate('title-page.subtitle', 'Subtitle')} />
        </Line>
        <span className="tw:h-2" />
        <Line
          label={translate('title-page.written-by', 'Written by')}
          placeholder={translate('title-page.written-by', 'Written by')}
          value={titlePage.writtenBy ?? ownWords(subscribe('document')).say('Written by')}
          onChange={(text, read) =>
            dispatch(event('change-draft-settings', { changes: [[['titlePage', 'writtenBy'], text, read]] }))
          }
        />
        <Line
          label={translate('title-page.author', 'Author')}
          placeholder={translate('title-page.author', 'Author')}
          value={script.writtenBy}
          onChange={(writtenBy) => changeScript({ writtenBy: writtenBy.trim() || undefined })}
        />
        <span className="tw:h-2" />
        <div className="tw:flex tw:w-2/3">{box('extraInfo')}</div>
        <span className="tw:h-16" />
        <div className="tw:flex tw:w-full tw:gap-4">
          {box('contactLeft')}
          {box('contact')}
        </div>
      </div>
      {block && (
        <CellEditor
          key={block}
          path={['titlePage', block]}
          multiLine
          cell={titlePage[block] ?? { text: '' }}
          placeholder={translate(`title-page.${block}`, blocks[block][0])}
          variables={variables}
        />
      )}
    </div>
  )
})
