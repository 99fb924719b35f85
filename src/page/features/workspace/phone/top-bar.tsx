import { documentTitle } from '#domain/document'
import { event, useClickActions, view } from '#page/core'
import { UiDropdown, UiIcon, UiKitButton } from '#page/kit'
import { draftName, SyncStatus } from '../../drafts'
import { TextTools } from '../format/text-tools'
import { menuItems } from '../menu-items'
import { keyboardFlag } from './screen-keyboard'
import { documentView, draftsView, lookView } from './state'

/** While one writes: the formatting, in a row that scrolls sideways. */
export const FormattingRow = view('workspace/formatting-row', (_props, { translate }) => (
  <div
    role="toolbar"
    aria-label={translate('format.toolbar', 'Formatting toolbar')}
    // More tools than fit go out of sight softly, so that one swipes for them.
    className="tw:no-scrollbar tw:flex tw:h-12 tw:min-w-0 tw:shrink-0 tw:items-center tw:overflow-x-auto tw:mask-r-from-[calc(100%-40px)] tw:after:w-10 tw:after:shrink-0 tw:sm:shrink"
  >
    <TextTools />
  </div>
))

const TitleBar = view('workspace/title-bar', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const { navigateOnClick } = useClickActions()
  const script = subscribe('current-script')
  const draft = subscribe('current-draft')
  const version = subscribe('shown-version-title')
  const shown = subscribe('narrow-view')
  const toggle = (panel: string) => event('set-narrow-view', { view: shown === panel ? documentView : panel })
  const menu = menuItems(context, 'documentMenu')
  return (
    <header data-area className="tw:flex tw:h-14 tw:shrink-0 tw:items-center tw:pr-2.5">
      <UiKitButton
        variant="quiet"
        size="touch"
        icon="phosphor/caret-left"
        tooltip={translate('nav-bar.home', 'Go to Desk')}
        onClick={navigateOnClick(['desk', 'back'])}
      />
      <button
        type="button"
        aria-expanded={shown === draftsView}
        className="tw:h-11 tw:min-w-0 tw:flex-1 tw:text-left"
        onClick={() => dispatch(toggle(draftsView))}
      >
        <span className="tw:written tw:block tw:truncate tw:text-base tw:leading-5">
          {script && documentTitle(script, { translate })}
        </span>
        <span className="tw:flex tw:items-center tw:gap-1 tw:text-xs tw:whitespace-nowrap tw:text-muted-foreground">
          {draft?.mainDraft ? translate('draft.main', 'Main Draft') : draft && draftName(context, draft.id)}
          {version && <b className="tw:truncate tw:font-medium">· {version}</b>}
          <UiIcon icon="phosphor/caret-down" size={12} />
        </span>
      </button>
      <UiDropdown size="touch" align="end" tooltip={translate('narrow.menu', 'Document menu')} items={menu} />
      <UiKitButton
        variant="quiet"
        size="touch"
        icon="phosphor/sliders-horizontal"
        tooltip={translate('narrow.view', 'View')}
        pressed={shown === lookView}
        event={toggle(lookView)}
      />
      <span className="tw:ml-2.5">
        <SyncStatus size={24} />
      </span>
    </header>
  )
})

/** The one bar above the text. With a keyboard on the screen all tools stand on it, under the thumb. */
export const PhoneTopBar = view('workspace/phone-top-bar', (_props, { subscribe }) => {
  if (!subscribe('writing?')) return <TitleBar />
  if (subscribe('ui-flag-open?', keyboardFlag)) return null
  return (
    <div className="tw:shrink-0 tw:border-b tw:border-border">
      <FormattingRow />
    </div>
  )
})
