import { type Paragraph, paragraphById, paragraphPlainText } from '#domain/document'
import type { Id } from '#domain/ids'
import { set } from '#domain/operations'
import {
  addElementOps,
  deleteElementOps,
  describeElementOps,
  type ElementFields,
  elementOrder,
  findElement,
  idOfNewElement,
  kindOfElement,
  namesOfElement,
  type StoryElementKind,
} from '#domain/outline'
import { keyText } from '#domain/paths'
import { defineEvents, defineSubscriptions, type NoParams, stable, uiValue, undoToast } from '#page/core'

/** Somebody, some place or some thread of the story, with or without an element of its own. */
export interface StoryElement {
  /** Absent for those that only the script names. */
  id?: Id
  name: string
  color?: string | undefined
  imageKey?: string | undefined
  images?: readonly string[] | undefined
  /** It belongs to the series, and is told about there. */
  ofSeries?: true
  /** Lines of a character, scenes of a location, beats of a storyline. */
  count: number
}

/** What the panel tells about; by its name, as long as only the script knows it. */
export interface SelectedElement {
  kind: StoryElementKind
  name: string
  id?: Id | undefined
}

declare module '#page/core' {
  interface UiState {
    selectedElement?: SelectedElement | undefined
  }
  interface UiValues {
    'new-element-name': string
  }
  interface Subscriptions {
    /** Those with an element first, in their order, then those of the series; then who else the script names. */
    'selected-element': () => SelectedElement | undefined
    'story-elements': (kind: StoryElementKind) => readonly StoryElement[]
  }
  interface Events {
    /** Asks how a new one is called. */
    'name-story-element': { kind: StoryElementKind; beatId?: Id }
    'add-story-element': { kind: StoryElementKind; beatId?: Id }
    /** By its name, so that whoever the script names becomes an element by being referred to. */
    'refer-to-element': { beatId: Id; kind: StoryElementKind; name: string }
    /** Without a name the list comes back. */
    'open-story-element': { kind?: StoryElementKind; name?: string; elementId?: Id | undefined }
    /** Brings the beats forward that refer to it, or all again. */
    'show-element-on-board': { elementId: Id }
    /** Whoever has no element yet gets one. */
    'describe-element': { kind: StoryElementKind; name: string; fields: ElementFields }
    'set-character-gender': { name: string; gender: string | undefined }
    'delete-story-element': { elementId: Id }
    /** Somebody else has deleted the one that the panel tells about. */
    'element-taken-away': NoParams
    'upload-entity-image': { entityId: Id; file?: File }
    'entity-image-failed': NoParams
    'entity-image-uploaded': { entityId: Id; response?: { imageKey: string } }
    'set-main-image': { entityId: Id; imageId: string }
    'remove-image': { entityId: Id; imageId: string }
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
  'add-story-element': ({ db }, { kind, beatId }) => {
    const name = uiValue(db, 'new-element-name')?.trim()
    if (!name) return undefined
    if (beatId) return { dispatchAfter: [['refer-to-element', { beatId, kind, name }]] }
    return findElement(db, kind, name) ? undefined : { docOps: addElementOps(db, kind, { title: name }) }
  },
  'refer-to-element': ({ db, read }, { beatId, kind, name }) => {
    const known = findElement(db, kind, name) ?? read('bible-elements', kind).find(({ title }) => title?.text === name)
    if (known) return { dispatchAfter: [['toggle-beat-reference', { beatId, targetId: known.id }]] }
    const withId = idOfNewElement(db, kind, name)
    const key = keyText(['references', withId])
    return {
      docOps: [
        ...addElementOps(db, kind, { withId, title: name }),
        ['set-fields', { id: beatId, old: {}, new: { [key]: true } }],
      ],
    }
  },
  'open-story-element': ({ read }, { kind, name, elementId }) => {
    const element = elementId ? read('story-element', elementId) : undefined
    const of = element ? kindOfElement(element) : kind
    const title = element ? paragraphPlainText(element, 'title') : name
    const selected = of && title !== undefined ? { kind: of, name: title, id: element?.id } : undefined
    return {
      dbUpdates: [set(['ui', 'selectedElement'], selected)],
      dispatchAfter: selected ? [['show-right-sidebar-tab', { tab: 'story-elements' }]] : [],
    }
  },
  'show-element-on-board': ({ db }, { elementId }) => {
    const shown = db.ui.boardFilter?.elementId === elementId
    return {
      dbUpdates: [set(['ui', 'boardFilter'], shown ? undefined : { elementId })],
      dispatchAfter: shown ? [] : [['show-view', { view: 'board' }]],
    }
  },
  'describe-element': ({ db }, { kind, name, fields }) => ({ docOps: describeElementOps(db, kind, name, fields) }),
  'set-character-gender': (_context, { name, gender }) => ({
    dispatchAfter: [['describe-element', { kind: 'characters', name, fields: { gender } }]],
  }),
  'delete-story-element': ({ db, translate }, { elementId }) => {
    const element = paragraphById(db, elementId)
    if (!element) return undefined
    const text = translate('elements.deleted', '%1 deleted', [paragraphPlainText(element, 'title').trim()])
    return {
      docOps: deleteElementOps(element),
      dispatchAfter: [['open-story-element', {}]],
      dispatch: [undoToast(translate, text)],
    }
  },
  'element-taken-away': ({ db, translate }) => {
    // With the words of whoever was writing there, it has come back.
    if (paragraphById(db, db.ui.selectedElement?.id)) return undefined
    const text = translate('elements.taken', 'Somebody has deleted %1.', [db.ui.selectedElement?.name ?? ''])
    return {
      dispatchAfter: [
        ['open-story-element', {}],
        ['add-toast', { kind: 'warn', text, duration: 5000 }],
      ],
    }
  },
  'upload-entity-image': ({ read }, { entityId, file }) => {
    const scriptId = read('current-script-id')
    if (!file || !scriptId) return undefined
    const onSuccess = ['entity-image-uploaded', { entityId }] as const
    return {
      dispatch: [
        ['upload-to-script', { scriptId, purpose: 'element', file, onSuccess, onFailure: ['entity-image-failed'] }],
      ],
    }
  },
  'entity-image-failed': ({ translate }) => ({
    dispatch: [['add-toast', { kind: 'error', text: translate('image.failed', "The image couldn't be uploaded.") }]],
  }),
  'entity-image-uploaded': ({ db }, { entityId, response }) => {
    const element = paragraphById(db, entityId)
    if (!element || !response) return undefined
    const { images, imageKey } = element
    const next = { images: [...(images ?? []), response.imageKey], imageKey: imageKey ?? response.imageKey }
    return { docOps: [['set-fields', { id: entityId, old: { images, imageKey }, new: next }]] }
  },
  'set-main-image': ({ db }, { entityId, imageId }) => ({
    docOps: [
      [
        'set-fields',
        { id: entityId, old: { imageKey: paragraphById(db, entityId)?.imageKey }, new: { imageKey: imageId } },
      ],
    ],
  }),
  'remove-image': ({ db }, { entityId, imageId }) => {
    const { images = [], imageKey } = paragraphById(db, entityId) ?? {}
    const left = images.filter((key) => key !== imageId)
    const next = { images: left.length > 0 ? left : undefined, imageKey: imageKey === imageId ? left[0] : imageKey }
    return { docOps: [['set-fields', { id: entityId, old: { images, imageKey }, new: next }]] }
  },
})

export const subscriptions = defineSubscriptions({
  'selected-element': () => ['ui', 'selectedElement'],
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
      const told = new Set<string>()
      const tell = (element: Paragraph): StoryElement => {
        const { id, color, imageKey, images, title } = element
        const names = [...namesOfElement(element)]
        for (const name of names) told.add(name)
        return {
          id,
          name: title?.text.trim() || (names[0] ?? ''),
          color,
          imageKey,
          images,
          count: beatsOf(id) ?? names.reduce((sum, name) => sum + (counts.get(name) ?? 0), 0),
        }
      }
      const own = (subscribe('order-ids', elementOrder(kind)) ?? [])
        .flatMap((id) => subscribe('paragraph-by-id', id) ?? [])
        .map(tell)
      const ofSeries = subscribe('bible-elements', kind)
        .filter((element) => [...namesOfElement(element)].every((name) => !told.has(name)))
        .map((element): StoryElement => ({ ...tell(element), ofSeries: true }))
      return [...own, ...ofSeries, ...named.filter(({ name }) => !told.has(name.toLowerCase()))]
    }),
})
