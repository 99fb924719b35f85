/*
 * Frames one paragraph's alternates or its history as two tabs beside the page. Which paragraph
 * and which tab is kept in the panel state, not here: choosing a tab sends an event, and the new
 * state comes back through the subscription. The panel closes itself when its paragraph
 * disappears.
 */
import { useEffect } from 'react'
import { event, view } from '#page/core'
import { UiTabs } from '#page/kit'
import { PanelFrame, panelTextWidth, ScriptText } from '../../workspace'
import { AlternatesList } from './alternates-list'
import { HistoryList } from './history-list'

/** One paragraph beside the page: its other wordings, or its past. */
export const ParagraphPanel = view('alternates/paragraph-panel', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const { paragraphId, tab } = subscribe('history-panel-state') ?? {}
  // Having a kind is the test for existence, so an id left in the state after its paragraph went
  // counts as missing.
  const exists = paragraphId !== undefined && subscribe('paragraph-kind', paragraphId) !== undefined
  const close = () => dispatch(event('show-paragraph-history', { close: true }))
  // Undo, or somebody else, can take the paragraph away.
  useEffect(() => {
    if (!exists) close()
  }, [exists])
  // Has to stay below the effect: hooks must run on each render, and the effect is what clears the
  // state when nothing is drawn.
  if (!exists) return null
  return (
    <PanelFrame
      label={translate('history.paragraph', 'Paragraph')}
      onClose={close}
      head={
        <UiTabs
          aria-label={translate('history.paragraph', 'Paragraph')}
          value={tab}
          items={[
            { value: 'alts', label: translate('alternates.alts', 'Alts') },
            { value: 'history', label: translate('history.history', 'History') },
          ]}
          onChange={(next) => dispatch(event('show-paragraph-history', { paragraphId, tab: next, keepOpen: true }))}
        />
      }
    >
      <ScriptText width={panelTextWidth(context)}>
        {tab === 'alts' ? (
          <AlternatesList paragraphId={paragraphId} />
        ) : (
          <HistoryList key={paragraphId} paragraphId={paragraphId} />
        )}
      </ScriptText>
    </PanelFrame>
  )
})
