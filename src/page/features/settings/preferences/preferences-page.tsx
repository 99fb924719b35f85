import { scriptFont, scriptFonts } from '#domain/document'
import { event, saveSetting, setting, type ViewContext, view } from '#page/core'
import { elementName } from '#page/editor'
import { lazyPart, SettingSwitch, SettingsRow, UiKitButton, UiSelect, UiToggleGroup } from '#page/kit'
import { SpellingSettings } from '../../spelling'
import { highestZoom, isSqueezed, lowestZoom, noRoomText, zoomLabels, zoomSetting } from './zoom'

const SchedulePreferences = lazyPart(async () => (await import('./schedule-preferences')).SchedulePreferences)

export const Theme = view('settings/theme', (_props, { subscribe, dispatch, translate }) => (
  <SettingsRow id="settings-themes" label={translate('settings.theme', 'Theme')}>
    <UiToggleGroup
      aria-label={translate('settings.theme', 'Theme')}
      value={subscribe('user-setting', setting('display', 'theme')) ?? 'system'}
      onChange={(value) => dispatch(saveSetting(setting('display', 'theme'), value))}
      items={[
        { value: 'day', label: translate('settings.theme-light', 'Light') },
        { value: 'system', label: translate('settings.theme-system', 'System') },
        { value: 'night', label: translate('settings.theme-dark', 'Dark') },
      ]}
    />
  </SettingsRow>
))

const Zoom = view('settings/zoom', (_props, { subscribe, dispatch, translate }) => {
  const level = subscribe('user-setting', zoomSetting) ?? 0
  const hasNoRoom = subscribe('draft-ready?') && isSqueezed(subscribe)
  const label = translate('settings.zoom', 'Page Zoom Level')
  return (
    <SettingsRow id="settings-zoom-level" label={label} description={hasNoRoom ? noRoomText(translate) : undefined}>
      <UiSelect
        aria-label={label}
        value={level}
        options={zoomLabels.map(([value, text]) => ({ value, label: text }))}
        onChange={(value) => dispatch(event('set-zoom-level', { level: value ?? 0 }))}
      />
      <input
        type="range"
        aria-label={label}
        min={lowestZoom}
        max={highestZoom}
        value={level}
        className="tw:w-32 tw:accent-primary"
        onChange={({ target }) => dispatch(event('set-zoom-level', { level: target.valueAsNumber }))}
      />
    </SettingsRow>
  )
})

const ScriptFont = view('settings/script-font', (_props, { subscribe, dispatch, translate, appId }) => (
  <SettingsRow
    id="settings-fonts"
    label={translate('settings.font', 'Script font')}
    description={translate('settings.font-hint', 'Only affects editor, not exports')}
    htmlFor="setting-font"
  >
    <UiSelect
      id="setting-font"
      value={scriptFont(subscribe('user-setting', setting('display', 'font')), appId)}
      options={Object.entries(scriptFonts[appId]).map(([value, label]) => ({ value, label }))}
      onChange={(value) => {
        dispatch(saveSetting(setting('display', 'font'), value))
        dispatch(event('script-font-change'))
      }}
    />
  </SettingsRow>
))

const flowKinds = [
  ['action', 'Action is followed by'],
  ['dialogue', 'Dialogue is followed by'],
] as const

const ScriptFlow = view('settings/script-flow', (_props, { subscribe, dispatch, translate }) => (
  <section className="tw:border-t tw:border-border tw:pt-4">
    <h3 className="tw:font-semibold">{translate('settings.flow', 'Script Flow')}</h3>
    <p className="tw:pb-2 tw:text-xs tw:text-faint-foreground">
      {translate('settings.flow-hint', 'Set which element comes next when you hit Return/Enter')}
    </p>
    {flowKinds.map(([kind, label]) => (
      <SettingsRow key={kind} label={translate(`settings.flow-${kind}`, label)}>
        <UiSelect
          aria-label={translate(`settings.flow-${kind}`, label)}
          value={subscribe('next-element', kind)}
          options={subscribe('document-elements').map((element) => ({
            value: element.kind,
            label: elementName(element, translate),
          }))}
          onChange={(next) => next && dispatch(event('choose-next-element', { kind, next }))}
        />
      </SettingsRow>
    ))}
  </section>
))

const Palette = view('settings/palette', (_props, { subscribe, dispatch, translate }) => {
  const label = translate('settings.palette', 'Formatting Palette')
  return (
    <SettingsRow label={label} description={translate('settings.palette-hint', 'Popup appears when text is selected')}>
      <UiToggleGroup
        aria-label={label}
        value={subscribe('format-bubble-mode?') ? 'popup' : 'fixed'}
        onChange={(value) => dispatch(saveSetting(setting('editor', 'palettePopup'), value === 'popup'))}
        items={[
          { value: 'fixed', label: translate('settings.palette-fixed', 'Fixed') },
          { value: 'popup', label: translate('settings.palette-popup', 'Popup') },
        ]}
      />
    </SettingsRow>
  )
})

