/*
 * Draws the undo and redo buttons, each disabled while its stack is empty; the subscriptions
 * behind them count a stack that isn't there yet as empty, too.
 */
import { event, view } from '#page/core'
import { Tool } from './tool'

export const HistoryTools = view('workspace/history-tools', (_props, { subscribe, translate }) => (
  <>
    <Tool
      id="format-undo-button"
      icon="phosphor/arrow-counter-clockwise"
      label={translate('format.undo', 'Undo')}
      command="undo"
      event={event('undo')}
      disabled={!subscribe('can-undo?')}
    />
    <Tool
      id="format-redo-button"
      icon="phosphor/arrow-clockwise"
      label={translate('format.redo', 'Redo')}
      command="redo"
      event={event('redo')}
      disabled={!subscribe('can-redo?')}
    />
  </>
))
