import { computed, signal } from '@preact/signals-core'
import type { Id } from '#domain/ids'

/** What is on its way: one thing or several of a kind. */
export interface Dragged {
  kind: string
  ids: readonly Id[]
  /** For those who hear what happens, and on the label that stands for several. */
  name: string
}

export const dragged = signal<Dragged | undefined>(undefined)

/** Read by a row while it draws: it keeps its place, and shows that it may leave it. */
export const isDragged = (id: Id): boolean => computed(() => dragged.value?.ids.includes(id) === true).value

/** Names what the browser's drag carries, for whoever takes it without a drop area. The data are the ids. */
export const dragType = (kind: string): string => `vmp-${kind}`
