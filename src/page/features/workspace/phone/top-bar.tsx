import { documentTitle } from '#domain/document'
import { useClickActions, view } from '#page/core'
import { UiDropdown, UiKitButton } from '#page/kit'
import { SyncStatus } from '../../drafts'
import { TextTools } from '../format/text-tools'

/** While one writes: the formatting, in a row that scrolls sideways. */
const FormattingRow = view('editor.components.narrow/format', (_props, { translate }) => (
  <div
    role="toolbar"
    aria-label={translate('format.toolbar', 'Formatting toolbar')}
    className="tw:no-scrollbar tw:flex tw:h-12 tw:shrink-0 tw:items-center tw:overflow-x-auto tw:border-b tw:border-border"
  >
    <TextTools />
  </div>
))

const TitleBar = view('editor.components.narrow/document-header', (_props, context) => {
  const { subscribe, translate, system } = context
  const { navigateOnClick } = useClickActions()
  const script = subscribe('current-script')
  const draft = subscribe('current-draft')
  const menu = Object.values(system.registry('documentMenu')).map((entry) => entry(context))
  return (
    <header className="tw:flex tw:h-14 tw:shrink-0 tw:items-center tw:pr-4">
      <UiKitButton
        variant="quiet"
        size="touch"
        icon="phosphor/caret-left"
        tooltip={translate('nav-bar.home', 'Go to Desk')}
        onClick={navigateOnClick(['desk', 'back'])}
      />
      <div className="tw:min-w-0 tw:flex-1">
        <p className="tw:written tw:truncate tw:text-base tw:leading-5">
          {script && documentTitle(script, { translate })}
        </p>
        <p className="tw:truncate tw:text-xs tw:text-muted-foreground">
          {draft?.mainDraft
            ? translate('draft.main', 'Main Draft')
            : draft && translate('draft.branch-copy', 'Branch Copy')}
        </p>
      </div>
      <UiDropdown size="touch" align="end" tooltip={translate('narrow.menu', 'Document menu')} items={menu} />
      <UiKitButton
        variant="quiet"
        size="touch"
        icon="phosphor/sliders-horizontal"
        tooltip={translate('nav-bar.settings', 'Settings')}
        event={['open-settings', {}]}
      />
      <span className="tw:ml-1">
        <SyncStatus size={24} />
      </span>
    </header>
  )
})

/** The one bar above the text. */
export const PhoneTopBar = view('editor.components.narrow/top', (_props, { subscribe }) =>
  subscribe('writing?') ? <FormattingRow /> : <TitleBar />,
)
