/*
 * Settings for the layout of prose: heading alignment, first line indent, line spacing and the
 * citation style of exports. The first three are read from the document's format and written with
 * setFormat, while the citation style is read from the document and changed by an event of its
 * own. None of the rows keeps state, so they show what is stored.
 */
import { headingKinds } from '#domain/document'
import { citationStyle, citationStyles } from '#domain/notes'
import { event, view } from '#page/core'
import { SettingsRow, SwitchRow, UiAlert, UiSelect, UiToggleGroup } from '#page/kit'
import { setFormat } from './set-format'

/**
 * `on` and `off` are the numbers stored for the two positions of the switch, not flags.
 */
interface LayoutSwitchProps {
  field: 'firstIndent' | 'lineHeight'
  label: string
  on: number
  off: number
}

/**
 * The switch is on only if the stored number equals `on` exactly. With a line height of 1.5 or
 * none at all, double spacing shows as off, and the next press writes 2. Switching off writes the
 * `off` number and doesn't remove the field.
 */
const LayoutSwitch = view<LayoutSwitchProps>('settings/layout-switch', (props, context) => {
  const { field, label, on, off } = props
  return (
    <SwitchRow
      label={label}
      checked={context.subscribe('document-format').elements['general']?.[field] === on}
      onChange={(checked) => setFormat(context, ['general'], field, checked ? on : off)}
    />
  )
})

/**
 * The options take their labels from here, so a style added to citationStyles needs a name here
 * too. The names are the same in every language.
 */
const styleNames = { chicago: 'Chicago', apa: 'APA', mla: 'MLA' } as const

/** How references name their sources. */
export const CitationStyleRow = view('settings/citation-style-row', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const document = subscribe('document')
  // Without a choice this stays undefined, which lets the select show its placeholder and brings
  // up the alert while the footnotes are in sight.
  const chosen = document && citationStyle(document)
  const label = translate('settings.citation-style', 'Export Citation Style')
  const hint = translate('settings.citation-style-hint', 'This style applies to Word, PDF, and EPUB exports.')
  // In prose the footnotes stand beside the text until another tab is chosen.
  const seesFootnotes = (subscribe('right-sidebar')?.tab ?? 'footnotes') === 'footnotes'
  return (
    <>
      {!chosen && seesFootnotes && (
        <UiAlert
          icon="phosphor/info"
          title={translate('settings.citation-style-missing', 'Choose a citation style for this script')}
          label={hint}
        />
      )}
      <SettingsRow label={label} description={hint}>
        <UiSelect
          aria-label={label}
          placeholder={translate('settings.choose-citation-style', 'Choose a citation style...')}
          value={chosen}
          options={citationStyles.map((style) => ({ value: style, label: styleNames[style] }))}
          onChange={(style) => style && dispatch(event('choose-citation-style', { style }))}
        />
      </SettingsRow>
    </>
  )
})

/** How the text of a prose document is laid out, on screen and on paper. */
export const ProseLayoutPage = view('settings/prose-layout-page', (_props, context) => {
  // The toggle reads heading-1 alone but writes the title and all heading kinds at once. If their
  // alignments differ, it shows that of heading-1, and the next choice makes them alike in one
  // step that can be undone.
  const { subscribe, translate } = context
  const label = translate('settings.heading-alignment', 'Heading alignment')
  return (
    <>
      <SettingsRow label={label}>
        <UiToggleGroup
          aria-label={label}
          value={subscribe('document-format').elements['heading-1']?.align ?? 'left'}
          onChange={(align) => setFormat(context, ['title', ...headingKinds], 'align', align)}
          items={[
            { value: 'left', label: translate('align.Left', 'Left') },
            { value: 'center', label: translate('align.Center', 'Center') },
          ]}
        />
      </SettingsRow>
      <LayoutSwitch
        field="firstIndent"
        label={translate('settings.first-indent', 'First line indent')}
        on={0.5}
        off={0}
      />
      <LayoutSwitch
        field="lineHeight"
        label={translate('settings.double-spaced', 'Double spaced lines')}
        on={2}
        off={1.45}
      />
      <CitationStyleRow />
    </>
  )
})
