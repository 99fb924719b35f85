import type { Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import { type ElementFields, elementOrder, namesOfElement, type StoryElementKind } from '#domain/outline'
import { at, defineSubscriptions, type NoParams, stable } from '#page/core'
import type { DocumentHome, Refused } from '#page/sync'

/** Somebody, some place or some thread of the story, with or without an element of its own. */
export interface StoryElement {
  /** Absent for those that only the script names. */
  id?: Id
  name: string
  color?: string
  imageKey?: string
  images?: readonly string[]
  /** It belongs to the series, and is told about there. */
  ofSeries?: true
  /** Lines of a character, scenes of a location, beats of a storyline. */
  count: number
}

/** What the panel tells about; by its name, as long as only the script knows it. */
export interface SelectedElement {
  kind: StoryElementKind
  name: string
  id?: Id
}

declare module '#page/core' {
  interface UiState {
    selectedElement?: SelectedElement
    /** The whole name that the element had last whose name is written. */
    settledName?: { elementId: Id; name: string }
    /** What gets a picture that is on its way to the server. */
    comingImages?: Readonly<Record<Id, true>>
  }
  interface UiValues {
    'new-element-name': string
  }
  interface Subscriptions {
    'selected-element': () => SelectedElement | undefined
    /** Those with an element first, in their order, then those of the series; then who else the script names. */
    'story-elements': (kind: StoryElementKind) => readonly StoryElement[]
    'coming-images': () => Readonly<Record<Id, true>> | undefined
    'image-coming?': (entityId: Id) => boolean
  }
  interface Events {
    /** Asks how a new one is called. */
    'name-story-element': { kind: StoryElementKind; beatId?: Id }
    'add-story-element': { kind: StoryElementKind; beatId?: Id }
    /** By its name, so that whoever the script names becomes an element by being referred to. */
    'refer-to-element': { beatId: Id; kind: StoryElementKind; name: string }
    /** Without a name the list comes back. */
    'open-story-element': { kind?: StoryElementKind; name?: string; elementId?: Id }
    /** Brings the beats forward that refer to it, or all again. */
    'show-element-on-board': { elementId: Id }
    /** Whoever has no element yet gets one. */
    'describe-element': { kind: StoryElementKind; name: string; fields: ElementFields }
    /** In words of one's own; whom only the script names becomes an element. */
    'write-description': { kind: StoryElementKind; name: string }
    'set-character-gender': { name: string; gender: string | undefined }
    /** Nobody writes at the name any more, or yet: cues that say the one before follow. */
    'settle-name': { elementId: Id }
    'delete-story-element': { elementId: Id }
    /** Somebody else has deleted the one that the panel tells about. */
    'element-taken-away': NoParams
    'upload-entity-image': { entityId: Id; file?: File }
    'entity-image-failed': { entityId: Id } & Refused
    'entity-image-uploaded': { entityId: Id; home: DocumentHome; response?: { imageKey: string } }
    'set-main-image': { entityId: Id; imageId: string }
    'remove-image': { entityId: Id; imageId: string }
  }
}

export const subscriptions = defineSubscriptions({
  'selected-element': () => at('ui', 'selectedElement'),
  'coming-images': () => at('ui', 'comingImages'),
  'image-coming?': (entityId) => (subscribe) => subscribe('coming-images')?.[entityId] === true,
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
