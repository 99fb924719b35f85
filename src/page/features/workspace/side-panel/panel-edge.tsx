import { event, view } from '#page/core'
import { ResizeEdge } from '#page/kit'

interface PanelEdgeProps {
  side: 'left' | 'right'
  /** Whether it is being drawn just now. */
  onDrawn: (isDrawn: boolean) => void
}

/** Between the sheet and the panel beside it: whoever draws it gives the room to the other. */
export const PanelEdge = view<PanelEdgeProps>('workspace/panel-edge', ({ side, onDrawn }, { dispatch }) => (
  <ResizeEdge
    side={side}
    onResize={(width, done) => {
      onDrawn(!done)
      dispatch(event('resize-side-panel', { width }))
    }}
  />
))
