import { mainOrder, orderIds } from '#domain/document'
import type { Id } from '#domain/ids'
import {
  type AppDb,
  type AppEvent,
  at,
  defineEvents,
  defineSubscriptions,
  dissoc,
  event,
  type System,
  saveSetting,
  set,
  setting,
} from '#page/core'

/** The one part of the script that is on screen. */
export interface SectionFocus {
  /** The heading or the beat that it begins with. */
  focusId: Id
  /** What belonged to the part, and what didn't, when it was chosen. What is written since then counts by its place. */
  ids: ReadonlySet<Id>
  otherIds: ReadonlySet<Id>
}

declare module '#page/core' {
  interface UiState {
    sectionFocus?: SectionFocus
  }
  interface Subscriptions {
    'section-focus': () => SectionFocus | undefined
  }
  interface Events {
    /** Shows only the section of a beat, or the one that a paragraph stands in; without either all of the script. */
    'focus-beat-section': {
      beatId?: Id
      paragraphId?: Id
      /** Follows once that is drawn; without it the page goes to where the section begins. */
      next?: AppEvent
    }
  }
}

/** The paragraphs that are shown: all without a focus, and also when nothing is left of its section. */
export function shownIds(order: readonly Id[], focus: SectionFocus | undefined): readonly Id[] {
  if (!focus) return order
  const first = order.findIndex((id) => focus.ids.has(id))
  if (first < 0) return order
  const isOther = (id: Id) => focus.otherIds.has(id)
  const start = order.slice(0, first).findLastIndex(isOther) + 1
  const end = order.findIndex((id, index) => index > first && isOther(id))
  return order.slice(start, end < 0 ? order.length : end)
}

/** The document as keys see it: they lead nowhere that isn't on screen. */
export function shownDocument(db: AppDb): AppDb {
  const { document, ui } = db
  return document && ui.sectionFocus
    ? { ...db, document: { ...document, order: shownIds(document.order, ui.sectionFocus) } }
    : db
}

const notice = (text: string): AppEvent => event('add-toast', { kind: 'info', text, duration: 2000, bubble: true })

export const events = defineEvents({
  'focus-beat-section': ({ db, read, translate }, { beatId, paragraphId, next }) => {
    const before = db.ui.sectionFocus
    const place = paragraphId && db.ui.analysis?.paragraphs.get(paragraphId)
    const focusId = beatId ?? (place ? (place.sceneId ?? place.nodeId) : undefined)
    const section = focusId === undefined ? undefined : db.ui.analysis?.nodes[focusId]
    if (!section && !before) return undefined
    const remember: AppEvent[] = beatId
      ? []
      : [saveSetting(setting('drafts', db.topic[1] ?? '', 'navigationFocus'), section?.id)]
    const ids = new Set(section?.paragraphIds)
    const focus = section && {
      focusId: section.id,
      ids,
      otherIds: new Set(orderIds(db, mainOrder).filter((id) => !ids.has(id))),
    }
    const caret = read('focused-paragraph-id')
    // A beat is no paragraph of the script, it begins at one.
    const first = section?.paragraphIds[0]
    return {
      dbUpdates: [focus ? set(['ui', 'sectionFocus'], focus) : dissoc(['ui'], 'sectionFocus')],
      urlQuery: [{ key: 'nav-focus-id', value: section?.id }],
      dispatchAfter: [
        event('request-analysis', {}),
        notice(
          beatId && section
            ? translate('editor.beat-focused', 'Focusing script on beat')
            : section
              ? translate('editor.section-focused', 'Focused on section')
              : translate('editor.section-unfocused', 'Removed section focus'),
        ),
        ...remember,
        ...(first && !(caret && ids.has(caret)) ? [event('focus-paragraph', { paragraphId: first })] : []),
      ],
      dispatch: [{ event: next ?? event('scroll-to-paragraph', { paragraphId: first ?? caret ?? before!.focusId }) }],
    }
  },
})

export const subscriptions = defineSubscriptions({ 'section-focus': () => at('ui', 'sectionFocus') })

const lastPlaces = new WeakMap<System, Id | undefined>()

/** Whoever goes to another part of the script, by a search, the contents or an undo, wants to see it. */
export function endWhenLeft(system: System): void {
  const { document, ui } = system.db
  if (!ui.sectionFocus || !document) return
  const { paragraphId, place } = ui.focusState ?? {}
  if (lastPlaces.get(system) === paragraphId) return
  lastPlaces.set(system, paragraphId)
  const isLeft = paragraphId && place === 'document' && !shownIds(document.order, ui.sectionFocus).includes(paragraphId)
  if (isLeft && document.order.includes(paragraphId)) system.dispatch(event('focus-beat-section', {}))
}
