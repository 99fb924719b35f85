import { assignSceneNumbers, type Document, formatSceneNumber, paragraphPlainText } from '#domain/document'
import type { Id } from '#domain/ids'

/** A scene, or in prose what stands below a heading. */
export interface Section {
  /** That of its heading. */
  id: Id
  number: string
  name: string
  ids: readonly Id[]
}

const isHeading = (kind: string): boolean => kind === 'scene' || kind.startsWith('heading-')

/** A text in its scenes, in their order. What stands before the first one belongs to it. */
export function sectionsOf(document: Document): Section[] {
  const paragraphs = document.order.flatMap((id) => document.paragraphs[id] ?? [])
  const headings = paragraphs.filter(({ kind }) => isHeading(kind))
  const numbers = assignSceneNumbers(headings)
  const sections = headings.map((heading) => {
    const number = heading.sceneNumber ?? numbers[heading.id]
    const ids: Id[] = []
    const text = paragraphPlainText(heading)
    const name = heading.kind === 'scene' ? text.toUpperCase() : text
    return { id: heading.id, number: number ? formatSceneNumber(number) : '', name, ids }
  })
  let index = 0
  for (const { id } of paragraphs) {
    if (sections[index + 1]?.id === id) index += 1
    sections[index]?.ids.push(id)
  }
  return sections
}

const mention = /\bsc(?:ene|ène)s?\s+((?:[\dA-Z]+(?:\s*(?:,|-|–|and|to|et|à|&)\s*)?)+)/gi

/** The scenes that a request names by their numbers: "scene 4", "scenes 3, 5 and 7", "scenes 2 to 4". */
export function sectionsNamedIn(request: string, sections: readonly Section[]): Section[] {
  const named = new Set<number>()
  const placeOf = (number: string) => sections.findIndex((section) => section.number === number.toUpperCase())
  for (const [, list = ''] of request.matchAll(mention)) {
    for (const [, from = '', to = from] of list.matchAll(/(\d+[A-Z]?)(?:\s*(?:-|–|to|à)\s*(\d+[A-Z]?))?/gi)) {
      const [first, last] = [placeOf(from), placeOf(to)]
      if (first >= 0) for (let place = first; place <= Math.max(first, last); place++) named.add(place)
    }
  }
  return [...named].sort((a, b) => a - b).map((place) => sections[place]!)
}
