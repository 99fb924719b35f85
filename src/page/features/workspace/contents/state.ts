import { formatSceneNumber, textWithoutFootnotes } from '#domain/document'
import type { Id } from '#domain/ids'
import { defineEvents, defineSubscriptions, event } from '#page/core'
import type { ContentsEntry } from './types'

/** Kinds that begin a group, with their level. */
const titleKinds: readonly (readonly [kind: string, level: number])[] = [
  ['start-act', 0],
  ['heading-1', 0],
  ['heading-2', 1],
  ['heading-3', 2],
  ['heading-4', 3],
]

export const events = defineEvents({
  'go-to-heading': ({ read }, { paragraphId }) => ({
    dispatchAfter: [event('show-document-text'), event('scroll-to-paragraph', { paragraphId })],
    // On a phone the caret brings the keyboard, and whoever looks for a place reads.
    dispatch: read('narrow-screen?')
      ? []
      : [{ event: event('focus-paragraph', { paragraphId, offset: 'end', scroll: false }) }],
  }),
  'open-chapter-search': ({ read, translate }) => ({
    dispatch: [
      event('open-palette', {
        level: {
          title: translate('contents.go-to-chapter', 'Go to chapter'),
          placeholder: translate('contents.search-chapters', 'Search chapters'),
          items: read('contents').map(({ id }) => ({
            label: read('heading-text', id) || translate('contents.untitled', 'Untitled'),
            written: true,
            icon: 'phosphor/text-h-one',
            events: [event('go-to-heading', { paragraphId: id })],
          })),
        },
      }),
    ],
  }),
})

export const subscriptions = defineSubscriptions({
  'ids-of-kind': (kind) => (subscribe) => subscribe('analysis')?.idsByKind[kind],
  contents: () => (subscribe) => {
    const entries = new Map<Id, ContentsEntry>()
    for (const id of subscribe('ids-of-kind', 'scene') ?? []) entries.set(id, { id })
    for (const [kind, level] of titleKinds)
      for (const id of subscribe('ids-of-kind', kind) ?? []) entries.set(id, { id, level, title: true })
    return entries.size === 0 ? [] : (subscribe('order-ids') ?? []).flatMap((id) => entries.get(id) ?? [])
  },
  'heading-text': (id) => (subscribe) => {
    const written = subscribe('paragraph-text', id)
    const text = written && textWithoutFootnotes(written).trim()
    const beatId = text ? undefined : subscribe('paragraph-by-id', id)?.beatId
    return text || (beatId && subscribe('paragraph-text', beatId, 'title')?.text.trim())
  },
  'contents-place': () => (subscribe) => {
    const focus = subscribe('focus-state')
    const id = focus?.place === 'document' ? focus.paragraphId : subscribe('viewport-state')?.topParagraphId
    const { sceneId, nodeId } = (id && subscribe('analysis')?.paragraphs.get(id)) || {}
    return sceneId ?? nodeId
  },
  'scene-number-text': (sceneId) => (subscribe) => {
    const number = subscribe('analysis')?.sceneNumbers[sceneId]
    return number && formatSceneNumber(number, subscribe('document-format').elements.scene)
  },
  'section-page': (id) => (subscribe) => (subscribe('paper-analysis')?.nodes[id]?.page ?? 0) + 1,
  'section-lines': (id) => (subscribe) => subscribe('paper-analysis')?.nodes[id]?.lineUnits ?? 0,
})
