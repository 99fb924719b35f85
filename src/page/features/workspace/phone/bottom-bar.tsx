import type { Id } from '#domain/ids'
import { entriesHere, event, view } from '#page/core'
import { cn, type IconId, UiIcon, UiKitButton } from '#page/kit'
import { ElementTool } from '../format/element-tool'
import { HistoryTools } from '../format/history-tools'
import { keyboardFlag } from './screen-keyboard'
import { documentView } from './state'
import { FormattingRow } from './top-bar'

const bar = 'tw:grid tw:shrink-0 tw:border-t tw:border-border'
/** Whole phones have a line to swipe at the lower edge. */
const aboveEdge = 'tw:h-19 tw:pb-5'

/** A phone has neither Escape nor arrows: the line is taken as it is offered, or stays as it was typed. */
const CompletionTools = view<{ paragraphId: Id }>('workspace/completion-tools', ({ paragraphId }, { translate }) => (
  <span className="tw:flex tw:justify-self-end">
    <UiKitButton
      variant="quiet"
      size="touch"
      icon="phosphor/x"
      keepFocus
      tooltip={translate('narrow.no-completion', 'Close suggestions')}
      event={event('close-completion')}
    />
    <UiKitButton
      variant="quiet"
      size="touch"
      icon="phosphor/check"
      keepFocus
      className="tw:text-primary-text"
      tooltip={translate('narrow.complete', 'Use suggestion')}
      event={event('choose-completion', { paragraphId })}
    />
  </span>
))

/** Ends the writing; while the line offers its endings, they come first. */
const EndTools = view('workspace/end-tools', (_props, { subscribe, translate }) => {
  const paragraphId = subscribe('focused-paragraph-id')
  if (paragraphId && subscribe('completion', paragraphId)) return <CompletionTools paragraphId={paragraphId} />
  return (
    <UiKitButton
      variant="link"
      className="tw:h-11 tw:justify-self-end tw:px-3"
      label={translate('narrow.done', 'Done')}
      event={event('blur-editor')}
    />
  )
})

/** While one writes: the element, the way back, and the end of it. */
const WritingBar = view<{ onKeyboard?: boolean }>('workspace/writing-bar', ({ onKeyboard }) => (
  <div
    className={cn(
      bar,
      onKeyboard ? 'tw:h-12 tw:sm:border-t-0 tw:sm:border-l' : aboveEdge,
      'tw:grid-cols-[1fr_auto_1fr] tw:items-center tw:px-2',
    )}
  >
    <span className="tw:justify-self-start">
      <ElementTool />
    </span>
    <span className="tw:flex tw:justify-center">
      <HistoryTools />
    </span>
    <EndTools />
  </div>
))

interface PhoneTabProps {
  name: string
  label: string
  icon: IconId
}

const PhoneTab = view<PhoneTabProps>('workspace/phone-tab', ({ name, label, icon }, context) => {
  const { subscribe, dispatch, translate } = context
  return (
    <button
      type="button"
      role="tab"
      aria-selected={subscribe('narrow-view') === name}
      className="tw:relative tw:grid tw:content-center tw:justify-items-center tw:gap-1 tw:font-medium tw:text-muted-foreground tw:aria-selected:text-primary-text tw:aria-selected:before:absolute tw:aria-selected:before:inset-x-4 tw:aria-selected:before:-top-px tw:aria-selected:before:h-0.5 tw:aria-selected:before:bg-mark"
      onClick={() => dispatch(event('set-narrow-view', { view: name }))}
    >
      <UiIcon icon={icon} size={20} />
      <span className="tw:max-w-full tw:truncate">{translate(`sidebar.${name}`, label)}</span>
    </button>
  )
})

const PhoneTabs = view('workspace/phone-tabs', (_props, { subscribe, system, translate }) => {
  const panels = entriesHere(system.registry('sidebarTabs'), subscribe)
    .flatMap(([name, { phone, label, hidden }]) => (phone && !hidden?.(subscribe) ? [{ name, label, ...phone }] : []))
    .sort((a, b) => a.order - b.order)
  return (
    <div
      data-area
      role="tablist"
      aria-label={translate('narrow.tabs', 'Document')}
      className={cn(bar, aboveEdge, 'tw:auto-cols-auto tw:grid-flow-col tw:leading-4')}
      // Prose has one more, whose names have to stand side by side on the smallest phone, too.
      style={{ fontSize: `min(12px, ${18 / (panels.length + 1)}vw)` }}
    >
      <PhoneTab name={documentView} label="Document" icon="phosphor/article-ny-times" />
      {panels.map(({ name, label, icon }) => (
        <PhoneTab key={name} {...{ name, label, icon }} />
      ))}
    </div>
  )
})

/** The one bar below the text. A field without tools of its own has the room above the keyboard to itself. */
export const PhoneBottomBar = view('workspace/phone-bottom-bar', (_props, { subscribe }) => {
  const onKeyboard = subscribe('ui-flag-open?', keyboardFlag) === true
  if (!subscribe('writing?')) return onKeyboard ? null : <PhoneTabs />
  if (!onKeyboard) return <WritingBar />
  // A phone on its side is as wide as both, and has no line to spare.
  return (
    <div className="tw:flex tw:shrink-0 tw:flex-col tw:border-t tw:border-border tw:sm:flex-row">
      <FormattingRow />
      <WritingBar onKeyboard />
    </div>
  )
})
