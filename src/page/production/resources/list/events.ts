/*
 * Handles opening the resource list, filtering it by category and merging several resources into
 * one. The filter lives in the ui state as an object whose keys are the chosen ids, and it can be
 * toggled one id at a time or stepped through the choices. A merge is checked first and ends
 * either in a warning or in document operations with follow-up events.
 */
import { mergeFault, mergeResources } from '#domain/schedule'
import { type AppDb, defineEvents, type EffectsMap, event, set, type Translate } from '#page/core'
import { warn } from '../edits'

/**
 * Copies the present state before applying the changes, so a new filter doesn't wipe the other
 * fields kept there. It also works while nothing has been stored yet.
 */
const change = ({ ui }: AppDb, changes: Partial<NonNullable<AppDb['ui']['resources']>>): EffectsMap => ({
  dbUpdates: [set(['ui', 'resources'], { ...ui.resources, ...changes })],
})

const whyNotMerged = (translate: Translate) => ({
  none: translate('resources.merge-none', 'Select at least one resource to merge.'),
  twice: translate('resources.merge-twice', 'Each resource can only be selected once.'),
  itself: translate('resources.merge-itself', 'Choose a different resource to merge into.'),
  'target-gone': translate('resources.merge-target-gone', 'The merge target is no longer available.'),
  'source-gone': translate('resources.merge-source-gone', 'One or more selected resources are no longer available.'),
  category: translate('resources.merge-category', 'Resources must be in the same category to merge.'),
})

/** How somebody looks at the list of resources, and what they make of several. */
export const events = defineEvents({
  'open-resources': (_context, { place }) => ({
    dbUpdates: [set(['ui', 'production', 'resources'], place)],
    dispatch: [event('open-schedule-view', { kind: 'resource' })],
  }),
  'set-resource-filter': ({ db }, { id }) => {
    // Takes the given id out of the filter and keeps the rest. Toggling a in {a, b} leaves {b},
    // and toggling it again puts it back; no id at all clears the filter.
    const { [id ?? '']: was, ...others } = db.ui.resources?.within ?? {}
    if (id === undefined) return change(db, { within: {} })
    return change(db, { within: was ? others : { ...others, [id]: true } })
  },
  'step-resource-filter': ({ db, read }, { by }) => {
    const boardId = read('current-board-id')
    if (boardId === undefined) return undefined
    // The leading undefined stands for no filter, so stepping can reach the unfiltered list too.
    const choices = [undefined, ...read('resource-filter-choices', boardId)]
    // Only the first chosen id counts as the present place. An empty filter gives undefined, which
    // is found at 0.
    const place = choices.indexOf(Object.keys(read('resource-filter'))[0])
    const next = choices[place + by]
    // With choices [none, a, b], a step of 1 from b lands past the end and clears the filter,
    // while a step of -1 from none does nothing. A filter that is no longer among the choices
    // isn't stepped either.
    return place < 0 || place + by < 0 ? undefined : change(db, { within: next === undefined ? {} : { [next]: true } })
  },
  'merge-resources': ({ db, read, translate }, { resourceIds, targetId, onMerged }) => {
    if (!db.document) return undefined
    const fault = mergeFault(db.document, targetId, resourceIds)
    // On a fault onMerged isn't dispatched, so whatever waits for it, such as closing the form,
    // doesn't happen.
    if (fault) return { dispatch: [warn(whyNotMerged(translate)[fault])] }
    // If one of the merged resources was chosen, the focus moves to the target, so the selection
    // doesn't stay on a resource that has been merged away.
    const wasChosen = read('chosen-resources').some((id) => resourceIds.includes(id))
    return {
      docOps: mergeResources(db.document, targetId, resourceIds),
      dispatch: [
        ...(wasChosen ? [event('focus-schedule-entity', { entityId: targetId })] : []),
        ...(onMerged ? [onMerged] : []),
      ],
    }
  },
})
