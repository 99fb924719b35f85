/*
 * Lists the scenes first, each named by its number and its heading in capitals, then the
 * containers; a missing number or heading leaves no stray space.
 */
import type { Id } from '#domain/ids'
import type { ViewContext } from '#page/core'

/** What a request can be about. */
export function placesOf({ subscribe }: ViewContext): { id: Id; name: string }[] {
  const scenes = (subscribe('ids-of-kind', 'scene') ?? []).map((id) => {
    const number = subscribe('scene-number-text', id)
    return { id, name: [number, subscribe('heading-text', id)?.toUpperCase()].filter(Boolean).join(' ') }
  })
  return [...scenes, ...subscribe('containers')]
}
