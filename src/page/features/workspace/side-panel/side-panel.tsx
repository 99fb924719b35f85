import { type ReactNode, Suspense, useState } from 'react'
import { type ViewContext, view } from '#page/core'
import { cn, lazyPart, UiKitButton } from '#page/kit'
import { Coming } from '../parts'
import './types'

/** Between the panel's sheet and what lies beside it. */
const edge = 12

const PanelEdge = lazyPart(
  async () => (await import('./panel-edge')).PanelEdge,
  () => false,
)

/** The column between the sheet and the right sidebar. */
export const SidePanelColumn = view('workspace/side-panel-column', (_props, { subscribe, system }) => {
  const [isDrawn, setDrawn] = useState(false)
  const Panel = system.registry('sidePanels')[subscribe('side-panel') ?? '']?.view
  if (!Panel) return null
  const isFirst = subscribe('workspace-view') === 'research'
  // A floating sidebar leaves its button in the corner.
  const besideButton = subscribe(isFirst ? 'left-sidebar' : 'right-sidebar')?.unpinned === true
  return (
    <aside
      data-area
      className={cn(
        'tw:relative tw:shrink-0',
        !isDrawn && 'tw:transition-[width] tw:duration-(--time-slide)',
        isFirst && 'tw:order-1',
        besideButton && (isFirst ? 'tw:[--left-corner:40px]' : 'tw:[--right-corner:40px]'),
      )}
      style={{ width: subscribe('side-panel-width') }}
    >
      <Suspense fallback={<Coming />}>
        <Panel />
      </Suspense>
      <Suspense>
        <PanelEdge side={isFirst ? 'right' : 'left'} onDrawn={setDrawn} />
      </Suspense>
    </aside>
  )
})

/** On a phone a panel covers the document, unless a tab of the phone's own has it. */
export const SidePanelSheet = view('workspace/side-panel-sheet', (_props, { subscribe, system }) => {
  const { view: Panel, inTab } = system.registry('sidePanels')[subscribe('side-panel') ?? ''] ?? {}
  if (!Panel || inTab || !subscribe('narrow-screen?')) return null
  return (
    <div className="tw:fixed tw:inset-0 tw:z-(--z-panel) tw:bg-page">
      <Suspense>
        <Panel />
      </Suspense>
    </div>
  )
})

interface PanelFrameProps {
  label: string
  /** Between the button that closes and the edge. */
  head: ReactNode
  onClose: () => void
  children: ReactNode
}

/** What a panel beside the page looks like: a row of tools level with the page's own, and a sheet below it. */
export const PanelFrame = view<PanelFrameProps>('workspace/panel-frame', (props, context) => {
  const { label, head, onClose, children } = props
  const { subscribe, translate } = context
  const narrow = subscribe('narrow-screen?')
  return (
    <section aria-label={label} className="tw:flex tw:h-full tw:flex-col">
      <div className="tw:flex tw:h-(--tool-row) tw:shrink-0 tw:items-center tw:gap-1 tw:pr-[calc(8px+var(--right-corner,0px))] tw:pl-[calc(8px+var(--left-corner,0px))]">
        <UiKitButton
          variant="quiet"
          size={narrow ? 'touch' : 'sm'}
          icon="phosphor/x"
          tooltip={translate('side-panel.close', 'Close')}
          onClick={onClose}
        />
        {head}
      </div>
      <div
        className={cn(
          'tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:bg-page',
          !narrow && 'tw:mx-3 tw:mt-4 tw:rounded-t-sheet tw:shadow-(--page-shadow)',
        )}
      >
        {children}
      </div>
    </section>
  )
})

/** How wide the text of a panel can be. */
export const panelTextWidth = ({ subscribe }: ViewContext): number =>
  subscribe('narrow-screen?') ? subscribe('window-size')[0] : (subscribe('side-panel-width') ?? 0) - 2 * edge
