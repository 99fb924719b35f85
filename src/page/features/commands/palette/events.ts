import { set } from '#domain/operations'
import { type AppEvent, defineEvents, type EffectsMap, type EventContext, event } from '#page/core'
import type { PaletteLevel } from '../types'
import { bestScript, openScript, paletteItems, projectItems, scriptItems } from './items'

/** The list follows every letter at once, so that Enter always runs what is seen. */
const search = (context: EventContext, query: string, level: PaletteLevel | undefined): EffectsMap => {
  const results = paletteItems(context, query, level)
  return { dbUpdates: [set(['ui', 'palette'], { query, results, selectedIndex: 0, level })] }
}

const close: AppEvent = event('close-palette')

export const events = defineEvents({
  'open-palette': (context, { level, query = '' }) => {
    const { modal } = context.db.ui
    // The commands are those of a page that has the palette open.
    if (modal?.open && modal.modalKey === 'palette') return search(context, query, level)
    return {
      dispatchAfter: [event('open-modal', { modalKey: 'palette' }), event('open-palette', { level, query })],
    }
  },
  'close-palette': ({ db }) =>
    db.ui.modal?.modalKey === 'palette' ? { dispatchAfter: [event('close-modal')] } : undefined,
  'palette-left': () => ({ drawNow: true }),
  'change-palette-query': (context, { query }) => search(context, query, context.db.ui.palette?.level),
  'select-palette-item': (_context, { index }) => ({ dbUpdates: [set(['ui', 'palette', 'selectedIndex'], index)] }),
  'move-palette-selection': ({ db }, { by }) => {
    const { results = [], selectedIndex = 0 } = db.ui.palette ?? {}
    const next = (selectedIndex + by + results.length) % results.length
    return results.length > 0 ? { dbUpdates: [set(['ui', 'palette', 'selectedIndex'], next)] } : undefined
  },
  'run-palette-item': ({ db }, { index = db.ui.palette?.selectedIndex ?? 0 }) => {
    const item = db.ui.palette?.results[index]
    return item && { dispatch: [close, event('palette-left'), ...item.events] }
  },
  'open-script-search': (context) => {
    const { db, read, translate } = context
    const isInPalette = read('modal-open?') && read('modal-entry')?.modalKey === 'palette'
    const found = isInPalette && bestScript(context, db.ui.palette?.query.trim() ?? '')
    if (found) return { dispatch: [close, ...openScript(found.item.script)] }
    const level = {
      title: translate('palette.scripts', 'Open script'),
      placeholder: translate('palette.search-scripts', 'Search scripts'),
      items: scriptItems(context),
    }
    return { dispatch: [event('open-palette', { level })] }
  },
  'open-project-search': (context) => {
    const level = {
      title: context.translate('palette.projects', 'Go to project'),
      placeholder: context.translate('palette.search-projects', 'Search projects'),
      items: projectItems(context),
    }
    return { dispatch: [event('open-palette', { level })] }
  },
})
