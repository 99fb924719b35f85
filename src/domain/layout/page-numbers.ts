import { type Document, parseSceneNumber, type SceneNumber, sceneNumberBetween } from '#domain/document'
import type { Id } from '#domain/ids'
import type { Row } from './row'

/** A page whose number is settled, and the paragraph that begins it. */
export interface LockedPage {
  id: Id
  number: SceneNumber
}

const noLocks: readonly LockedPage[] = []

/** The locked pages in order. A second paragraph with the same label, as a cut leaves behind, begins no page. */
export function lockedPages(rows: readonly Row[], { pageLock }: Pick<Document, 'pageLock'>): readonly LockedPage[] {
  if (!pageLock?.lockCount) return noLocks
  let last: string | undefined
  return rows.flatMap(({ paragraph: { id, lockedPage } }) => {
    if (!lockedPage || lockedPage === last) return []
    last = lockedPage
    return [{ id, number: parseSceneNumber(lockedPage) }]
  })
}

/**
 * The number of a page by the locked page before it: pages that came in later get letters behind that one's number, so
 * that no locked page changes its own.
 */
export function pageNumber(locks: readonly LockedPage[], place: { page: number; lock: number; sinceLock: number }) {
  const { page, lock, sinceLock } = place
  const last = locks[lock]?.number
  if (!last) return { number: page + 1 }
  return sinceLock === 0 ? last : sceneNumberBetween(last, locks[lock + 1]?.number, sinceLock - 1)
}

/** The number of the first page; the others count on from it. */
export function startPageNumber({ pageLock, order, paragraphs }: Document): SceneNumber {
  const label = pageLock?.lockCount && order[0] ? paragraphs[order[0]]?.lockedPage : undefined
  return label ? parseSceneNumber(label) : { number: 1 }
}
