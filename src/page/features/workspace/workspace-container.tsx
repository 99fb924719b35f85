import { type MouseEvent, Suspense, useLayoutEffect } from 'react'
import { event, type Subscribe, type System, setting, view } from '#page/core'
import { DocumentPage } from '#page/editor'
import { cn, lazyPart, UiToolRow } from '#page/kit'
import { AfterText } from './after-text'
import { Covers } from './covers/covers'
import { Bubble } from './format/bubble'
import { FormattingToolbar } from './format/formatting-toolbar'
import { PageIndicator } from './page-tools/page-indicator'
import { Coming, Parts, partsOf } from './parts'
import { SidePanelColumn } from './side-panel/side-panel'
import { Sidebar } from './sidebars/sidebar'

/** On a phone it is asked for before the script has come. */
const PhoneWorkspace = lazyPart(async () => (await import('./phone/phone-workspace')).PhoneWorkspace)

/** The row above the sheet. Beside a floating sidebar it leaves room for the button that opens it. */
const ToolRow = view('workspace/tool-row', (_props, { subscribe }) => {
  const floats = (side: 'left' | 'right') => subscribe(`${side}-sidebar`)?.unpinned === true
  return (
    <div
      data-area
      className={cn(
        'tw:flex tw:min-h-(--tool-row) tw:shrink-0 tw:items-center tw:gap-1 tw:px-2',
        floats('left') && 'tw:ml-10',
        floats('right') && 'tw:mr-10',
      )}
    >
      <AfterText>
        <UiToolRow className="tw:justify-end tw:gap-1">
          <Parts place="tool-row-start" />
          <div className="tw:flex-1" />
          <Parts place="tool-row-end" />
        </UiToolRow>
      </AfterText>
    </div>
  )
})

/** What has the right sidebar for itself, and with it the text. */
const modeOf = (system: System, subscribe: Subscribe) =>
  system.registry('sidebarModes')[subscribe('right-sidebar')?.mode ?? '']

/** What floats over the lower edge of the sheet. */
const LowerEdge = view('workspace/lower-edge', (_props, { subscribe, system }) => {
  const Toolbar = modeOf(system, subscribe)?.toolbar ?? FormattingToolbar
  const inFocus = subscribe('focus-mode?')
  return (
    <div
      id="bottom-drawer"
      data-area
      className="tw:pointer-events-none tw:absolute tw:inset-x-4 tw:bottom-4 tw:z-(--z-bar) tw:grid tw:grid-cols-[minmax(max-content,1fr)_minmax(0,auto)_minmax(max-content,1fr)] tw:items-end tw:gap-2"
    >
      <div className="tw:-ml-4 tw:grid tw:justify-start tw:pb-4">
        <Parts place="page-tools" />
      </div>
      {subscribe('focus-state')?.place !== 'notes' && (
        <div className={cn('tw:min-w-0', inFocus && 'comes-when-needed tw:pointer-events-auto')}>
          <Toolbar />
        </div>
      )}
      <div className={cn('tw:col-start-3 tw:flex tw:justify-end', inFocus && 'comes-when-needed')}>
        <PageIndicator />
      </div>
    </div>
  )
})

/** The sheet in the middle, what belongs to it around it. */
const WideWorkspace = view('workspace/wide-workspace', (_props, { subscribe, system }) => {
  const [instead] = partsOf(system, subscribe, 'center')
  const Center = instead?.[1].view
  const isScript = subscribe('document-kind') === undefined
  const locksText = modeOf(system, subscribe)?.locksText === true
  const isResearch = subscribe('workspace-view') === 'research'
  const inFocus = subscribe('focus-mode?')
  return (
    <div className={cn('tw:flex tw:h-full', !inFocus && 'tw:pt-(--top-bar)')}>
      <Sidebar side="left" />
      <div
        className={cn(
          'tw:relative tw:flex tw:min-w-0 tw:flex-1 tw:flex-col',
          isResearch && 'tw:order-2',
          subscribe('topic')[0] !== 'drafts' &&
            'tw:bg-page-container-read-only tw:[--app:var(--page-container-read-only)]',
        )}
      >
        {!inFocus && <ToolRow />}
        <Parts place="above-sheet" />
        <Parts place="page-head" />
        <div className="tw:min-h-0 tw:flex-1">
          {Center ? (
            <main
              aria-labelledby={`top-bar--show-${subscribe('workspace-view')}-btn`}
              className="tw:h-full tw:outline-none"
            >
              <Suspense fallback={<Coming />}>
                <Center />
              </Suspense>
            </main>
          ) : (
            isScript && (
              <DocumentPage
                readOnly={!subscribe('can-edit-topic?') || locksText}
                below={<Parts place="below-sheet" />}
              />
            )
          )}
        </div>
        {isScript && !Center && (
          <AfterText>
            <LowerEdge />
            {!locksText && <Bubble />}
          </AfterText>
        )}
      </div>
      <SidePanelColumn />
      {!isResearch && <Sidebar side="right" />}
    </div>
  )
})

/** Tools act on the selected paragraphs, and the sheet itself knows what a press there means. */
const keepsSelection = '#page-text-area, [role=toolbar], [role=menu], dialog'

/** The document screen. */
export const WorkspaceContainer = view('workspace/workspace-container', (_props, { subscribe, dispatch }) => {
  const pressBeside = ({ target, shiftKey, defaultPrevented }: MouseEvent) => {
    // What leaves the caret where it is leaves the selection, too.
    const keeps = shiftKey || defaultPrevented || (target instanceof Element && target.closest(keepsSelection))
    if (!keeps) dispatch(event('clear-block-selection'))
  }
  // Before the sheet is measured for the first time.
  useLayoutEffect(() => dispatch(event('restore-sidebars')), [])
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: Escape ends a selection, too
    <div
      id="container"
      onMouseDown={pressBeside}
      className={cn(
        'tw:relative tw:top-(--visible-top,0px) tw:h-(--visible-height,100dvh) tw:overflow-clip tw:bg-container',
        (subscribe('user-setting', setting('editor', 'elementMenuHidden')) === true || !subscribe('can-edit-topic?')) &&
          'tw:[&_.element-icon]:hidden',
        // What is written beside the text has its face, too.
        subscribe('prose-edition?') && subscribe('script-font-state')?.fontClass,
      )}
    >
      <Suspense>{subscribe('narrow-screen?') ? <PhoneWorkspace /> : <WideWorkspace />}</Suspense>
      <Covers />
    </div>
  )
})
