import type { Paragraph } from '#domain/document'
import type { Id } from '#domain/ids'
import { type StoryElementKind, storyElementKinds } from '#domain/outline'
import { defineSubscriptions } from '#page/core'
import { remoteQuery, type StoryOutline } from '#protocol'

declare module '#page/core' {
  interface Subscriptions {
    /** The series that the open script is an episode of, as far as its reader may open it. */
    'bible-script-id': () => Id | undefined
    'bible-draft-id': () => Id | undefined
    'draft-outline': (draftId: Id) => StoryOutline | undefined
    'bible-elements': (kind: StoryElementKind) => readonly Paragraph[]
    /** An element of the story, be it the script's own or its series'. */
    'story-element': (elementId: Id) => Paragraph | undefined
  }
}

export const subscriptions = defineSubscriptions({
  'bible-script-id': () => (subscribe) => {
    const { id, projectId, settings } = subscribe('current-script') ?? {}
    const bible = projectId && !settings?.schedule ? subscribe('project-record', projectId)?.seriesBible : undefined
    return bible === id ? undefined : bible
  },
  'bible-draft-id': () => (subscribe) => {
    const scriptId = subscribe('bible-script-id')
    return (
      subscribe('current-script')?.settings.linkedDraftId ??
      (scriptId && subscribe('script-by-id', scriptId)?.mainDraftId)
    )
  },
  'draft-outline': (draftId) => remoteQuery('outlines', draftId),
  'bible-elements': (kind) => (subscribe) => {
    const draftId = subscribe('bible-draft-id')
    const { outline, paragraphs = {} } = (draftId && subscribe('draft-outline', draftId)) || {}
    return (outline?.[kind] ?? []).flatMap((id) => paragraphs[id] ?? [])
  },
  'story-element': (elementId) => (subscribe) =>
    subscribe('paragraph-by-id', elementId) ??
    (Object.keys(storyElementKinds) as StoryElementKind[])
      .flatMap((kind) => subscribe('bible-elements', kind))
      .find(({ id }) => id === elementId),
})
