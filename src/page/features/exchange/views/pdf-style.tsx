/*
 * Holds the controls for how a script looks on paper and how its changes stand out. The values
 * come in as props and go out through the change callback, so PdfStyle and MarkStyle don't know
 * where the options are stored. Subscriptions serve only to decide which controls make sense for
 * the document at hand. The watermark alone passes through useTyping, because it is typed letter
 * by letter.
 */
import { paragraphsOfOrder } from '#domain/document'
import { scriptSetting, view } from '#page/core'
import { SettingsRow, UiCheckbox, UiSelect, UiTextField, useTyping } from '#page/kit'
import type { ExportOptions } from '../types'
import { scriptFonts } from './style-summary'

export interface PdfStyleProps extends ExportOptions {
  /**
   * Gets only the options that were changed, so the receiver has to merge them into the rest.
   */
  change: (changes: ExportOptions) => void
  /** How long typed letters rest before they are kept. */
  pause?: number
}

const Watermark = view<PdfStyleProps>('exchange/watermark', ({ watermark = '', change, pause }, { translate }) => {
  // What is typed lives in useTyping first and reaches the options through the callback. onBlur is
  // passed on so that the hook also learns when the field is left. An unset watermark is edited as
  // empty text.
  const { value, onChange, onBlur } = useTyping(watermark, (text) => change({ watermark: text }), pause)
  return (
    <UiTextField
      id="export-watermark"
      label={translate('export.watermark', 'Watermark')}
      maxLength={200}
      value={value}
      onChange={(typed) => onChange(String(typed ?? ''))}
      onBlur={onBlur}
    />
  )
})

/** How a script looks on paper, wherever that is kept. */
export const PdfStyle = view<PdfStyleProps>('exchange/pdf-style', ({ change, pause, ...options }, context) => {
  const { subscribe, translate } = context
  const { titlePage, sceneNumbers, noHighlights, withAlts, withComments, font, watermark } = options
  // Only the number of highlighted characters matters here; a missing setting counts as none.
  const highlighted = subscribe('script-setting', scriptSetting('highlightedCharacters'))
  // Because the writer wants it so, or because the pages are for one character.
  const hasHighlights = options.area === 'sides' || (highlighted?.size ?? 0) > 0
  // Scene numbers, highlights and font are left out for a prose edition. The box for alts needs at
  // least one paragraph with a nonempty list of them, and the one for comments needs a draft as
  // the topic. Hiding a control sends no change, so an option set earlier keeps its value while
  // its box is away.
  return (
    <div className="tw:flex tw:flex-col tw:gap-3">
      <UiCheckbox
        label={translate('export.title-page', 'Title page')}
        checked={titlePage}
        onChange={(checked) => change({ titlePage: checked })}
      />
      {!subscribe('prose-edition?') && (
        <>
          <UiCheckbox
            label={translate('export.scene-numbers', 'Scene numbers')}
            checked={sceneNumbers}
            onChange={(checked) => change({ sceneNumbers: checked })}
          />
          {hasHighlights && (
            <UiCheckbox
              label={translate('export.no-highlights', "Don't show character highlights")}
              checked={noHighlights === true}
              onChange={(checked) => change({ noHighlights: checked })}
            />
          )}
          <SettingsRow label={translate('export.font', 'Font')} htmlFor="export-font">
            <UiSelect
              id="export-font"
              value={font}
              options={Object.entries(scriptFonts).map(([value, label]) => ({ value, label }))}
              onChange={(value) => change({ font: value as ExportOptions['font'] })}
              align="end"
            />
          </SettingsRow>
        </>
      )}
      {paragraphsOfOrder({ document: subscribe('document') }).some(({ alts }) => alts?.length) && (
        <UiCheckbox
          label={translate('export.with-alts', 'With alts')}
          checked={withAlts === true}
          onChange={(checked) => change({ withAlts: checked })}
        />
      )}
      {subscribe('topic')[0] === 'drafts' && (
        <UiCheckbox
          label={translate('export.with-comments', 'With comments')}
          checked={withComments === true}
          onChange={(checked) => change({ withComments: checked })}
        />
      )}
      <Watermark {...{ watermark, change, pause }} />
    </div>
  )
})

export interface MarkStyleProps extends PdfStyleProps {
  /**
   * Offered in this order, and expected to hold at least one entry, since the first is what shows
   * when the stored color is unset or not offered.
   */
  colors: readonly NonNullable<ExportOptions['colorMode']>[]
}

/** What tells changes from the rest. */
export const MarkStyle = view<MarkStyleProps>('exchange/mark-style', (props, { subscribe, translate }) => {
  const { colors, colorMode, showStars = true, change } = props
  // The keys are plain strings, so the compiler won't notice a missing label. A new color mode
  // needs its entry here, or its option gets no text.
  const labels: Record<string, string> = {
    'by-author': translate('export.color-author', 'By Author'),
    'by-revision': translate('export.color-revision', 'By Revision'),
    'by-blue': translate('export.color-blue', 'All Blue'),
    none: translate('export.color-none', 'None'),
  }
  // With 'by-author' stored and only 'by-revision', 'by-blue' and 'none' offered, the list shows
  // 'by-revision'. That is display alone: the stored color stays until the user picks another.
  // Stars count as shown unless they were turned off, and a prose edition has no box for them.
  return (
    <>
      <SettingsRow label={translate('export.marks-color', 'Color text for changes')} htmlFor="export-changemark-color">
        <UiSelect
          id="export-changemark-color"
          value={colorMode && colors.includes(colorMode) ? colorMode : colors[0]}
          options={colors.map((value) => ({ value, label: labels[value]! }))}
          onChange={(value) => change({ colorMode: value as ExportOptions['colorMode'] })}
          align="end"
        />
      </SettingsRow>
      {!subscribe('prose-edition?') && (
        <UiCheckbox
          id="export-setting-stars"
          label={translate('export.stars', 'Show stars')}
          checked={showStars}
          onChange={(checked) => change({ showStars: checked })}
        />
      )}
    </>
  )
})
