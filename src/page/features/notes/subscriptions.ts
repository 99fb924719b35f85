/*
 * Answers what views ask about notes, mostly by building on other subscriptions: titles, owners,
 * list rows and sources all start from the ids in note-ids and look up each paragraph. Lists that
 * are built anew are wrapped in stable. A note that can't be found gives an empty title or is left
 * out of the rows.
 */
import { noteDisplayTitle, notesOrder, noteTree, withCitations } from '#domain/notes'
import { at, defineSubscriptions, stable } from '#page/core'

/**
 * One shared array, so that an empty answer is the same object each time.
 */
const nowhere: readonly string[] = []

export const subscriptions = defineSubscriptions({
  'note-ids': () => (subscribe) => subscribe('order-ids', notesOrder) ?? nowhere,
  'note-about': (paragraphId) => (subscribe) =>
    subscribe('note-ids').find((id) => subscribe('paragraph-by-id', id)?.cardId === paragraphId),
  'open-note-id': () => at('ui', 'openNote'),
  'note-title': (noteId) => (subscribe) => {
    const note = subscribe('paragraph-by-id', noteId)
    return note ? noteDisplayTitle(note, note.cardId ? subscribe('paragraph-by-id', note.cardId) : undefined) : ''
  },
  'note-owner': (noteId) => (subscribe) =>
    subscribe('paragraph-by-id', noteId)?.parentId === undefined
      ? undefined
      : noteTree(subscribe('note-ids').flatMap((id) => subscribe('paragraph-by-id', id) ?? [])).find(
          ({ id }) => id === noteId,
        )?.parentId,
  // Notes and beats without a name are left out, as there is nothing to call them by.
  containers: () =>
    stable((subscribe) =>
      [
        ...subscribe('note-ids').map((id) => ({ id, kind: 'note' as const, name: subscribe('note-title', id) })),
        ...subscribe('beat-ids').map((id) => ({
          id,
          kind: 'beat' as const,
          name: subscribe('paragraph-text', id, 'title')?.text.trim() ?? '',
        })),
      ].filter(({ name }) => name),
    ),
  'note-list': () => at('ui', 'noteList'),
  'note-rows': () =>
    stable((subscribe) => {
      const query = subscribe('note-list')?.query.trim().toLowerCase()
      // Sources have a list of their own, but are found with the others.
      const notes = subscribe('note-ids').flatMap((id) => {
        const note = subscribe('paragraph-by-id', id)
        return note && (query || !note.source) ? [note] : []
      })
      const rows = noteTree(notes.map(({ id, parentId }) => ({ id, ...(parentId && { parentId }) })))
      // Matches lose their place in the tree: they are shown flat, and folding doesn't hide them.
      if (query)
        return rows
          .filter(({ id }) => subscribe('note-title', id).toLowerCase().includes(query))
          .map(({ id }) => ({ id, level: 0, hasChildren: false }))
      let foldedAt = Number.POSITIVE_INFINITY
      return rows.filter(({ id, level, hasChildren }) => {
        // Relies on rows coming parent first. If a row at level 0 is folded, the rows at levels 1
        // and 2 behind it are dropped, until the next one at level 0 passes and sets foldedAt
        // anew.
        if (level > foldedAt) return false
        foldedAt = hasChildren && subscribe('ui-flag-open?', ['note-folded', id]) ? level : Number.POSITIVE_INFINITY
        return true
      })
    }),
  'all-note-references': () => at('ui', 'noteReferences'),
  'note-references': (noteId) => (subscribe) => subscribe('all-note-references')?.[noteId] ?? nowhere,
  'reference-text': (paragraphId) => (subscribe) => {
    const document = subscribe('document')
    const paragraph = subscribe('paragraph-by-id', paragraphId)
    const { content, title } = (document && paragraph && withCitations(document, paragraph)) ?? {}
    return content?.text.trim() || title?.text || ''
  },
  'beside-note-id': () => at('ui', 'besideNote'),
  'source-ids': () =>
    stable((subscribe) => {
      // filter makes a new array, so sorting in place leaves the one from note-ids as it was.
      const sources = subscribe('note-ids').filter((id) => subscribe('paragraph-by-id', id)?.source)
      return sources.sort((a, b) => subscribe('note-title', a).localeCompare(subscribe('note-title', b)))
    }),
})
