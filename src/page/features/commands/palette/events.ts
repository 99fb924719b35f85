import { equal } from '#domain/equal'
import { type AppEvent, defineEvents, type EffectsMap, type EventContext, event, set } from '#page/core'
import type { PaletteLevel } from '../types'
import { bestScripts, openScript, paletteItems, projectItems, scriptItems } from './items'

const deskItems = { scripts: scriptItems, projects: projectItems }

/** The list follows every letter at once, so that Enter always runs what is seen. */
const search = (context: EventContext, query: string, asked: PaletteLevel | undefined): EffectsMap => {
  const level = asked?.ofDesk ? { ...asked, items: deskItems[asked.ofDesk](context) } : asked
  const results = paletteItems(context, query, level)
  return { dbUpdates: [set(['ui', 'palette'], { query, results, selectedIndex: 0, level })] }
}

const close: AppEvent = event('close-palette')

const isOpen = ({ db }: EventContext) => db.ui.modal?.open === true && db.ui.modal.modalKey === 'palette'

export const events = defineEvents({
  'open-palette': (context, { level, query = '' }) => {
    // The commands are those of a page that has the palette open.
    if (isOpen(context)) return search(context, query, level)
    const { deskData, currentAccount } = context.db
    return {
      dispatchAfter: [event('open-modal', { modalKey: 'palette' }), event('open-palette', { level, query })],
      // A draft that was opened by its address hasn't asked for the other scripts yet.
      dispatch: deskData || !currentAccount || currentAccount.guest ? [] : [event('fetch-desk', {})],
    }
  },
  'renew-palette': (context) => {
    const { palette } = context.db.ui
    // Whoever has gone on to another row has chosen among those that are there.
    return palette && palette.selectedIndex === 0 && isOpen(context)
      ? search(context, palette.query, palette.level)
      : undefined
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
    const { db, translate } = context
    const { query = '', results = [] } = (isOpen(context) && db.ui.palette) || {}
    const found = bestScripts(context, query.trim())[0]
    const opens = found && openScript(found.item.script)
    if (opens && results.some(({ events }) => equal(events, opens))) return { dispatch: [close, ...opens] }
    const level: PaletteLevel = {
      title: translate('palette.scripts', 'Open script'),
      placeholder: translate('palette.search-scripts', 'Search scripts'),
      items: [],
      ofDesk: 'scripts',
    }
    return { dispatch: [event('open-palette', { level })] }
  },
  'open-project-search': (context) => {
    const level: PaletteLevel = {
      title: context.translate('palette.projects', 'Go to project'),
      placeholder: context.translate('palette.search-projects', 'Search projects'),
      items: [],
      ofDesk: 'projects',
    }
    return { dispatch: [event('open-palette', { level })] }
  },
})