const CondensedHeaders = view('settings/condensed-headers', (_props, { subscribe, dispatch, translate }) => {
  const label = translate('settings.condensed', 'Headers and footers')
  return (
    <SettingsRow label={label}>
      <UiToggleGroup
        aria-label={label}
        value={subscribe('user-setting', setting('display', 'condensedHeaders')) === true ? 'condensed' : 'full'}
        onChange={(value) => {
          dispatch(saveSetting(setting('display', 'condensedHeaders'), value === 'condensed'))
          dispatch(event('layout-change', { force: true }))
        }}
        items={[
          { value: 'condensed', label: translate('settings.condensed-on', 'Condensed') },
          { value: 'full', label: translate('settings.condensed-off', 'Full') },
        ]}
      />
    </SettingsRow>
  )
})

/** On a narrow window a page either keeps its lines and shrinks, or its lines run to the window's edge. */
const SmartZoom = view('settings/smart-zoom', (_props, { subscribe, translate }) => {
  const isOn = subscribe('user-setting', setting('display', 'smartZoom')) === true
  return (
    <SettingSwitch
      setting={setting('display', 'smartZoom')}
      label={
        isOn
          ? translate('settings.smart-zoom-on', 'Smart Zoom mode is active')
          : translate('settings.smart-zoom-off', 'Smart Zoom mode off')
      }
      description={
        isOn
          ? translate(
              'settings.smart-zoom-on-hint',
              'This makes sure your screen state is respected in terms of line count, width, and position, which may appear as if your zoom setting is non-functional.',
            )
          : translate(
              'settings.smart-zoom-off-hint',
              'Your line widths do not match a regular page from a document, thus page count and page breaks have been disabled. Document structure may differ if viewed from another device.',
            )
      }
      then={event('layout-change', { force: true })}
    />
  )
})

const CharacterColors = view('settings/character-colors', (_props, { dispatch, translate }) => (
  <SettingsRow
    label={translate('settings.characters', 'Highlight characters')}
    description={translate('settings.characters-hint', 'Color highlight character lines in the script')}
  >
    <UiKitButton
      variant="outline"
      label={translate('settings.characters-edit', 'Edit Colors...')}
      onClick={() => {
        dispatch(event('close-modal'))
        dispatch(event('open-modal', { modalKey: 'highlight-characters' }))
      }}
    />
  </SettingsRow>
))

const writingRows = ({ translate, appId }: ViewContext) => (
  <>
    <SettingSwitch
      setting={setting('editor', 'autoCapitalizeDisabled')}
      inverse
      label={translate('settings.capitalize', 'Auto-Capitalize')}
      description={translate('settings.capitalize-hint', 'Automatically capitalize the first letter of each sentence.')}
    />
    {appId === 'quorvel' && (
      <SettingSwitch
        setting={setting('editor', 'smartQuotes')}
        label={translate('settings.smart-quotes', 'Smart quotes / em-dash')}
        description={translate(
          'settings.smart-quotes-hint',
          'Replace straight quotes (" \') with their opening and closing variants. Turn two dashes into an em-dash.',
        )}
      />
    )}
  </>
)

const PageLook = view('settings/page-look', (_props, { subscribe, appId }) => (
  <section>
    <Theme />
    <Zoom />
    {appId !== 'quorvel' && subscribe('narrow-window?') && <SmartZoom />}
    <ScriptFont />
  </section>
))

const ElementMenu = view('settings/element-menu', (_props, { translate }) => (
  <SettingSwitch
    setting={setting('editor', 'elementMenuHidden')}
    inverse
    label={translate('settings.element-menu', 'Element Menu')}
    description={translate('settings.element-menu-hint', 'Icon next to paragraphs')}
  />
))

/** Beside the text of a phone: what of it can be seen there. */
export const ViewMenu = () => (
  <div className="tw:px-5 tw:pb-4">
    <PageLook />
    <ElementMenu />
  </div>
)

/** How the page looks and what it does while one writes. It belongs to the account, not to a script. */
export const PreferencesPage = view('settings/preferences-page', (_props, context) => {
  const { subscribe, translate, appId } = context
  const screenplay = appId !== 'quorvel'
  if (subscribe('document-kind') === 'schedule') return <SchedulePreferences />
  return (
    <div className="tw:flex tw:flex-col tw:gap-4">
      <PageLook />
      <section className="tw:border-t tw:border-border tw:pt-4">
        <SettingSwitch
          setting={setting('wordCount')}
          label={translate('settings.word-count', 'Show word count')}
          description={translate('settings.word-count-hint', 'Appears in lower-right corner')}
        />
        {screenplay && (
          <SettingSwitch
            setting={setting('unassignedSceneNumbers')}
            label={translate('settings.scene-numbers', 'Show unassigned scene numbers')}
          />
        )}
        <Palette />
        <ElementMenu />
        {screenplay && <CondensedHeaders />}
        {screenplay && subscribe('current-script-id') && <CharacterColors />}
      </section>
      <section className="tw:border-t tw:border-border tw:pt-4">{writingRows(context)}</section>
      {screenplay && <ScriptFlow />}
      <SpellingSettings />
    </div>
  )
})
