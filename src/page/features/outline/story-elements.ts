import { paragraphById, storyElementName } from '#domain/document'
import type { Id } from '#domain/ids'
import { set } from '#domain/operations'
import { addElementOps, elementOrder, findElement, type StoryElementKind } from '#domain/outline'
import { keyText } from '#domain/paths'
import { defineEvents, defineSubscriptions, uiValue } from '#page/core'
import { stable } from '#page/editor/state/stable'

/** Somebody, some place or some thread of the story, with or without an element of its own. */
export interface StoryElement {
  /** Absent for those that only the script names. */
  id?: Id
  name: string
  color?: string | undefined
  /** Lines of a character, scenes of a location, beats of a storyline. */
  count: number
}

declare module '#page/core' {
  interface UiValues {
    'new-element-name': string
  }
  interface Subscriptions {
    /** Those with an element first, in their order; then who else the script names. */
    'story-elements': (kind: StoryElementKind) => readonly StoryElement[]
  }
  interface Events {
    /** Asks how a new one is called. */
    'name-story-element': { kind: StoryElementKind; beatId?: Id }
    'add-story-element': { kind: StoryElementKind; beatId?: Id }
    /** By its name, so that whoever the script names becomes an element by being referred to. */
    'refer-to-element': { beatId: Id; kind: StoryElementKind; name: string }
    /** Brings the beats forward that refer to it. */
    'open-story-element': { elementId: Id }
  }
}

export const events = defineEvents({
  'name-story-element': ({ translate }, { kind, beatId }) => {
    const questions = {
      characters: translate('outline.new-character', 'New character'),
      storylines: translate('outline.new-storyline', 'New storyline'),
      locations: translate('outline.new-location', 'New location'),
    }
    return {
      dispatch: [
        [
          'open-prompt',
          {
            message: questions[kind],
            inputs: [{ label: translate('outline.element-name', 'Name'), valueKey: 'new-element-name' }],
            okLabel: translate('outline.add', 'Add'),
            okEvent: ['add-story-element', { kind, ...(beatId && { beatId }) }],
          },
        ],
      ],
    }
  },
  'add-story-element': ({ db, newId }, { kind, beatId }) => {
    const name = uiValue(db, 'new-element-name')?.trim()
    if (!name) return undefined
    if (beatId) return { dispatchAfter: [['refer-to-element', { beatId, kind, name }]] }
    return findElement(db, kind, name)
      ? undefined
      : { docOps: addElementOps(db, kind, { withId: newId(), title: name }) }
  },
  'refer-to-element': ({ db, newId }, { beatId, kind, name }) => {
    const known = findElement(db, kind, name)
    if (known) return { dispatchAfter: [['toggle-beat-reference', { beatId, targetId: known.id }]] }
    const withId = newId()
    const key = keyText(['references', withId])
    return {
      docOps: [
        ...addElementOps(db, kind, { withId, title: name }),
        ['set-fields', { id: beatId, old: {}, new: { [key]: true } }],
      ],
    }
  },
  'open-story-element': ({ db }, { elementId }) => {
    const shown = db.ui.boardFilter?.elementId === elementId
    return paragraphById(db, elementId)
      ? {
          dbUpdates: [set(['ui', 'boardFilter'], shown ? undefined : { elementId })],
          dispatchAfter: shown ? [] : [['show-view', { view: 'board' }]],
        }
      : undefined
  },
})

export const subscriptions = defineSubscriptions({
  'story-elements': (kind) =>
    stable((subscribe) => {
      const named =
        kind === 'characters'
          ? subscribe('speaking-characters')
          : kind === 'locations'
            ? subscribe('scene-locations')
            : []
      const counts = new Map(named.map(({ name, count }) => [name.toLowerCase(), count]))
      const beats = kind === 'storylines' ? subscribe('beat-ids') : undefined
      const beatsOf = (id: Id) => beats?.filter((beat) => subscribe('beat-references', beat)?.[id]).length
      const own = (subscribe('order-ids', elementOrder(kind)) ?? []).flatMap((id): StoryElement[] => {
        const element = subscribe('paragraph-by-id', id)
        if (!element) return []
        const key = storyElementName(element).trim()
        const count = beatsOf(id) ?? counts.get(key) ?? 0
        counts.delete(key)
        return [{ id, name: element.title?.text.trim() || key, color: element.color, count }]
      })
      return [...own, ...named.filter(({ name }) => counts.has(name.toLowerCase()))]
    }),
})
