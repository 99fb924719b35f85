import type { PageFormat } from '#domain/document'
import { papers, paperWords } from '#domain/layout'
import { type ViewContext, view } from '#page/core'
import { SettingsRow, UiSelect, UiSwitch, UiTextField, UiToggleGroup } from '#page/kit'
import { changeFormat, setFormat } from './set-format'

/** So many lines more or fewer than usual still make a page. */
const mostDifference = 3

const changePage = (context: ViewContext, changes: Partial<PageFormat>) =>
  changeFormat(
    context,
    Object.entries(changes).map(([field, value]) => [['page', field], value]),
  )

/** The paper, and what of it the text takes. */
const Paper = view('editor.components.settings/paper', (_props, context) => {
  const { subscribe, translate } = context
  const { page, paperWidth = page.width } = subscribe('document-format')
  const { paperSize = 'letter', lines, marginLeft } = page
  const usual = papers[paperSize].lines
  const paper = translate('layout.paper', 'Paper size')
  const characters = translate('layout.characters', 'characters per line')
  const margin = translate('layout.margin', 'left margin')
  const standard = translate('layout.standard', 'Standard')
  const modern = translate('layout.modern', 'Modern')
  return (
    <div className="tw:border-b tw:border-border tw:pb-4">
      <SettingsRow label={paper}>
        <UiToggleGroup
          aria-label={paper}
          value={paperSize}
          onChange={(size) => changePage(context, { paperSize: size, lines: papers[size].lines })}
          items={[
            { value: 'letter', label: translate('layout.letter', 'Letter') },
            { value: 'a4', label: 'A4' },
          ]}
        />
      </SettingsRow>
      <SettingsRow label={translate('layout.width', 'Page Layout')} htmlFor="page-layout-width">
        <UiSelect
          id="page-layout-width"
          value={String(paperWidth)}
          options={[
            { value: '60', label: `${standard} - 60 ${characters}` },
            { value: '61', label: `${modern} - 61 ${characters}` },
          ]}
          onChange={(value) => changePage(context, { width: Number(value) })}
          align="end"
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
          align="end"
        />
      </SettingsRow>
      <SettingsRow label={translate('layout.lines', 'Lines per page')} htmlFor="page-layout-lines">
        <UiTextField
          id="page-layout-lines"
          type="number"
          className="tw:w-20"
          min={usual - mostDifference}
          max={usual + mostDifference}
          value={lines}
          onChange={(value) => {
            if (typeof value === 'number' && Math.abs(value - usual) <= mostDifference)
              changePage(context, { lines: value })
          }}
        />
      </SettingsRow>
    </div>
  )
})

const spaces = [
  ['0', 'Page break'],
  ['1', '1'],
  ['1.5', '1½'],
  ['2', '2'],
] as const

/** How scene headings stand out. */
const SceneHeadings = view('editor.components.settings/scene-headings', (_props, context) => {
  const { subscribe, translate } = context
  const { spaceBefore = 1, newPage, bold } = subscribe('document-format').elements.scene ?? {}
  const weight = translate('layout.weight', 'Weight')
  return (
    <section
      aria-label={translate('layout.scene-headings', 'Scene Headings')}
      className="tw:border-b tw:border-border tw:py-4"
    >
      <h3 className="tw:text-xs tw:font-medium tw:text-faint-foreground">
        {translate('layout.scene-headings', 'Scene Headings')}
      </h3>
      <SettingsRow label={translate('editor.spacing-before', 'Spacing before')} htmlFor="scene-space">
        <UiSelect
          id="scene-space"
          value={newPage ? '0' : String(spaceBefore)}
          options={spaces.map(([value, label]) => ({
            value,
            label: value === '0' ? translate('layout.page-break', label) : label,
          }))}
          onChange={(value) =>
            changeFormat(context, [
              [['elements', 'scene', 'spaceBefore'], Number(value)],
              [['elements', 'scene', 'newPage'], value === '0'],
            ])
          }
          align="end"
        />
      </SettingsRow>
      <SettingsRow label={weight}>
        <UiToggleGroup
          aria-label={weight}
          value={bold ? 'bold' : 'regular'}
          onChange={(value) => setFormat(context, ['scene'], 'bold', value === 'bold')}
          items={[
            { value: 'regular', label: translate('layout.regular', 'Regular') },
            { value: 'bold', label: translate('format.b', 'Bold') },
          ]}
        />
      </SettingsRow>
    </section>
  )
})

interface SwitchProps {
  id: string
  label: string
  checked: boolean
  onChange: (on: boolean) => void
}

const Switch = ({ id, label, checked, onChange }: SwitchProps) => (
  <SettingsRow label={label} htmlFor={id}>
    <UiSwitch id={id} checked={checked} onChange={onChange} />
  </SettingsRow>
)

/** How the pages of a screenplay are filled, on screen and on paper. */
export const PageLayoutPage = view('editor.components.settings/page-layout', (_props, context) => {
  const { subscribe, translate } = context
  const { breakMidSentence, elements } = subscribe('document-format')
  const { autoContd, noContinuation } = elements.character ?? {}
  const contd = paperWords.contd
  return (
    <>
      <Paper />
      <SceneHeadings />
      <div className="tw:pt-4">
        <Switch
          id="layout-sentences"
          label={translate('layout.sentences', 'Break action and dialogue at the end of a sentence')}
          checked={!breakMidSentence}
          onChange={(on) => changeFormat(context, [[['breakMidSentence'], !on]])}
        />
        <Switch
          id="layout-contd"
          label={`${translate('layout.auto-contd', 'Automatically mark dialogue as')} ${contd}`}
          checked={autoContd === true}
          onChange={(on) => setFormat(context, ['character'], 'autoContd', on)}
        />
        <Switch
          id="layout-more"
          label={`${translate('layout.continuation', 'Mark dialogues across page breaks with')} ${paperWords.more}/${contd}`}
          checked={!noContinuation}
          onChange={(on) => setFormat(context, ['character'], 'noContinuation', !on)}
        />
      </div>
    </>
  )
})
