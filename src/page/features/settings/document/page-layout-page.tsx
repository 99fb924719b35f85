/*
 * Lets people set the template, width, margin and scene headings of a screenplay and how its
 * dialogue is broken and continued. Values are read from the format in force, and the controls
 * keep no copy of them. Changes go out through three helpers: changePage for measures of the page,
 * setFormat for one property of named elements, and changeFormat for explicit paths, several at
 * once if needed.
 */
import { paperWords } from '#domain/layout'
import { view } from '#page/core'
import { SettingsRow, SwitchRow, UiSelect, UiToggleGroup } from '#page/kit'
import { paperFormat } from '../live-page/sheet'
import { changePage, PageStage } from './page-stage'
import { changeFormat, setFormat } from './set-format'

/** The choices of a page stand below each other, one as wide as the next. */
const choiceWidth = 'tw:w-72 tw:max-w-[50vw]'

/** Measures that people ask for by name; what the ruler made stands among them. */
const named = (options: readonly { value: string; label: string }[], value: number, unit: string) =>
  options.some((option) => option.value === String(value))
    ? options
    : [...options, { value: String(value), label: `${value} ${unit}` }]

const Measures = view('settings/measures', (_props, context) => {
  const { translate } = context
  // The width counts characters per line; the margin is in tenths of an inch, as the options show:
  // 12.5 stands for 1.25".
  const { width, marginLeft } = paperFormat(context).page
  // Used in the labels of the fixed widths and again as the unit that `named` puts behind any
  // other width.
  const characters = translate('layout.characters', 'characters per line')
  const margin = translate('layout.margin', 'left margin')
  const standard = translate('layout.standard', 'Standard')
  const modern = translate('layout.modern', 'Modern')
  const template = translate('layout.template', 'Elements template')
  // The selects work with strings, so numbers are converted on the way in and back with Number()
  // on the way out. A width other than 60 or 61 gets an option of its own: 58 adds '58 characters
  // per line', so that the select can show it. Without a stored template 'television' is shown,
  // but nothing is written until someone chooses.
  return (
    <>
      <SettingsRow label={template} htmlFor="page-layout-template">
        <UiSelect
          id="page-layout-template"
          value={context.subscribe('elements-template') ?? 'television'}
          options={[
            { value: 'film', label: translate('layout.film', 'Film screenplay') },
            { value: 'television', label: translate('layout.television', 'Television screenplay') },
          ]}
          onChange={(value) => changeFormat(context, [[['elementsTemplate'], value]])}
          className={choiceWidth}
        />
      </SettingsRow>
      <SettingsRow label={translate('layout.width', 'Page Layout')} htmlFor="page-layout-width">
        <UiSelect
          id="page-layout-width"
          value={String(width)}
          options={named(
            [
              { value: '60', label: `${standard} - 60 ${characters}` },
              { value: '61', label: `${modern} - 61 ${characters}` },
            ],
            width,
            characters,
          )}
          onChange={(value) => changePage(context, { width: Number(value) })}
          className={choiceWidth}
        />
      </SettingsRow>
      <SettingsRow label={translate('layout.margins', 'Page Margins')} htmlFor="page-layout-margin">
        <UiSelect
          id="page-layout-margin"
          value={String(marginLeft)}
          options={[
            { value: '15', label: `${standard} - 1.5" ${margin}` },
            { value: '12.5', label: `${modern} - 1.25" ${margin}` },
            { value: '10', label: `${translate('layout.narrow', 'Narrow')} - 1.0" ${margin}` },
          ]}
          onChange={(value) => changePage(context, { marginLeft: Number(value) })}
          className={choiceWidth}
        />
      </SettingsRow>
    </>
  )
})

/**
 * Values and fallback labels for the space before a scene heading. '0' doesn't mean headings
 * without space: it is the choice of a new page.
 */
const spaces = [
  ['0', 'Page break'],
  ['1', '1'],
  ['1.5', '1½'],
  ['2', '2'],
] as const

/** How scene headings stand out. */
const SceneHeadings = view('settings/scene-headings', (_props, context) => {
  const { translate } = context
  // Without a format for scenes the space is 1 and the other two are undefined, so the controls
  // show '1' and 'regular'.
  const { spaceBefore = 1, newPage, bold } = paperFormat(context).elements.scene ?? {}
  const label = translate('layout.scene-headings', 'Scene Headings')
  // The select covers two settings, and both are written in one call: '1.5' gives spaceBefore 1.5
  // and newPage false, '0' gives 0 and true. newPage takes precedence in what is shown, so writing
  // the space alone would leave the select on 'Page break'.
  return (
    <SettingsRow label={label}>
      <UiSelect
        id="scene-space"
        aria-label={translate('editor.spacing-before', 'Spacing before')}
        value={newPage ? '0' : String(spaceBefore)}
        options={spaces.map(([value, lines]) => ({
          value,
          label:
            value === '0'
              ? translate('layout.page-break', lines)
              : `${translate('editor.spacing-before', 'Spacing before')} ${lines}`,
        }))}
        onChange={(value) =>
          changeFormat(context, [
            [['elements', 'scene', 'spaceBefore'], Number(value)],
            [['elements', 'scene', 'newPage'], value === '0'],
          ])
        }
      />
      <UiToggleGroup
        aria-label={translate('layout.weight', 'Weight')}
        value={bold ? 'bold' : 'regular'}
        onChange={(value) => setFormat(context, ['scene'], 'bold', value === 'bold')}
        items={[
          { value: 'regular', label: translate('layout.regular', 'Regular') },
          { value: 'bold', label: translate('format.b', 'Bold') },
        ]}
      />
    </SettingsRow>
  )
})

/** How the pages of a screenplay are filled, on screen and on paper. */
export const PageLayoutPage = view('settings/page-layout-page', (_props, context) => {
  const { subscribe, translate } = context
  const { breakMidSentence, elements } = subscribe('document-format')
  // The empty object covers a format without an entry for characters; both flags are then
  // undefined.
  const { autoContd, noContinuation } = elements.character ?? {}
  // The marks come from paperWords and stand untranslated behind the translated labels.
  const contd = paperWords.contd
  // breakMidSentence and noContinuation say the opposite of their switches, so they are negated
  // both when read and when written: switching sentence breaks on stores breakMidSentence as
  // false. Left unset, these two show as on, while autoContd shows as off because it is compared
  // with true.
  return (
    <>
      <PageStage />
      <div className="tw:pt-2">
        <Measures />
        <SceneHeadings />
        <SwitchRow
          label={translate('layout.sentences', 'Break action and dialogue at the end of a sentence')}
          checked={!breakMidSentence}
          onChange={(on) => changeFormat(context, [[['breakMidSentence'], !on]])}
        />
        <SwitchRow
          label={`${translate('layout.auto-contd', 'Automatically mark dialogue as')} ${contd}`}
          checked={autoContd === true}
          onChange={(on) => setFormat(context, ['character'], 'autoContd', on)}
        />
        <SwitchRow
          label={`${translate('layout.continuation', 'Mark dialogues across page breaks with')} ${paperWords.more}/${contd}`}
          checked={!noContinuation}
          onChange={(on) => setFormat(context, ['character'], 'noContinuation', !on)}
        />
      </div>
    </>
  )
})
